#pragma once

#include <QObject>
#include <QPixmap>
#include <QStringList>

#include <memory>
#include <vector>

class HVAdjective;
class HVNGObject;
class QDomDocument;
class QDomElement;

namespace HVNodes {
class NodeGraph;
}

/// What is known about an installed graph: the names and texts that lists show, and the adjectives
/// through which people may change it. It knows the file it comes from, which holds the graph, too.
/// Whoever makes a template deletes it.
class HVTemplate : public QObject
{
    Q_OBJECT

public:
    explicit HVTemplate(const QString& filePath = QString());
    /// Copies have adjectives of their own, and neither icons nor instances.
    HVTemplate(const HVTemplate& other);
    HVTemplate& operator=(const HVTemplate& other);
    ~HVTemplate() override;

    /// The folder of what the user has installed; "templates" and "scripts" lie in it.
    static QString getStorageLocation();
    static QString toBase64(const QString& text);
    static QString fromBase64(const QString& encoded);

    /// Appends a "template" element.
    void store(QDomDocument& document, QDomElement& parent, int nodeId) const;
    /// Reads a "template" element. Its adjectives join those that are here.
    void loadContent(const QDomElement& element);
    /// Reads the "template" element that is a child of this one, if there is one.
    void load(const HVNodes::NodeGraph* graph, const QDomElement& parent);

    /// Loads the graph of the file into another one and takes its name from the last graph in it.
    /// Null, and not one node more, for a file that is damaged or has nodes of unknown types; null
    /// also when the last node is no graph. `unused` has no effect.
    HVNodes::NodeGraph* loadNodeGraphFromFile(HVNodes::NodeGraph* target, bool readsTemplates,
                                              bool unused, bool keepsUids);

    const std::vector<std::unique_ptr<HVAdjective>>& adjectives() const { return m_adjectives; }
    /// Appends one with an attribute for a parameter.
    HVAdjective* addAdjective();
    /// A copy whose attributes keep their uuids; the caller owns it.
    static HVAdjective* cloneAdjective(const HVAdjective* source);

    /// Icons lie beside the installed files, each written again when the version changes, or when
    /// `isForced`. Without a uuid that can name a file they are neither read nor written.
    void setMaterialIcon(const QPixmap& icon, const QString& iconVersion, bool isForced);
    bool loadMaterialIcon(const QString& iconVersion);
    void setObjectIcon(const QPixmap& icon, const QString& iconVersion, bool isForced);
    bool loadObjectIcon(const QString& iconVersion);
    /// Shows the material's icon where the material instance appears.
    void applyNewMaterialIcon();

    /// Delete the instance and the graph around it.
    void deleteMaterialInstance();
    void deleteObjectInstance();

    QString filePath;
    QString name;
    QString alternativeNames;
    QString type = "Primitive";
    QString style;
    QString tags;
    QString timeFrom;
    QString timeTo;
    QString version = "00.000";
    QString createdBy;
    QString uuid;
    QString description;
    bool isGraphLoaded = false; ///< the file held a graph

    int iconQuality = 0;
    float iconPosition[3] = {};
    float iconLooksAt[3] = {};
    float iconUpDirection[3] = {};
    float iconViewAngle = 0;
    QString iconCreationText;
    int positionModifier = 0;
    int embeddedPosition = 0;
    int defaultTextScriptMode = 0;
    QString defaultText;
    QString defaultScript;
    QStringList interfaces;
    bool isNotSaved = false;

    HVNGObject* materialInstance = nullptr;
    QPixmap materialIcon;
    HVNGObject* objectInstance = nullptr;
    QPixmap objectIcon;

signals:
    void updated();

private:
    std::vector<std::unique_ptr<HVAdjective>> m_adjectives;
};
