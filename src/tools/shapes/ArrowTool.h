#pragma once

#include "options/Model.h"
#include "tools/AbstractEventListener.h"
#include "tools/CanvasTool.h"
#include "tools/OverlayPreview.h"
#include "tools/PathSource.h"
#include "tools/VectorHandler.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/VisualiserOnTop.h"
#include "tools/shapes/ArrowCursor.h"
#include "vector/Point.h"
#include "vector/VectorLayer.h"

#include <memory>

class ArrowToolSettings;
class ArrowToolTopSettings;
class QMenu;

/// Edits the bezier shape of the current layer's overlay: "Arrow Tool" selects and drags points,
/// "Polyline" draws new curves. It works on a copy, shows it above the document, and every release
/// of the mouse stores it into the layer as one undo step.
class ArrowTool : public CanvasTool,
                  public VisualiserOnTop,
                  public VectorHandler,
                  public AbstractEventListener,
                  public PathSource,
                  public ViewportGeometryListener
{
    Q_OBJECT

public:
    static inline const QString UUID = "{4CDF7A1E-530D-4946-96FE-430F78666BCA}";

    explicit ArrowTool(QObject* parent);
    ~ArrowTool() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override;
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override { return m_toolActions; }
    void onActivate() override;
    void onDeactivate() override;
    void finishEdit() override;

    void setCanvas(PaintChain*) override {}
    void setVectorCanvas(VectorPaintChain* canvas) override { m_vectorCanvas = canvas; }
    void setTopVisualisationCanvas(VectorPaintChain* canvas) override
    {
        m_preview.setCanvas(canvas);
    }
    void setVectorInteractor(VectorInteractor* interactor) override;
    void scaleChanged(int percent) override;

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void generatedEvent(QEvent& event) override;

public slots:
    void onShowPoints();
    void onHidePoints();
    void onShowHidePoints();
    void onRemovePoint();
    void onJoinPoints();
    void onRemoveSelectedCurve();

private slots:
    void applyTool(const QString& uuid);
    void onChooseTool(QAction* action);
    /// Stores the copy into the layer.
    void commit();
    void onPolylineMode();
    void onVectorEditMode();

private:
    using Slot = void (ArrowTool::*)();
    QAction* addAction(unsigned int flags, const QString& text, Slot slot);
    QAction* addModeAction(const QString& text, const QPixmap& icon, Slot slot);
    /// Changes the copy and stores it.
    void edit(void (VectorLayer::*change)());
    void load();
    void empty();
    void scheduleDisplay();
    void display();
    /// Where a polyline begins that has no curve yet; null otherwise.
    te_vector::PointPtr firstPoint() const;
    QByteArray drawing() const;
    void setMarksShown(bool shown);
    /// A length on screen in document pixels.
    double reach(double length) const { return length / m_scale; }
    bool isOverShape(const PaintMouseEvent& event) const;
    void followPointer(const PaintMouseEvent& event);
    void passToShape(PaintMouseEvent event);

    VectorPaintChain* m_vectorCanvas = nullptr;
    VectorInteractor* m_interactor = nullptr;
    VectorLayer m_overlay;
    OverlayPreview m_preview;
    /// Which tool Apply hands the shape to, as an index into the lists of both settings.
    Model<int> m_receiver;
    QPointer<ArrowToolSettings> m_settings;
    QPointer<ArrowToolTopSettings> m_topSettings;
    ActionList m_toolActions;
    std::unique_ptr<QMenu> m_receiversMenu;
    // The main window takes the actions over and may die first.
    QPointer<QAction> m_applyAction;
    QPointer<QAction> m_arrowAction;
    QPointer<QAction> m_polylineAction;
    ArrowCursor m_cursor;

    double m_scale = 1;
    bool m_controlsShown = true;
    /// "Arrow Tool" rather than "Polyline".
    bool m_vectorEditMode = true;
    /// Those from before the Polyline button was pressed, and the overlay that holds them.
    qsizetype m_finishedCurves = 0;
    QPointer<const VectorLayer> m_finishedOn;
    /// A drag of this tool's own is under way.
    bool m_pressed = false;
    bool m_pressedOnShape = false;
    /// A newer copy than that on display waits for its turn.
    bool m_displayDue = false;
    /// The drawing that the layer holds.
    QByteArray m_committed;
    /// Whether a commit is under way, and whether the document has taken it.
    bool m_committing = false;
    bool m_stored = false;
};
