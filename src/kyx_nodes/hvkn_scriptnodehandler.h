#pragma once

#include "kyx_nodes/hvkn_scriptnode.h"
#include "kyx_nodes/hvkn_scriptparamcontainer.h"
#include "kyx_nodes/hvkn_scriptprocess.h"
#include "kyx_nodes/hvkn_scriptrecord.h"

namespace HVKYXNodes {

/// Has an installed script compute the colours of a script node. The node owns its handler.
class KYXScriptNodeHandler : public QObject, public ScriptNodeSource
{
    Q_OBJECT

public:
    /// Binds the node to the script and builds the parameters that the script declares. The relay,
    /// which has the same three signals, passes the script's messages on. False when the script ran
    /// out of the `patience` (ScriptProcess::run()) before it had declared them all.
    template <class Relay>
    static bool bind(Relay* relay, HVNodes::Node* node, KYXScriptNode* record,
                     int patience = ScriptProcess::PATIENCE)
    {
        std::unique_ptr<KYXScriptNodeHandler> handler(new KYXScriptNodeHandler(node, record));
        using Handler = KYXScriptNodeHandler;
        connect(handler.get(), &Handler::scriptErrorText, relay, &Relay::scriptErrorText);
        connect(handler.get(), &Handler::scriptDebugText, relay, &Relay::scriptDebugText);
        connect(handler.get(), &Handler::clearLogs, relay, &Relay::clearLogs);
        return install(std::move(handler), record, patience);
    }

    QImage paint(HVUtils::StatusObserver* observer) override;

signals:
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();

private:
    KYXScriptNodeHandler(HVNodes::Node* node, const KYXScriptNode* record);
    static bool install(std::unique_ptr<KYXScriptNodeHandler> handler, KYXScriptNode* record,
                        int patience);
    ScriptProcess::Result run(ScriptProcess* process, HVUtils::StatusObserver* observer,
                              int patience = ScriptProcess::PATIENCE);
    void reportError(const QString& text);

    NodeScript* m_node;
    QByteArray m_code;
    KYXScriptParamContainer m_params;
};

} // namespace HVKYXNodes
