#include "kyx_nodes/hvkn_scriptnodehandler.h"

#include "kyx_nodes/hvkn_nodegraph.h"
#include "kyx_nodes/hvkn_wholepicture.h"

#include <QSet>

namespace HVKYXNodes {

KYXScriptNodeHandler::KYXScriptNodeHandler(HVNodes::Node* node, const KYXScriptNode* record)
    : m_node(dynamic_cast<NodeScript*>(node))
    // Of what is too long, enough goes to be refused for it.
    , m_code(record->code.left(LONGEST_SCRIPT + 1).toUtf8().left(LONGEST_SCRIPT + 1))
{
}

bool KYXScriptNodeHandler::install(std::unique_ptr<KYXScriptNodeHandler> handler,
                                   KYXScriptNode* record, int patience)
{
    emit handler->clearLogs();
    NodeScript* node = handler->m_node;
    if (!node) return true;
    record->paramContainer = &handler->m_params;
    ScriptProcess process(QSize(0, 0));
    const ScriptProcess::Result result = handler->run(&process, nullptr, patience);
    std::unique_ptr<HVUtils::ParameterContainer> params = handler->m_params.takeContainer();
    node->setScript(std::move(handler), std::move(params));
    return result != ScriptProcess::TooSlow;
}

static QImage imageOf(unsigned int* pixels, const QSize& size, ScriptProcess* owner = nullptr)
{
    const auto end = [](void* process) { delete static_cast<ScriptProcess*>(process); };
    return QImage(reinterpret_cast<uchar*>(pixels), size.width(), size.height(),
                  QImage::Format_ARGB32, end, owner);
}

QImage KYXScriptNodeHandler::paint(HVUtils::StatusObserver* observer)
{
    emit clearLogs();
    const QSize size = m_node->imageSize();
    auto process = std::make_unique<ScriptProcess>(size);
    if (*process) {
        QImage source = imageOf(process->pictures().source(0), size);
        if (!readPicture(m_node->colours(), &source, observer)) return {};
    }
    if (run(process.get(), observer) != ScriptProcess::Done) return {};
    // The picture stays where it is, as a copy would take long. The process waits until it goes.
    unsigned int* result = process->pictures().result(0);
    return imageOf(result, size, process.release());
}

/// Has the script compute the picture or, where there is none, declare its parameters.
ScriptProcess::Result KYXScriptNodeHandler::run(ScriptProcess* process,
                                                HVUtils::StatusObserver* observer, int patience)
{
    if (!*process) {
        reportError(tr("The script can't be started"));
        return ScriptProcess::Failed;
    }
    bool isCompiled = false;
    bool hasErrors = false;
    int texts = 0;
    QSet<QString> unknown;
    const auto listen = [&](ScriptNews kind, QDataStream& stream) {
        if (kind == ScriptNews::Compiled) return void(isCompiled = true);
        if (kind == ScriptNews::Parameter) return m_params.add(stream);
        QString text;
        int line = 0;
        stream >> text;
        if (++texts > MOST_SCRIPT_TEXTS) return;
        switch (kind) {
        case ScriptNews::Error:
            stream >> line;
            hasErrors = true;
            return reportError(tr("Line %1, %2").arg(QString::number(line), text));
        case ScriptNews::UnknownParameter:
            if (unknown.contains(text)) return;
            unknown.insert(text);
            emit scriptErrorText(
                tr("<font color='#ffff00'>Unknown Parameter</font>: <i>%1</i>").arg(text));
            return;
        default:
            emit scriptDebugText(text);
        }
    };

    const ScriptProcess::Result result =
        process->run({.code = m_code, .values = m_params.values()}, observer, listen, patience);
    if (result == ScriptProcess::TooSlow)
        reportError(tr("The script took too long"));
    else if (result == ScriptProcess::Failed && !hasErrors)
        reportError(isCompiled ? tr("The script crashed or took too much memory")
                               : tr("The script can't be compiled"));
    return result;
}

void KYXScriptNodeHandler::reportError(const QString& text)
{
    emit scriptErrorText("<font color='#ff0000'>" + tr("Script Error") + "</font>: " + text);
    if (KYXNodeGraph* graph = m_node->filterGraph())
        graph->noteFailure(tr("Script Error") + ": " + text);
}

} // namespace HVKYXNodes
