#pragma once

#include <QPointer>
#include <QString>

namespace HVKYXNodes {

class KYXScriptParamContainer;

/// A script that is installed, as the user's library lists it.
struct KYXScriptNode
{
    explicit KYXScriptNode(const QString& uuid)
        : uuid(uuid)
    {
    }

    QString name;
    /// That of the node that was bound to the script last, while there is one.
    QPointer<KYXScriptParamContainer> paramContainer;
    QString uuid;
    QString code;
    QString version;
    QString createdBy;
    QString description;
};

} // namespace HVKYXNodes
