#pragma once

#include "tools/guides/GridOption.h"
#include "tools/guides/GuidesOption.h"
#include "tools/guides/RulersOption.h"
#include "tools/guides/SnappingOption.h"

/// Everything about rulers, grid and guides: the settings panel, the menu that the tool shows over
/// the rulers, and the last state of rulers, guides and grid as bytes that only they can read.
class PositioningOption : public Option
{
    Q_OBJECT

public:
    explicit PositioningOption(const QString& name, QObject* parent = nullptr);

    QMenu* menu() { return &m_menu; }
    QList<QAction*> actions() const { return m_menu.actions(); }
    QColor gridColor() const { return m_grid->color(); }
    QString gridUnits() const { return m_grid->units(); }
    int gridSubdivisions() const { return m_grid->subdivisions(); }
    int gridDistance() const { return m_grid->distance(); }
    void setGridGeometry(int distance, int subdivisions)
    {
        m_grid->setGeometry(distance, subdivisions);
    }
    /// As if the user had switched them on.
    void switchGuidesOn() { m_guidesAction->setChecked(true); }
    /// For guides and grid.
    void setOffsetSnapping(int offset);

    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;

public slots:
    void showMenu(QPoint pos) { m_menu.exec(pos); }
    void saveRulerH(QByteArray state) { m_rulerH = state; }
    void saveRulerV(QByteArray state) { m_rulerV = state; }
    void saveGuides(QByteArray state) { m_guidesState = state; }
    void saveGrid(QByteArray state) { m_gridState = state; }

signals:
    void gridColorChanged(QColor color);
    void gridGeometryChanged();
    void guidesColorChanged(QColor color);
    void rulersUnitsChanged(QString units);
    void snapToGrid(bool on);
    void snapToGuides(bool on);
    void snapToBoundaries(bool on);
    void guidesOffsetSnappingChanged(int offset);
    void gridOffsetSnappingChanged(int offset);
    void showGuides(bool on);
    void clearGuides();
    void showDialogNewGuide();
    void showGrid(bool on);
    void showSettings();
    void deserializeRulerH(QByteArray state);
    void deserializeRulerV(QByteArray state);
    void deserializeGuides(QByteArray state);
    void deserializeGrid(QByteArray state);

private:
    void createMenu();
    QAction* addAction(const QString& text, const QString& tip);
    void connectOptions();
    void restore(const QByteArray& rulerH, const QByteArray& rulerV, const QByteArray& guides,
                 const QByteArray& grid);

    GridOption* m_grid;
    SnappingOption* m_snapping;
    RulersOption* m_rulers;
    GuidesOption* m_guides;
    /// Belongs to the menu.
    QAction* m_guidesAction = nullptr;
    QByteArray m_rulerH;
    QByteArray m_rulerV;
    QByteArray m_guidesState;
    QByteArray m_gridState;
    QMenu m_menu;
};
