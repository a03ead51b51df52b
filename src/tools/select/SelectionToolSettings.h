#pragma once

#include "options/BoolOption.h"
#include "options/RefinedCurveOption.h"
#include "options/SizeOption.h"
#include "tools/select/TESelection.h"

#include <QMap>

/// The selection tools' panel, and with it what is selected: each document keeps its options, and
/// so its selection.
class SelectionToolSettings : public Option
{
    Q_OBJECT

public:
    explicit SelectionToolSettings(QObject* parent = nullptr);

    TESelection currentSelection() const { return m_storage.value(CurrentID); }
    /// The position fields follow.
    void setCurrentSelection(const TESelection& selection);
    /// What "Reselect" brings back.
    TESelection storedSelection() const { return m_storage.value(StoredID); }
    void setStoredSelection(const TESelection& selection) { m_storage[StoredID] = selection; }

    bool makeSquare() const { return m_square.value(); }
    bool makeCircle() const { return m_circle.value(); }
    /// Whether transforms take the selected pixels along.
    bool transformContent() const { return m_transformContent.value(); }
    RefinedCurveOptionConfig optimizationConfig() const { return m_refinement.config(); }
    /// The position again, for a settings bar; the caller owns it.
    SizeOption* createPositionCopy();

    enum Shape { Rectangle, Ellipse, Lasso };
    /// Shows the options that have a meaning for the shape.
    void showOptionsOf(Shape shape);

    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;

signals:
    /// The user has typed where the selection's top left corner shall be.
    void positionChanged(int x, int y);
    void loadAction(const QString& filePath);
    void saveAction(const QString& filePath);
    void createLayer();
    /// Another document's selection is there.
    void deserialized();

private:
    static inline const QString CurrentID = "CurrentID";
    static inline const QString StoredID = "StoredID";

    void addButtons();
    void onLoadAction();
    void onSaveAction();

    RefinedCurveOption m_refinement{Form};
    BoolOption m_transformContent{true, tr("Transform Content")};
    BoolOption m_circle{false, tr("Circle")};
    BoolOption m_square{false, tr("Square")};
    SizeOption m_position{tr("Position")};
    Model<SizeOptionConfig> m_positionModel;
    QString m_lastFolder;
    QMap<QString, TESelection> m_storage;
};
