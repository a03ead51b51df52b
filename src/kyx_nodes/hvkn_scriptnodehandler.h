#pragma once

#include "kyx_nodes/hvkn_scriptinstance.h"
#include "kyx_nodes/hvkn_scriptnode.h"
#include "kyx_nodes/hvkn_scriptparamcontainer.h"

#include <QMutex>
#include <QSet>

#include <atomic>
#include <map>
#include <thread>

namespace HVKYXNodes {

/// Has an installed script compute the colours of a script node. The node owns its handler. Every
/// thread that samples the node gets an instance of the script for the length of a run.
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
    ~KYXScriptNodeHandler() override;

    int onFilterStart(HVUtils::StatusObserver* observer) override;
    void onParametersChanged() override { ++m_paramsVersion; }
    unsigned int getSample3(const QPoint& point) const override;
    void getRow3(const QPoint& start, int count, unsigned int* row) const override;

    // For the instances, in any thread.
    const QString& code() const { return m_code; }
    const NodeScript* node() const { return m_node; }
    const HVUtils::ParameterContainer* params() const { return m_params.container(); }
    /// Grows with each change of a parameter.
    int paramsVersion() const { return m_paramsVersion.load(std::memory_order_relaxed); }
    void reportError(const QString& text) { emit scriptErrorText(text); }
    /// Once for each name in a run.
    void reportUnknownParameter(const QString& name);
    /// The first thousand in a run.
    void reportDebugText(const QString& text);

signals:
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();

private:
    KYXScriptNodeHandler(HVNodes::Node* node, const KYXScriptNode* record);
    static void install(std::unique_ptr<KYXScriptNodeHandler> handler, KYXScriptNode* record);
    KYXScriptInstance* instance() const;
    KYXScriptInstance* makeInstance() const;
    void beginRun();

    NodeScript* m_node;
    QString m_code;
    KYXScriptParamContainer m_params;
    std::atomic<int> m_paramsVersion = 0;
    std::atomic<int> m_debugTexts = 0;
    quint64 m_run = 0;      ///< differs from that of all other runs and handlers
    mutable QMutex m_mutex; ///< for what follows
    mutable std::map<std::thread::id, std::unique_ptr<KYXScriptInstance>> m_instances;
    const KYXScriptInstance* m_first = nullptr;
    QSet<QString> m_unknownParams;
};

} // namespace HVKYXNodes
