#pragma once

#include "tools/OverlayPreview.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/transform/TransformRoles.h"
#include "vector/TransformItem.h"
#include "vector/VectorLayer.h"

#include <QTransform>

#include <functional>

/// Base of all tools that move, scale, turn or bend what is selected, or the selected layer. It
/// shows a frame around it and a preview while the user drags; Return lands the whole transform as
/// one undo step, Escape drops it. So do the reasons to stop: another tool, another layer, a save.
///
/// A tool gives the handles and says which transform they stand for. It may start from what other
/// tools of a group have done before: baseTransform() comes first, its own one after that. All
/// positions are exact places in the document, whose pixels begin at whole numbers.
class TransformTool : public TransformRoles, public ViewportGeometryListener
{
    Q_OBJECT

public:
    explicit TransformTool(QObject* parent);
    ~TransformTool() override;

    QPixmap toolIcon() const override { return {}; }
    ActionList toolActions() override { return m_actions; }
    WidgetList toolWidgets() override { return m_widgets; }
    void setup(ToolHandler* handler) override;
    void onActivate() override;
    void onDeactivate() override;
    void finishEdit() override;
    void setTransformReceiver(TransformReceiver* receiver) override;

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void generatedEvent(QEvent& event) override;
    void scaleChanged(int percent) override;
    void visibleAreaChanged(const QRect& area) override;

    // For the group that hosts a tool: it takes the place of setup() and of the host.
    void setCursorBuilder(TransformCursorBuilder* cursor) { m_cursor = cursor; }
    /// Goes on from a transform that is not landed yet. A tool that only helps out leaves the
    /// landing to the others.
    void enter(const TransformTargets& targets, const QTransform& baseTransform, bool isHelper);
    /// Returns what is to go on from.
    QTransform leave();
    /// Whether the tool has done anything itself.
    bool isPending() const { return !transform().isIdentity(); }
    bool isPreviewed() const { return m_targets.isPreviewed; }
    bool isApplying() const { return m_isApplying; }
    /// Drops everything, the base transform too.
    void restart();
    /// Shows what has changed.
    void showChange();

    /// All that has happened to the working rectangle since the last landing. What is only moved
    /// stays on whole pixels, and sharp.
    QTransform wholeTransform() const;
    /// The middle of what it has become.
    QPointF currentCenter() const;
    /// Lands the transform; the tool goes on from there.
    void apply();

signals:
    void transformChanged(QTransform transform);
    /// The tool has begun anew, without anything pending.
    void restarted();

protected:
    /// Where a handle can be grabbed, in pixels of the screen to each side.
    static constexpr double REACH = 8;

    /// The tool's own transform, after the base transform.
    virtual QTransform transform() const = 0;
    /// Forgets it.
    virtual void reset() = 0;
    /// Places the handles around the working rectangle as the base transform has left it.
    virtual void initializeControls(const QPolygonF& corners) = 0;
    /// Moves the handles to where they belong now.
    virtual void updateControls() {}
    /// Whether the frame stays upright.
    virtual bool useBoundingBox() const { return false; }
    /// What these three get.
    virtual QPointF placeOf(const PaintMouseEvent& event) const;
    virtual void press(const QPointF&) {}
    virtual void drag(const QPointF&) {}
    virtual void release(const QPointF&) {}
    virtual TransformCursorBuilder::CursorId cursorAt(const QPointF&) const
    {
        return TransformCursorBuilder::Default;
    }

    /// The overlay owns the items.
    TransformItem* addItem(TransformItem* item);
    TransformItem* addHandle(const char* picture);
    static QPolygonF corners(const QRectF& rect);
    QPolygonF frame() const { return m_frame->polygon(); }
    QPointF onScreen(const QPointF& point) const { return point * m_viewScale; }
    /// Whether a handle is under the pointer.
    bool isAt(const QPointF& point, const QPointF& handle) const;
    QTransform baseTransform() const { return m_baseTransform; }
    void preview();
    /// An entry of the Image menu. Without a tip it shows its text.
    void addCanvasAction(const QString& text, const char* picture, const std::function<void()>& run,
                         const QString& tip = {});
    /// A button of the settings bar, with the text as its name.
    void addButton(const QString& text, const char* picture, const std::function<void()>& run,
                   const QString& tip = {});
    /// Turns or mirrors the whole document instead, at once.
    void changeCanvas(const std::function<QTransform(const QRectF& canvas)>& transform);

    ActionList m_actions;

private:
    enum State {
        Idle,
        Prepared,
        /// The transform goes on in another tool.
        HandingOver
    };

    QAction* createAction(const QString& text, const char* picture,
                          const std::function<void()>& run, const QString& tip);
    void prepare();
    void cancel();
    void finish();
    void createScene();
    void updateScene();
    void takePreviewBack();
    void previewLater();

    WidgetList m_widgets;
    /// Shown in the main window, which may die first.
    QList<QPointer<QWidget>> m_buttons;
    VectorLayer m_scene;
    /// Belongs to the scene, as the handles do.
    TransformItem* m_frame;
    OverlayPreview m_overlay;
    QPointer<TransformCursorBuilder> m_cursor;
    State m_state = Idle;
    QTransform m_baseTransform;
    double m_viewScale = 1.0;
    bool m_isPressed = false;
    bool m_isPreviewDue = false;
    /// The tool's own steps and changes are under way.
    bool m_isApplying = false;
    bool m_isChangingCanvas = false;
};
