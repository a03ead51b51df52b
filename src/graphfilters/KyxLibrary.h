#pragma once

#include "graphfilters/GraphFilter.h"
#include "kyx_nodes/hvkn_scriptrecord.h"

#include <QDateTime>
#include <QMap>

using GraphFilterPtr = std::shared_ptr<GraphFilter>;
using ScriptPtr = std::shared_ptr<HVKYXNodes::KYXScriptNode>;

/// What the user has installed: graph filters and script nodes, a file each. Whoever uses one keeps
/// it alive; the library itself forgets those whose file has changed or gone.
class KyxLibrary
{
public:
    /// What templates call their type.
    static constexpr char FILTER[] = "Filter";
    static constexpr char EFFECT[] = "Special FX";

    static QString templatesLocation();
    static QString scriptsLocation();

    /// Reads new and changed files. False when there were none.
    bool load();

    /// By name.
    QList<GraphFilterPtr> filters(const QString& type) const;
    /// Null when none has the uuid.
    GraphFilterPtr findTemplateByUuid(const QString& uuid) const;
    ScriptPtr findScriptByUuid(const QString& uuid) const;

private:
    template <class T>
    struct File
    {
        QDateTime time;
        qint64 size;
        T content; ///< null when the file can't be used
    };
    template <class T>
    using Files = QMap<QString, File<T>>;
    template <class T>
    static bool update(Files<T>* files, const QString& folder, T (*read)(const QString& path));

    Files<GraphFilterPtr> m_templates;
    Files<ScriptPtr> m_scripts;
};
