#pragma once

#include <QtTest>

#include <functional>

/// A file beside the tests of this folder.
inline QString testData(const QString& name)
{
    return qEnvironmentVariable("TEST_DATA") + "/" + name;
}

/// Registers a test class by its name; the test program runs the class that its first argument
/// names, in a home folder of its own.
class TestCaseBase
{
public:
    using Factory = std::function<std::unique_ptr<QObject>()>;
    TestCaseBase(const char* name, Factory factory);
};

template <class T>
class TestCase : TestCaseBase
{
public:
    explicit TestCase(const char* name)
        : TestCaseBase(name, [] { return std::make_unique<T>(); })
    {
    }
};
