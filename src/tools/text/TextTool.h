#pragma once

#include "hv_utils/Text.h"
#include "hv_utils/TextCursor.h"
#include "tools/AbstractEventListener.h"
#include "tools/CanvasTool.h"
#include "tools/LayerGenerator.h"
#include "tools/PreviewArea.h"
#include "tools/TextReciver.h"
#include "tools/VectorHandler.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/Visualiser.h"
#include "tools/text/ComposedLetters.h"
#include "tools/text/MovedTextCursor.h"
#include "tools/text/TextOption.h"

#include <optional>

class TextTopOption;

/// Writes on the picture. While it edits, a frame and a caret lie over the current layer's text;
/// keys change the text, drags move it, and each change is an undo step of its own: a key's at
/// once, a drag's when the text is let go. A click on another text goes on with that one, and a
/// click beside all texts begins a new one. That gets a new layer, and so does a text on a layer
/// with painted pixels.
class TextTool : public CanvasTool,
                 public Visualiser,
                 public VectorHandler,
                 public AbstractEventListener,
                 public TextReciver,
                 public LayerGenerator,
                 public ViewportGeometryListener
{
    Q_OBJECT

public:
    /// Not a valid uuid: a key only.
    static inline const QString UUID = "{eddc332e-3c03-4sba-930f-83f4ad31adb3}";
    static constexpr Qt::Key SHORTCUT = Qt::Key_T;

    explicit TextTool(QObject* parent);
    ~TextTool() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override { return m_textOption.widget(); }
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Shape tools"; }
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;
    void onResume() override;
    void onDeactivate() override;
    void finishEdit() override;
    bool isEditInHistory() const override { return !isAhead(); }

    void setCanvas(PaintChain*) override {}
    void setVisualisationCanvas(PaintChain* canvas) override { m_visualisation = canvas; }
    void setVectorCanvas(VectorPaintChain* canvas) override { m_vectorCanvas = canvas; }
    void setTextSource(TextSource* source) override { m_source = source; }
    void setLayerManager(LayerMgr* manager) override { m_layerManager = manager; }
    void scaleChanged(int percent) override;

    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void focusOutEvent(QFocusEvent& event) override;
    void generatedEvent(QEvent& event) override;

public slots:
    /// Shows letters at the caret that an input method may write later. They reach no layer.
    void compose(const QString& letters, const ComposedLetters::Look& look);
    /// The layer gets the text as one sees it: with such letters, and where it has been dragged to.
    void land();

signals:
    /// Whether plain keys write, as long as the tool is the active one.
    void writingChanged(bool writes);
    /// In the document.
    void caretMoved(const QRect& place);
    /// Whether copying and cutting are meant for letters, not for the picture.
    void lettersSelected(bool selected);

private slots:
    void changeOption(const QFont& font, Qt::Alignment alignment, const QColor& color);
    void drawCursor(const QImage& image, const QRect& rect);
    void addTextLayerSlot();

private:
    struct Drag
    {
        Qt::MouseButton button;
        QPoint start;
        /// From the text's corner to the pointer.
        QPoint offset;
        /// Return has ended the text before.
        bool wasFinished;
        bool hasMoved = false;
        /// The layer has the text in another place as yet.
        bool isAhead = false;
    };

    /// What the tool is doing, as long as it is the active one.
    enum class State {
        /// Frame and caret lie over the current layer's text, or where that is to begin.
        Open,
        /// They say where another text begins. Its first letter brings it a layer of its own; the
        /// current layer's text stays.
        OpenAnother,
        /// The settings bar has made a layer for a new text. Until that has letters, clicks place
        /// it, also on top of others.
        OpenToPlace,
        /// Return has ended the text, or its layer is hidden. The next letter opens it again.
        Paused,
        // From here on keys are shortcuts.
        /// The layer has no text to go on with. Choosing one that has goes on with that.
        AwaitText,
        /// The user has ended the text: a click begins one or goes on with one, no other command.
        AwaitClick,
    };

    /// To go on as before.
    struct Left
    {
        State state = State::Paused;
        Text text;
    };

    void createActions();
    int documentId() const;
    bool isOpen() const { return m_state < State::Paused; }
    bool writes() const { return m_state <= State::Paused; }
    /// Whether the text at hand has letters, or a place where they are to stand.
    bool isBegun() const;
    /// Whether one sees what the layer doesn't have yet.
    bool isAhead() const { return !m_composed.isEmpty() || (m_drag && m_drag->isAhead); }
    bool isPlaced() const { return m_text.text().isEmpty() && isBegun(); }
    void setState(State state);
    void open(bool isToPlace = false);
    void close(State next);
    void takeText();
    void showStyle(const QFont& font, Qt::Alignment alignment, const QColor& color);
    void followChoice();
    void followStep();
    QString refusal() const;
    bool needsNewLayer() const;
    Text writtenText() const;
    void sendTextToSource();
    bool fitsIntoPicture() const;
    void takeBack(const QString& reason);
    void explain(const QString& reason);
    void selectLetters(bool all);
    void editByKey(QKeyEvent* event);
    void chooseTextAt(const QPoint& pos);
    void placeCaret(const QPoint& pos, bool wasFinished);
    void takeStyle();
    void writeComposed();
    int composedPlace() const;
    Text shownText() const;
    QImage ground(const QRect& rect) const;
    void sendTextToVisualize();
    void showPart(const QRect& rect, const QImage& caret);

    TextOption m_textOption;
    QPointer<TextTopOption> m_barOption;
    ActionList m_actions;
    MovedTextCursor m_cursorBuilder;

    PaintChain* m_visualisation = nullptr;
    /// Gives the current layer's picture.
    VectorPaintChain* m_vectorCanvas = nullptr;
    TextSource* m_source = nullptr;
    LayerMgr* m_layerManager = nullptr;

    State m_state = State::Paused;
    /// The text at hand: the current layer's, or one that has only a place as yet.
    Text m_text;
    /// The current layer's as the tool has last seen it: other steps don't concern the tool.
    Text m_stored;
    /// What the tool was at when it left each document, by its id, and before the settings bar
    /// began a text there.
    QHash<int, Left> m_left;
    TextCursor m_caret;
    /// All of the text, to be replaced by what is typed next.
    bool m_isSelected = false;
    ComposedLetters m_composed;
    bool m_isExplaining = false;
    /// What an input method was told to write: IBus then writes Korean letters twice.
    QString m_echo;
    /// Off while the tool itself changes the layers.
    bool m_followsLayers = true;
    std::optional<Drag> m_drag;
    PreviewArea m_preview;
    /// The width of frame and caret in document pixels: one pixel on the screen, or more.
    int m_lineWidth = 1;
    /// How far from an open text a click is meant for it, whatever the size of its letters.
    int m_leastReach = 1;
};
