#pragma once

#include "canvas/HorizontalRulerBar.h"
#include "canvas/VerticalRulerBar.h"
#include "tools/AbstractEventListener.h"
#include "tools/CanvasModificationListener.h"
#include "tools/Tool.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/guides/DialogContainer.h"
#include "tools/guides/Grid.h"
#include "tools/guides/Guides.h"
#include "tools/guides/GuidesCursor.h"
#include "tools/guides/SnapBoundariesFilter.h"
#include "tools/guides/VectorPaintTargetPrivate.h"

#include <QLabel>
#include <QTransform>

class PositioningOption;

/// Rulers, guides and grid. Guides and grid attract the pointer of every tool, whether this one is
/// active or not; active, it moves guides. All its state lives in its option, so that each document
/// keeps its own.
class GuidesTool : public Tool,
                   public AbstractEventListener,
                   public ViewportGeometryListener,
                   public CanvasModificationListener
{
    Q_OBJECT

public:
    static inline const QString UUID = "{a45cfd79-f666-7c45-3742-456229226cfd}";
    /// In pixels of the screen. The settings begin with it, too.
    static constexpr int DEFAULT_OFFSET_SNAPPING = 10;

    explicit GuidesTool(QObject* parent);
    ~GuidesTool() override;

    QString toolName() const override;
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override;
    void onActivate() override;
    void onDeactivate() override;
    void finishEdit() override;

    /// Whoever shows the rulers and the handle between them owns them then.
    HorizontalRulerBar* horizontalRuler() const { return m_horizontalRuler; }
    VerticalRulerBar* verticalRuler() const { return m_verticalRuler; }
    QWidget* pos0Changer() const;
    void updateRulersVisibility() { showRulers(true); }

    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void scaleChanged(int percent) override;
    void onCanvasModifying(const QRect& rect, const QTransform& transform) override;
    void onCanvasModified(MutableCanvas* canvas) override;

public slots:
    void resize(QSize size);
    void setDPI(int dpi);
    void showRulers(bool visible);
    void showMenu(QPoint pos);
    void showDialogNewGuide();
    void showSettings();
    void updateGrid();
    void setToolState(bool active);
    void processAddingGuide(QPoint pos, Qt::Orientation orientation);
    void endCreatingGuide(QPoint pos);

private:
    void createActions();
    void connectGuides();
    void connectGrid();
    void connectRulers();
    void takeSettingsBack();
    void setRulersCursor(const QCursor& cursor);
    /// A guide that is dropped on the ruler that it came from goes.
    void takeBackOnRuler();
    void passToGuides(PaintMouseEvent event);
    bool isOverGuide(const PaintMouseEvent& event) const;

    PositioningOption* m_option;
    /// Before the items that lie on it.
    VectorPaintTargetPrivate m_overlay;
    SnapBoundariesFilter m_boundaries;
    Guides m_guides;
    Grid m_grid;
    QPointer<HorizontalRulerBar> m_horizontalRuler;
    QPointer<VerticalRulerBar> m_verticalRuler;
    QPointer<QLabel> m_originButton;
    ActionList m_actions;
    /// Re-parented to the main window, which may die before the tool.
    QPointer<QAction> m_editAction;
    QPointer<DialogContainer> m_settingsDialog;
    /// What "Cancel" goes back to.
    QByteArray m_settingsBefore;
    GuidesCursor m_cursor;
    /// What is about to happen to the canvas: the guides come along.
    QSize m_nextCanvasSize;
    QTransform m_canvasWay;
    int m_dpi = Unit::DEFAULT_DPI;
    bool m_active = false;
    /// Only while a guide comes out of a ruler.
    bool m_activeForPull = false;
    /// A guide is in the hand.
    bool m_dragging = false;
};
