#pragma once

#include "NodeRig.h"

#include <QtTest>

/// Test data of a line each: what an output gives for inputs of one colour each and some settings.
class SampleTable
{
public:
    using Inputs = QList<std::pair<const char*, unsigned int>>;

    SampleTable()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<Inputs>("inputs");
        QTest::addColumn<NodeRig::Settings>("settings");
        QTest::addColumn<QString>("output");
        QTest::addColumn<unsigned int>("result");
    }
    void operator()(const char* type, const Inputs& inputs, const NodeRig::Settings& settings,
                    const char* output, unsigned int result)
    {
        QTest::addRow("%s %d", type, ++m_number) << type << inputs << settings << output << result;
    }

    /// To be called for each line.
    static void compare()
    {
        QFETCH(QString, type);
        QFETCH(Inputs, inputs);
        QFETCH(NodeRig::Settings, settings);
        QFETCH(QString, output);
        QFETCH(unsigned int, result);
        NodeRig node(type);
        for (const auto& [name, value] : inputs) node.feed(name, value);
        node.set(settings);
        QCOMPARE(QString::number(node.sample(output.toUtf8()), 16), QString::number(result, 16));
    }

private:
    int m_number = 0;
};
