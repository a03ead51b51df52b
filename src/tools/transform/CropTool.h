#pragma once

#include "options/Option.h"
#include "options/SizeOption.h"
#include "tools/AbstractEventListener.h"
#include "tools/CanvasModifier.h"
#include "tools/OverlayPreview.h"
#include "tools/Tool.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/VisualiserOnTop.h"
#include "vector/TransformCursorBuilder.h"
#include "vector/VectorLayer.h"

class CropItem;

/// Cuts the document to a rectangle that the user spans, drags by its inside, edges and corners, or
/// types. While there is no rectangle it is null.
class CropTool : public Tool,
                 public VisualiserOnTop,
                 public CanvasModifier,
                 public AbstractEventListener,
                 public ViewportGeometryListener
{
    Q_OBJECT

public:
    static inline const QString UUID = "dd41f8a7-ce0e-4a18-8993-dbd2be6c665d";
    static constexpr Qt::Key ACTIVATE_SHORTCUT = Qt::Key_C;
    static constexpr QSize MinimalTargetSize{10, 10};

    /// The parts of the rectangle that can be grabbed.
    enum Area {
        Outside,
        Inside,
        Top,
        TopRight,
        Right,
        BottomRight,
        Bottom,
        BottomLeft,
        Left,
        TopLeft
    };
    /// Both in pixels of the screen.
    static Area area(const QRect& rect, const QPoint& point);
    /// Shifts the rectangle into the bounds, and cuts it where it is larger.
    static QRect keepInside(const QRect& rect, const QRect& bounds);

    explicit CropTool(QObject* parent);

    QRect cropRect() const { return m_cropRect; }

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override { return m_panel.widget(); }
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Canvas modifiers"; }
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;
    void onDeactivate() override;

    void setTopVisualisationCanvas(VectorPaintChain* canvas) override;
    void setMutableCanvas(MutableCanvas* canvas) override { m_mutableCanvas = canvas; }
    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void scaleChanged(int percent) override { m_viewScale = percent / 100.0; }
    void sizeChanged(const QSize& size) override;

public slots:
    void apply();
    void cancel();
    void onPositionOptionChanged(const SizeOptionConfig& config);
    void onSizeOptionChanged(const SizeOptionConfig& config);

private:
    enum DragMode { NoDrag, Spanning, Moving, Resizing };

    void createPanel();
    void createActions();
    SizeOption* createFields(Option* row, const QString& name, Model<SizeOptionConfig>* model);
    void setActionsEnabled(bool enabled);
    Area areaAt(const PaintMouseEvent& event) const;
    void drag(const PaintMouseEvent& event);
    /// The rectangle is kept inside the document and at the least size; fields and canvas follow.
    void setCropRect(const QRect& rect);
    void updateModels();
    void updateOverlay();

    Option m_panel;
    Option m_positionRow;
    Option m_sizeRow;
    /// The rectangle's place, written as a size, and its size.
    Model<SizeOptionConfig> m_position;
    Model<SizeOptionConfig> m_size;
    bool m_updatingModels = false;
    ActionList m_actions;
    /// Re-parented to the main window, which may die before the tool.
    QPointer<QAction> m_applyAction;
    QPointer<QAction> m_cancelAction;

    VectorPaintChain* m_canvas = nullptr;
    MutableCanvas* m_mutableCanvas = nullptr;
    VectorLayer m_overlay;
    /// Belongs to the overlay.
    CropItem* m_item;
    OverlayPreview m_preview;
    TransformCursorBuilder m_cursor{nullptr};
    double m_viewScale = 1.0;
    /// The document.
    QRect m_outerRect;
    QRect m_cropRect;
    QPoint m_pressPoint;
    /// What the rectangle holds wherever the drag goes.
    QRect m_start;
    DragMode m_dragMode = NoDrag;
    Area m_pressArea = Outside;
};
