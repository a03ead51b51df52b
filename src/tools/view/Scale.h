#pragma once

#include "options/Model.h"
#include "tools/AbstractEventListener.h"
#include "tools/OverlayPreview.h"
#include "tools/Tool.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/ViewportGeometryModifier.h"
#include "tools/VisualiserOnTop.h"
#include "tools/view/PointerLoan.h"

#include <QKeySequence>
#include <QPointer>

class DefaultCursor;
class DiscretValueComboBoxOption;
class Option;
class ScaleIntOption;
class ScaleOption;

/// The navigation tool: everything about looking at the document without changing it. It has a hand
/// mode and a zoom mode, both also over any other tool while Space is held (see PointerLoan), the
/// zoom keys, and three zoom controls that share one value. It never changes the view itself but
/// asks the viewport subsystem, and hears from it what came of it.
///
/// Positions are in document pixels or in canvas pixels, those of the zoomed canvas.
class Scale : public Tool,
              public AbstractEventListener,
              public VisualiserOnTop,
              public ViewportGeometryModifier,
              public ViewportGeometryListener
{
    Q_OBJECT

public:
    static inline const QString UUID = "{0d138022-427f-4c78-8e50-27934ece5005}";
    static inline const QKeySequence HAND_KEY{Qt::Key_H};
    static inline const QKeySequence ZOOM_KEY{Qt::Key_Z};
    static inline const QKeySequence CTRL_PLUS{Qt::CTRL | Qt::Key_Plus};
    static inline const QKeySequence CTRL_EQUAL{Qt::CTRL | Qt::Key_Equal};
    static inline const QKeySequence CTRL_MINUS{Qt::CTRL | Qt::Key_Minus};
    static inline const QKeySequence TEMPORALLY_HAND_KEY{Qt::Key_Space};
    static inline const QKeySequence TEMPORALLY_IN_ZOOM_KEY{Qt::CTRL | Qt::Key_Space};
    /// Alt with Space alone belongs to the window manager.
    static inline const QKeySequence TEMPORALLY_OUT_ZOOM_KEY{Qt::CTRL | Qt::ALT | Qt::Key_Space};

    explicit Scale(QObject* parent);
    ~Scale() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override;
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;
    void onDeactivate() override;

    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void wheelEvent(QWheelEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;

    void setTopVisualisationCanvas(VectorPaintChain* canvas) override { m_frame.setCanvas(canvas); }
    void setViewportSubsystem(ViewportGeometrySubsystem* subsystem) override;
    void scaleChanged(int scale) override;
    void sizeChanged(const QSize& size) override;
    void visibleAreaChanged(const QRect& rect) override;

public slots:
    /// Shows the whole document, never above 100 %.
    void fitToVisible();
    void setScale(int scale);
    void onCanvasImageChanged(const QImage& image);

signals:
    /// Hand or zoom work over the tool in use now, or no longer: their cursor goes before its own.
    void pointerLent(bool isLent);

private slots:
    void activateHand();
    void activateZoom();
    void lendHand();
    void lendInZoom();
    void lendOutZoom();
    void incZoom();
    void decZoom();
    void slotSetVisibleArea(QRectF visibleArea);

private:
    /// ZoomOut is only lent: the chosen zoom does that with Alt.
    enum Mode { Hand, Zoom, ZoomOut };

    void createActions();
    QAction* addShortcut(const QKeySequence& key, void (Scale::*slot)());
    QAction* addMode(const QString& text, const QString& icon, const QKeySequence& key,
                     void (Scale::*slot)());
    void choose(Mode mode);
    void lend(Mode mode);
    void onLoanChanged(bool isLent);
    /// Neither a drag nor Alt lasts from one use of the tool to the next.
    void reset();
    void showCursor();
    void setCursorPixmap(const QString& key);
    bool isHand() const { return (m_loan.isOpen() ? m_lentMode : m_chosenMode) == Hand; }
    /// On loan the zoom takes clicks only.
    bool drawsFrame() const { return !isHand() && !m_loan.isOpen(); }
    void setZoomFieldVisible(bool visible);

    int scaleValue() const;
    bool isAtLimit() const;
    void zoomStep(bool in, const QPoint& canvasPos);
    void zoomToCapturedArea();
    void fitVisibleArea(const QPoint& pos, int oldScale);
    void fitVisibleArea(const QRect& area);
    void moveVisibleAreaTo(const QPoint& topLeft);
    QSize canvasSize() const;
    void drawCapturedRect();
    QSize thumbnailSize() const;
    void showVisibleArea();

    std::unique_ptr<ScaleOption> m_navigatorOption;
    std::unique_ptr<ScaleIntOption> m_zoomValueOption;
    std::unique_ptr<DiscretValueComboBoxOption> m_zoomMenuOption;
    std::unique_ptr<Option> m_zoomMenuGroup;
    Model<int> m_zoomModel{100};
    QSize m_documentSize;
    /// What the navigator shows.
    qint64 m_pictureKey = 0;
    QRect m_capturedArea;
    QRect m_visibleArea;
    int m_shownScale = 100;
    QPoint m_grabPoint;
    QPoint m_captureStart;
    ActionList m_actions;
    DefaultCursor* m_cursor;
    /// What the user chose for good: a document brings the tool back in it.
    Mode m_chosenMode = Hand;
    PointerLoan m_loan{this};
    Mode m_lentMode = Hand;
    /// Around the captured area.
    OverlayPreview m_frame;
    bool m_pressed = false;
    bool m_zoomOut = false;
    bool m_fitWhenShown = false;
    int m_wheelDelta = 0;
    QPointer<QAction> m_handAction;
    QPointer<QAction> m_zoomAction;
    ViewportGeometrySubsystem* m_viewportSubsystem = nullptr;
};
