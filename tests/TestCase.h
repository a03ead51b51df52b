#pragma once

#include <QtTest>

#include <functional>

/// What takes longer, in milliseconds, would never end: busy machines and the sanitizers slow
/// everything down, so tests tell endless from slow, and bench/ has the figures.
constexpr int ENDLESS = 30'000;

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
