#include "TestCase.h"

#include "graphui/HVNGObject.h"
#include "graphui/HVTemplate.h"
#include "kyx_nodes/hvkn_nodegraph.h"
#include "spare/HVTemplateContainer.h"

class HVTemplateContainerTest : public QObject
{
    Q_OBJECT

private slots:
    void containerDeletesInstances()
    {
        auto* around = new HVKYXNodes::KYXNodeGraph;
        auto* graphTemplate = new HVTemplate;
        const QPointer<HVNGObject> instance = new HVNGObject(around->addSubGraph());
        graphTemplate->objectInstance = instance;
        HVTemplateContainer templates;
        templates.objects.append(graphTemplate);
        templates.clear();
        QVERIFY(!instance);
        QVERIFY(templates.objects.isEmpty());
    }
};

static const TestCase<HVTemplateContainerTest> registration("HVTemplateContainerTest");
#include "HVTemplateContainerTest.moc"
