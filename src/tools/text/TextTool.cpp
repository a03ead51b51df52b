#include "tools/text/TextTool.h"

#include "documents/LayerContent.h"
#include "documents/LayerGroup.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "documents/UndoStep.h"
#include "hv_utils/hvu_image.h"
#include "layers/LayerMgr.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/LayerEvent.h"
#include "tools/PaintMouseEvent.h"
#include "tools/TextSource.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/VectorPaintChain.h"
#include "tools/text/TextFinder.h"
#include "tools/text/TextTopOption.h"
#include "widgets/Information.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QInputMethod>
#include <QKeyEvent>
#include <QPainter>
#include <QScopedValueRollback>

namespace {

/// Two texts without characters look the same, wherever they stand.
bool lookAlike(const Text& a, const Text& b)
{
    return a == b || (a.text().isEmpty() && b.text().isEmpty());
}

/// Where a text begins: at the corner of its lines. Before it has letters, it begins where one has
/// clicked, at half the height of the line.
QPoint beginning(const Text& text)
{
    const QRect lines = text.linesRect();
    return lines.topLeft() + QPoint(0, text.text().isEmpty() ? lines.height() / 2 : 0);
}

void beginAt(const QPoint& place, Text* text)
{
    text->setPosition(text->rect().topLeft() + place - beginning(*text));
}

/// Where in the new text the part ends that differs from the old one.
int endOfChange(const QString& before, const QString& after)
{
    const auto start = std::mismatch(after.begin(), after.end(), before.begin(), before.end());
    const auto end = std::mismatch(after.rbegin(), std::reverse_iterator(start.first),
                                   before.rbegin(), std::reverse_iterator(start.second));
    return int(after.rend() - end.first);
}

/// Pressed on its own such a key only begins a shortcut.
bool isModifier(int key)
{
    switch (key) {
    case Qt::Key_Shift:
    case Qt::Key_Control:
    case Qt::Key_Alt:
    case Qt::Key_AltGr:
    case Qt::Key_Meta:
    case Qt::Key_Super_L:
    case Qt::Key_Super_R:
    case Qt::Key_CapsLock:
    case Qt::Key_NumLock:
        return true;
    default:
        return false;
    }
}

/// Without the control characters that some programs add.
QString clipboardText()
{
    QString text = QGuiApplication::clipboard()->text();
    text.replace("\r\n", "\n").replace('\r', '\n').replace('\t', ' ');
    text.removeIf([](QChar character) {
        return character != '\n' && character.category() == QChar::Other_Control;
    });
    return text;
}

} // namespace

TextTool::TextTool(QObject* parent)
    : CanvasTool(parent)
    , m_textOption(QFont("Times", 24), "Select")
    , m_barOption(new TextTopOption)
{
    createActions();
    m_caret.setText(&m_text);
    m_barOption->setFont(m_textOption.font(), m_textOption.alignment(), m_textOption.color());
    connect(&m_caret, &TextCursor::drawCursor, this, &TextTool::drawCursor);
    connect(&m_textOption, &TextOption::changed, this, &TextTool::changeOption);
    connect(m_barOption, &TextTopOption::fontChanged, this, &TextTool::changeOption);
    connect(m_barOption, &TextTopOption::addText, this, &TextTool::addTextLayerSlot);
}

TextTool::~TextTool()
{
    delete m_barOption;
}

void TextTool::createActions()
{
    auto* shortcut = new QAction(this);
    shortcut->setShortcut(SHORTCUT);
    connectCommand(shortcut, this, &Tool::activate);
    m_actions.append({ToolActionFlags::ShortcutOnly, shortcut});

    m_actions.append({ToolActionFlags::ToolBoxButton,
                      createToolboxAction(tr("text tool"), tr("Text tool (T)"))});
}

QString TextTool::toolName() const
{
    return tr("Text Tool");
}

QPixmap TextTool::toolIcon() const
{
    return HVStyleValues::pixmap("text_icon");
}

WidgetList TextTool::toolWidgets()
{
    return {
        {ToolWidgetFlags::ToolWidgetPage, toolSettings()},
        {ToolWidgetFlags::SettingsBarBack, m_barOption},
    };
}

void TextTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerEventEndPoint(UUID, this);
    handler->wantDraw(UUID, this);
    handler->wantVector(UUID, this);
    handler->wantVisualize(UUID, this);
    handler->registerOption(&m_textOption);
    handler->registerTextReciver(UUID, this);
    handler->registerLayerGenerator(UUID, this);
    handler->requireShortcutsBlocked(UUID);
    handler->registerCursor(UUID, &m_cursorBuilder);
    handler->registerViewportListener(this);
}

/// To activate the tool is to ask for a text.
void TextTool::onActivate()
{
    if (!isBegun()) m_text = m_left.take(documentId()).text;
    takeText();
    // It may have been the active one already.
    open(m_state == State::OpenToPlace);
}

/// Nobody has asked for a text by this: the tool goes on as it was.
void TextTool::onResume()
{
    const auto [state, text] = m_left.take(documentId());
    m_text = text;
    if (!isPlaced()) takeText();
    const bool isToPlace = state == State::OpenToPlace;
    if (state <= State::Paused && !isBegun() && !isToPlace) return close(State::AwaitText);
    state < State::Paused ? open(isToPlace) : close(state);
}

void TextTool::onDeactivate()
{
    land();
    m_left.insert(documentId(), {m_state, m_text});
    close(State::Paused);
    m_text = Text();
}

/// An empty text that nobody has placed is nothing to go on with: the next key may be meant for a
/// tool.
void TextTool::finishEdit()
{
    land();
    if (isOpen() && !isBegun() && m_state != State::OpenToPlace) close(State::AwaitText);
}

int TextTool::documentId() const
{
    return m_layerManager ? m_layerManager->currentImageList() : -1;
}

// The state

bool TextTool::isBegun() const
{
    return !m_text.text().isEmpty() || m_text.rect().topLeft() != Text().rect().topLeft();
}

void TextTool::setState(State state)
{
    const bool wrote = writes();
    m_state = state;
    if (writes() != wrote) emit writingChanged(writes());
}

/// Shows frame and caret over the text at hand, as soon as its layer is to be seen.
void TextTool::open(bool isToPlace)
{
    if (!m_source || documentId() < 0) return deactivate();
    if (!m_source->isVisible()) return close(State::Paused);
    m_stored = m_source->text();
    const bool isAnother = m_text.text().isEmpty() && !m_stored.text().isEmpty();
    setState(isAnother ? State::OpenAnother : isToPlace ? State::OpenToPlace : State::Open);
    selectLetters(false);
    m_caret.setActivated(true);
    m_caret.setPos(int(m_text.text().size()));
    sendTextToVisualize();
}

void TextTool::close(State next)
{
    land();
    setState(next);
    selectLetters(false);
    m_drag.reset();
    m_caret.setActivated(false);
    m_preview.wipe(m_visualisation);
    // The small pictures of the canvas may have been taken with the frame.
    if (m_vectorCanvas) m_vectorCanvas->notify();
    if (writes()) return;
    // A place without letters is given up, and the settings bar shows and changes the layer's text.
    m_left.remove(documentId());
    m_text = Text();
    takeText();
}

// The text and its layer

/// The current layer's. Where that has none, one that has only a place stays at hand.
void TextTool::takeText()
{
    writeComposed();
    m_drag.reset();
    if (!m_source) return;
    m_stored = m_source->text();
    if (!m_stored.text().isEmpty()) {
        m_text = m_stored;
    } else if (!m_text.text().isEmpty()) {
        m_text = Text();
    }
    if (m_text.text().isEmpty()) takeStyle();
    showStyle(m_text.font(), m_text.alignment(), m_text.color());
}

/// The text begins where it did, however large its letters become.
void TextTool::takeStyle()
{
    const bool keepsPlace = isBegun();
    const QPoint place = beginning(m_text);
    m_text.setFont(m_textOption.font());
    m_text.setAlignment(m_textOption.alignment());
    m_text.setColor(m_textOption.color());
    if (keepsPlace) beginAt(place, &m_text);
}

void TextTool::showStyle(const QFont& font, Qt::Alignment alignment, const QColor& color)
{
    const QSignalBlocker blocker(m_textOption);
    m_textOption.setFont(font);
    m_textOption.setAlignment(alignment);
    m_textOption.setColor(color);
    if (m_barOption) m_barOption->setFont(font, alignment, color);
}

void TextTool::generatedEvent(QEvent& event)
{
    if (!m_followsLayers || !m_source) return;
    switch (int(event.type())) {
    case LayerEvent::Deselected:
        writeComposed();
        // Undo takes the letters and then their layer. The text keeps its place.
        if (m_source->text().text().isEmpty()) m_text.clear();
        m_preview.wipe(m_visualisation);
        break;
    case LayerEvent::Selected:
        followChoice();
        break;
    case LayerEvent::Undone:
    case LayerEvent::Redone:
        followStep();
        break;
    default:
        break;
    }
}

/// Another layer has been chosen: by the user, who means its text, or by a step.
void TextTool::followChoice()
{
    const bool isByStep = UndoStep::isRunning();
    if (m_state == State::OpenToPlace && UndoStep::movement() == UndoStep::Movement::Undo) {
        // The layer that the settings bar has made goes, and all is as before.
        const Left before = m_left.take(documentId());
        m_text = before.text;
        setState(before.state);
    }
    if (m_state == State::AwaitClick || (m_state == State::AwaitText && isByStep))
        return takeText();
    // A text that has only a place belongs to no layer.
    const bool staysPlaced = isPlaced() && isByStep;
    if (!staysPlaced) takeText();
    const bool goesOn = staysPlaced || (isByStep ? UndoStep::isStackMoving() : isBegun());
    goesOn ? open() : close(State::AwaitText);
}

/// After an undo or redo, or after a step that may have nothing to do with the text.
void TextTool::followStep()
{
    if (!writes()) return takeText();
    if (!m_source->isVisible()) return close(State::Paused);
    const Text stored = m_source->text();
    if (lookAlike(stored, m_stored)) {
        if (isOpen()) sendTextToVisualize();
        return;
    }
    const QString before = m_stored.text();
    const bool isUndone = UndoStep::movement() == UndoStep::Movement::Undo;
    // Where undo and redo have taken the letters, others may follow. Otherwise it is pixels now.
    const bool staysText = isUndone || m_source->isTextLayer();
    if (stored.text().isEmpty() && staysText) m_text.clear();
    takeText();
    if (!staysText && !isBegun()) return close(State::AwaitText);
    open();
    m_caret.setPos(endOfChange(before, m_text.text()));
}

bool TextTool::needsNewLayer() const
{
    return m_state == State::OpenAnother || (!m_source->isTextLayer() && m_source->hasRasterData());
}

/// Why the layer takes no text now; empty when it does.
QString TextTool::refusal() const
{
    if (!m_source || !m_source->isVisible())
        return tr("You are trying to draw on invisible layer.");
    const TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    if (document && document->selectedLayer().isLocked() && !needsNewLayer())
        return tr("The layer is locked, to unlock use the unlock button.");
    return {};
}

/// What the layer has of the text at hand.
Text TextTool::writtenText() const
{
    return m_state == State::OpenAnother ? Text() : m_source->text();
}

void TextTool::land()
{
    writeComposed();
    if (isAhead() && !UndoStep::isStackMoving()) sendTextToSource();
}

void TextTool::sendTextToSource()
{
    if (m_drag) m_drag->isAhead = false;
    if (lookAlike(m_text, writtenText())) return;
    QString reason = refusal();
    if (reason.isEmpty() && !fitsIntoPicture())
        reason = tr("The text would be larger than a picture can be.");
    if (!reason.isEmpty()) return takeBack(reason);
    const QScopedValueRollback ownChange(m_followsLayers, false);
    const UndoMacro macro(tr("Text Changed"));
    if (needsNewLayer() && m_layerManager) m_layerManager->addLayer();
    m_source->setText(m_text);
    m_stored = m_text;
    if (isOpen()) setState(State::Open);
}

bool TextTool::fitsIntoPicture() const
{
    const QRect picture = m_visualisation ? m_visualisation->documentRect() : QRect();
    return LayerContent::isWithinReach(m_text.rect(), picture);
}

/// The text is again as the layer has it.
void TextTool::takeBack(const QString& reason)
{
    const QString refused = m_text.text();
    const Text written = writtenText();
    if (written.text().isEmpty()) {
        m_text.clear();
    } else {
        m_text = written;
        showStyle(written.font(), written.alignment(), written.color());
    }
    m_caret.setPos(endOfChange(refused, m_text.text()));
    explain(reason);
}

/// Once, and not before the key is done with: as a message takes the focus, input methods write
/// what they have just written again.
void TextTool::explain(const QString& reason)
{
    if (std::exchange(m_isExplaining, true)) return;
    const auto show = [this, reason] {
        showInformation(reason);
        m_isExplaining = false;
    };
    QMetaObject::invokeMethod(this, show, Qt::QueuedConnection);
}

void TextTool::addTextLayerSlot()
{
    if (!m_source || !m_layerManager) return;
    land();
    // Undo goes back to that.
    m_left.insert(documentId(), {m_state, m_text});
    {
        const QScopedValueRollback ownChange(m_followsLayers, false);
        const UndoMacro macro(tr("Text Changed"));
        m_layerManager->addLayer();
        // Any characters make it a text layer.
        Text blank;
        blank.setText(" ");
        m_source->setText(blank);
        m_source->setText(Text());
    }
    m_text = Text();
    takeText();
    open(true);
}

void TextTool::changeOption(const QFont& font, Qt::Alignment alignment, const QColor& color)
{
    // What is being composed is a step of its own.
    writeComposed();
    showStyle(font, alignment, color);
    takeStyle();
    if (!m_source) return;
    sendTextToSource();
    sendTextToVisualize();
}

// Letters that are being composed

void TextTool::compose(const QString& letters, const ComposedLetters::Look& look)
{
    const ComposedLetters composed(letters, look);
    if (composed.isEmpty() && m_composed.isEmpty()) return;
    m_echo.clear();
    if (!composed.isEmpty()) {
        if (!writes() || !refusal().isEmpty()) return;
        if (!isOpen()) open();
    }
    m_composed = composed;
    sendTextToVisualize();
}

/// As when a text field is left: whether and what it writes is up to the input method.
void TextTool::writeComposed()
{
    if (m_composed.isEmpty()) return;
    const QString letters = m_composed.letters();
    // While undo moves nobody may write.
    if (!UndoStep::isStackMoving()) {
        QGuiApplication::inputMethod()->commit();
        // Some write only then, and would go on at the next place of the caret.
        if (!m_composed.isEmpty()) QGuiApplication::inputMethod()->reset();
    }
    compose({}, {});
    m_echo = letters;
}

int TextTool::composedPlace() const
{
    return m_isSelected ? 0 : std::min(m_caret.pos(), int(m_text.text().size()));
}

/// What one sees of the text.
Text TextTool::shownText() const
{
    if (m_composed.isEmpty()) return m_text;
    Text text = m_text;
    if (m_isSelected) text.clear();
    return m_composed.in(text, composedPlace());
}

/// The layer's picture, without its text while that is shown anew.
QImage TextTool::ground(const QRect& rect) const
{
    const TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    if (!isAhead() || m_state == State::OpenAnother || !document)
        return m_vectorCanvas->topTarget().copy(rect);
    const LayerContent content = LayerContent::of(document->selectedLayer().item()->toLayer());
    QImage image = HVUtils::transparentImage(rect.size());
    QPainter(&image).drawImage(content.rect().topLeft() - rect.topLeft(), content.pixels());
    return image;
}

// What is shown over the layer

void TextTool::sendTextToVisualize()
{
    m_preview.wipe(m_visualisation);
    if (!isOpen()) return;
    QRegion area = shownText().rect();
    // There the layer still has it.
    if (isAhead()) area += writtenText().rect();
    for (const QRect& part : area) showPart(part, QImage());
    // Seen at once, not with the next blink.
    m_caret.setPos(m_caret.pos());
    m_caret.redrawCursor();
}

void TextTool::scaleChanged(int percent)
{
    constexpr int LEAST_REACH = 5;
    const auto onScreen = [percent](int length) { return (100 * length + percent - 1) / percent; };
    m_lineWidth = onScreen(1);
    m_leastReach = onScreen(LEAST_REACH);
    if (isOpen()) sendTextToVisualize();
}

void TextTool::drawCursor(const QImage& image, const QRect& rect)
{
    if (!isOpen()) return;
    QRect caret = rect;
    if (!m_composed.isEmpty()) {
        const QRect cell = m_composed.caretCell(shownText(), composedPlace());
        caret = QRect(cell.right() - 1, cell.top(), 1, cell.height());
    }
    showPart({caret.topLeft(), QSize(m_lineWidth, caret.height())}, image);
    emit caretMoved(caret);
}

/// The layer's picture with the frame around the text, and the caret.
void TextTool::showPart(const QRect& rect, const QImage& caret)
{
    if (!m_visualisation || !m_vectorCanvas) return;
    const QRect visible = rect & m_visualisation->documentRect();
    // Copying an empty part means all of the picture.
    if (visible.isEmpty()) return;
    const Text text = shownText();
    QImage image = ground(visible);
    if (image.isNull()) return;
    QPainter painter(&image);
    painter.translate(-visible.topLeft());
    if (isAhead()) {
        painter.drawImage(text.rect().topLeft(), text.toImage());
        m_composed.underline(&painter, text, composedPlace(), m_lineWidth);
    }
    painter.setPen(QPen(Qt::black, m_lineWidth, Qt::DotLine));
    const int half = m_lineWidth / 2;
    painter.drawRect(text.rect().adjusted(half, half, -half - 1, -half - 1));
    if (m_isSelected && m_composed.isEmpty()) {
        QColor mark = QGuiApplication::palette().color(QPalette::Highlight);
        mark.setAlpha(128);
        painter.fillRect(m_text.linesRect(), mark);
    }
    painter.drawImage(rect, caret);
    painter.end();
    m_preview.show(m_visualisation, image, visible);
    m_visualisation->updateChain();
}

// Events

void TextTool::keyPressEvent(QKeyEvent& event)
{
    event.setAccepted(!isModifier(event.key()));
    const QString echo = std::exchange(m_echo, {});
    const bool isEcho = event.key() == Qt::Key_unknown && event.text() == echo;
    if (!event.isAccepted() || isEcho || !writes()) return;
    const bool isReturn = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
    const bool isEnd = isReturn && !(event.modifiers() & ~Qt::KeypadModifier);
    // Without letters there is nothing to go on with.
    if (isEnd && !m_text.text().isEmpty()) return close(State::Paused);
    if (isEnd || event.key() == Qt::Key_Escape) return close(State::AwaitClick);
    if (!isOpen()) open();
    editByKey(&event);
    sendTextToSource();
    sendTextToVisualize();
}

void TextTool::focusOutEvent(QFocusEvent&)
{
    writeComposed();
}

void TextTool::selectLetters(bool all)
{
    m_isSelected = all;
    emit lettersSelected(all);
}

void TextTool::editByKey(QKeyEvent* event)
{
    const QString before = m_text.text();
    if (event->matches(QKeySequence::SelectAll)) {
        selectLetters(!before.isEmpty());
        m_caret.setPos(int(before.size()));
        return;
    }
    const bool isCut = event->matches(QKeySequence::Cut);
    const bool isCopy = event->matches(QKeySequence::Copy);
    if (m_isSelected && (isCut || isCopy)) QGuiApplication::clipboard()->setText(before);
    if (isCopy) return;
    const bool wasSelected = m_isSelected;
    selectLetters(false);
    if (wasSelected) {
        m_text.clear();
        m_caret.setPos(0);
    }
    if (event->matches(QKeySequence::Paste)) {
        m_caret.insert(clipboardText());
    } else if (!isCut) {
        m_caret.keyPressEvent(event);
    }
    // Keys that write nothing replace nothing.
    const bool isDeleting =
        isCut || event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete;
    if (wasSelected && !isDeleting && m_text.text().isEmpty()) m_caret.insert(before);
}

void TextTool::mousePressEvent(PaintMouseEvent& event)
{
    event.accept();
    if (m_drag && m_drag->button != event.button()) return;
    land();
    const bool wasFinished = !isOpen();
    if (m_state != State::OpenToPlace) chooseTextAt(event.pos());
    if (!isOpen()) open();
    if (!isOpen()) return explain(refusal());
    selectLetters(false);
    m_caret.setPos(int(m_text.text().size()));
    const QRect box = m_text.rect();
    const bool isInside = box.contains(event.pos());
    m_drag = {event.button(), event.pos(), isInside ? event.pos() - box.topLeft() : QPoint(),
              wasFinished};
}

/// Goes on with the text that one sees there, whatever layer is selected.
void TextTool::chooseTextAt(const QPoint& pos)
{
    TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    if (!document) return;
    const int selected = document->selectedLayer().index();
    const int current = m_state == State::Open ? selected : -1;
    const int meant = TextFinder(document).find(pos, m_leastReach, current);
    if (meant < 0 || meant == current) return;
    if (meant != selected) {
        const QScopedValueRollback ownChange(m_followsLayers, false);
        document->setChecked({meant});
    }
    takeText();
    open();
}

void TextTool::mouseMovedEvent(PaintMouseEvent& event)
{
    event.accept();
    if (!m_drag || !refusal().isEmpty()) return;
    // A hand trembles while it clicks.
    constexpr int TREMBLE = 2;
    const int way = (event.pos() - m_drag->start).manhattanLength();
    if (!m_drag->hasMoved && way <= TREMBLE * m_lineWidth) return;
    m_drag->hasMoved = true;
    m_drag->isAhead = true;
    const QPoint before = m_text.rect().topLeft();
    m_text.setPosition(event.pos() - m_drag->offset);
    if (!fitsIntoPicture()) m_text.setPosition(before);
    sendTextToVisualize();
}

void TextTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    event.accept();
    if (!m_drag || m_drag->button != event.button()) return;
    land();
    const Drag drag = *std::exchange(m_drag, std::nullopt);
    if (!drag.hasMoved) placeCaret(event.pos(), drag.wasFinished);
    sendTextToVisualize();
}

/// Into the text, or where the first letter is to stand.
void TextTool::placeCaret(const QPoint& pos, bool wasFinished)
{
    const bool isWritten = !m_text.text().isEmpty();
    if (isWritten) {
        // A click that just misses an open text is meant for it.
        const int near = std::max(QFontMetrics(m_text.font()).height() / 4, m_leastReach);
        const int reach = wasFinished ? 0 : near;
        if (m_text.rect().adjusted(-reach, -reach, reach, reach).contains(pos))
            return m_caret.moveCursor(pos);
    }
    // Beside the picture nobody would see the letters.
    if (m_visualisation && !m_visualisation->documentRect().contains(pos))
        return close(State::AwaitClick);
    if (isWritten) {
        m_text = Text();
        takeStyle();
    }
    beginAt(pos, &m_text);
    open(m_state == State::OpenToPlace);
}
