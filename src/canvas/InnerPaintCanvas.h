#pragma once

#include "canvas/HeldKey.h"
#include "canvas/ZoomedPicture.h"
#include "tools/AbstractEventSource.h"
#include "tools/CursorReceiver.h"
#include "tools/PaintMouseEvent.h"
#include "tools/VectorPaintTarget.h"
#include "vector/VectorLayer.h"

#include <QInputMethodEvent>
#include <QPointer>
#include <QWidget>

#include <optional>

class CanvasVisualisationLayer;
class CursorBuilder;
class QMenu;
class VisibleSizeLayer;

/// The widget on which the document is shown and edited. It is the root of the main and the
/// visualisation chain: what arrives there is written into its picture of the whole document and
/// repainted at the current zoom. It turns mouse, pen, wheel and key events into events of the
/// event chain, with their place in the document.
///
/// Moves are gathered until all that wait have come: the tools then get every place, and only have
/// to show the last, however fast the pointer is and however busy the program.
class InnerPaintCanvas : public QWidget,
                         public AbstractEventSource,
                         public VectorPaintTarget,
                         public CursorReceiver
{
    Q_OBJECT

public:
    explicit InnerPaintCanvas(QWidget* parent = nullptr);
    ~InnerPaintCanvas() override;

    void setMouseEventListener(AbstractEventListener* listener) override { m_listener = listener; }

    QImage input() override;
    QRect inputRect() const override;
    void chain(const QImage& image, const QRect& rect) override;
    QImage output(const QRect& rect) override;
    QList<QRect> affectedArea() override;
    QByteArray vectorInput() override;
    void vectorChain(const QByteArray& data, const QRect& rect) override;
    QList<QRect> vectorAffectedArea() override;
    QByteArray vectorOutput() override;

    void setCursorBuilder(CursorBuilder* builder) override;

    /// The layer for what is shown above the document.
    VectorPaintTarget* visualisation() const;
    VisibleSizeLayer* visibleSizeLayer() const { return m_visibleSizeLayer; }
    /// 1.0 is 100 %.
    double scaleFactor() const { return m_scale; }
    /// The suffixes of files that may be dropped here.
    QStringList supportSufixes() const { return m_supportSufixes; }
    void setSupportSufixes(const QStringList& suffixes) { m_supportSufixes = suffixes; }
    /// Whether somebody writes here: then accents and other composed characters arrive as keys, and
    /// Ctrl+V too when there is a text to paste. The keys stay while the mouse works elsewhere.
    void setTyping(bool typing);
    /// Then Ctrl+C and Ctrl+X arrive as keys, too.
    void setLettersSelected(bool selected) { m_lettersSelected = selected; }
    /// Where the next letters will stand in the document: input methods open their lists there.
    void setCaret(const QRect& place);
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    /// A button or the pen is down on the picture: a stroke may be under way.
    bool isPressed() const { return m_drag.has_value(); }
    /// Takes the menu; the one before goes, without its actions.
    void setContextMenu(QMenu* menu);
    /// The document position that the status bar calls 0, 0.
    void setOrigin(const QPoint& origin) { m_origin = origin; }
    QPoint origin() const { return m_origin; }
    QSize sizeHint() const override { return m_image.size(); }

    QPointF preparePosition(const QPointF& pos) const;
    PaintMouseEvent inDocument(const QMouseEvent& event) const;
    /// Whether this event has been here already and now reaches a parent widget. True once.
    bool takeHandled(const QEvent* event);

public slots:
    /// Hands the gathered moves on. It happens by itself when no more of them wait, and before any
    /// other event.
    void deliverMoves();
    void resize(QSize size);
    /// In percent.
    void setScale(int scale);
    void clearVisualisation();
    void drawCursor();
    /// `pos` in the parent's coordinates.
    void showAxis(QPoint pos);
    void hideAxis();

signals:
    void geometryChanged(QRect relativeRect);
    void dropFiles(QStringList fileNames);
    /// An input method shows other letters that it may write later, or none any more.
    void composed(const QString& letters, const QList<QInputMethodEvent::Attribute>& look);

protected:
    friend class PaintableScrollArea;
    bool event(QEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;

private slots:
    void onVisualisationLayerUpdate(QRect rect);

private:
    using Handler = void (AbstractEventListener::*)(PaintMouseEvent&);
    /// What an event still has in common with itself after Qt passed it on to the parent.
    struct Identity
    {
        int type = QEvent::None;
        quint64 timestamp = 0;
        QPointF globalPos;
        bool operator==(const Identity&) const = default;
    };
    static Identity identity(const QEvent* event);

    bool isMeantForText(const QEvent* event) const;
    bool acceptsMoves() const { return m_listener && !m_image.isNull(); }
    /// Whether another event can be handed on now; what the pointer did before goes first.
    bool acceptsEvents();
    void onKeyReleased(QKeyEvent* event);
    void gather(const PaintMouseEvent& move);
    void send(QMouseEvent* event, Handler handler);
    void checkShift(Qt::KeyboardModifiers held);
    void follow(const PaintMouseEvent& event);
    /// When its release got lost: where the mouse was last seen in it.
    void endDrag();
    void followPen(const QTabletEvent& event);
    void showPosition(const QPoint& documentPos);
    void updateWidgetSize();
    void updateDocumentRect(const QRectF& rect);

    /// From the widget to whole pixels of the screen, counted from the canvas's first. Where the
    /// screen enlarges by a part, the widget can begin within one.
    QTransform toScreen() const;
    void drawDocument(QPainter* painter, const QRect& rect);
    void drawOverlay(QPainter* painter, const QRect& rect);
    void drawAxis(QPainter* painter);

    AbstractEventListener* m_listener = nullptr;
    QImage m_image;
    ZoomedPicture m_zoomed;
    CanvasVisualisationLayer* m_visualisation;
    int m_percent = 100;
    double m_scale = 1.0;
    QPointer<CursorBuilder> m_cursorBuilder;
    QRect m_caret;
    bool m_lettersSelected = false;
    bool m_axisVisible = false;
    QPoint m_axisPos;
    VectorLayer m_vectorLayer;
    QPointer<QMenu> m_contextMenu;
    QPoint m_origin;
    /// The pen that was used last, what was pressed of it, where on the screen and how hard.
    QPointer<const QPointingDevice> m_pen;
    Qt::MouseButtons m_penButtons;
    QPointF m_penPlace;
    double m_pressure = 1.0;
    quint64 m_pressTime = 0;
    /// The last event with a button down, until all are up.
    std::optional<PaintMouseEvent> m_drag;
    QStringList m_supportSufixes;
    VisibleSizeLayer* m_visibleSizeLayer;

    QList<PaintMouseEvent> m_moves;
    HeldKey m_heldKey;
    bool m_shiftDown = false;
    Identity m_handled;
    QByteArray m_vectorData;
};
