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
    /// which has the same three signals, passes the script's messages on.
    template <class Relay>
    static void bind(Relay* relay, HVNodes::Node* node, KYXScriptNode* record)
    {
        std::unique_ptr<KYXScriptNodeHandler> handler(new KYXScriptNodeHandler(node, record));
        using Handler = KYXScriptNodeHandler;
        connect(handler.get(), &Handler::scriptErrorText, relay, &Relay::scriptErrorText);
        connect(handler.get(), &Handler::scriptDebugText, relay, &Relay::scriptDebugText);
        connect(handler.get(), &Handler::clearLogs, relay, &Relay::clearLogs);
        install(std::move(handler), record);
    }

    QImage paint(HVUtils::StatusObserver* observer) override;

signals:
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();

private:
    KYXScriptNodeHandler(HVNodes::Node* node, const KYXScriptNode* record);
    static void install(std::unique_ptr<KYXScriptNodeHandler> handler, KYXScriptNode* record);
    bool run(ScriptProcess* process, HVUtils::StatusObserver* observer);
    void reportError(const QString& text);

    NodeScript* m_node;
    QByteArray m_code;
    KYXScriptParamContainer m_params;
};

} // namespace HVKYXNodes
