#pragma once

#include "hv_utils/hvu_paramcontainer.h"
#include "kyx_nodes/hvkn_scriptmessages.h"

#include <QObject>

namespace HVKYXNodes {

/// The parameters that a script declares for its node, one by one, in its onParameterContainer().
class KYXScriptParamContainer : public QObject
{
    Q_OBJECT

public:
    KYXScriptParamContainer();

    /// Adds what a message of the script's process declares.
    void add(QDataStream& message);
    /// What the parameters are set to, by their names.
    QMap<QByteArray, ScriptValue> values() const;
    /// The caller owns the container from here on.
    std::unique_ptr<HVUtils::ParameterContainer> takeContainer() { return std::move(m_own); }

private:
    std::unique_ptr<HVUtils::ParameterContainer> m_own;
    HVUtils::ParameterContainer* m_container;
};

} // namespace HVKYXNodes
