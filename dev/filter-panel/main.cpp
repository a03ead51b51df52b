// Shows the settings of a graph filter as the program does: build/dev/filter-panel FILE, or
// build/dev/filter-panel TYPE... for all parameters of some types of nodes. Each edit prints a
// line.

#include "app/Startup.h"
#include "graphui/HVNGObject.h"
#include "graphui/HVParamAtom.h"
#include "graphui/HVParamCrucial.h"
#include "graphui/HVTemplate.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QApplication>
#include <QBuffer>
#include <QFile>
#include <QScrollArea>

#include <cstdio>

namespace {

bool addAllParameters(HVNodes::NodeGraph* graph, const QString& type)
{
    HVNodes::Node* node = graph->addNode(type);
    if (!node) return false;
    for (const HVUtils::ParameterList& list : node->paramContainer()->paramLists())
        for (HVUtils::Parameter* parameter : list.parameters)
            if (parameter->type() != HVUtils::GroupBoxParamType)
                parameter->setDisplayFlagOne(HVUtils::ParamImportant);
    return true;
}

} // namespace

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    if (!startup.isReady()) return 1;

    HVKYXNodes::KYXNodeGraph graph;
    for (const QString& argument : application.arguments().mid(1)) {
        const bool isKnown =
            QFile::exists(argument)
                ? HVTemplate(argument).loadNodeGraphFromFile(&graph, false, false, true) != nullptr
                : addAllParameters(&graph, argument);
        if (isKnown) continue;
        std::fprintf(stderr, "%s is neither a filter nor a type of nodes\n", qPrintable(argument));
        return 1;
    }
    HVNGObject object(&graph);
    auto* panel = new HVParamCrucial(&object, nullptr, true);
    QObject::connect(panel, &HVParamCrucial::addParamUndo, panel,
                     [](HVParamAtom* atom, QBuffer* state) {
                         std::printf("%s\n", qPrintable(atom->parameter()->name()));
                         std::fflush(stdout);
                         delete state;
                     });
    QScrollArea window;
    window.setWindowTitle("Filter Panel");
    window.setWidget(panel);
    window.setWidgetResizable(true);
    window.resize(420, 600);
    window.show();
    const int result = QApplication::exec();
    panel->setInDestruction();
    return result;
}
