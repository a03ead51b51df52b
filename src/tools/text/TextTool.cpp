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
    connect(m_barOption, &TextTopOption::clicked, this, &TextTool::keysWanted);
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

void TextTool::onActivate()
{
    setTextInputing(true);
}

/// Nobody has asked for a text by this: only one that is still being written goes on.
void TextTool::onResume()
{
    const Keys before = m_keysByDocument.value(documentId(), Keys::Write);
    if (before == Keys::Write) {
        setTextInputing(true);
        finishEdit();
    } else {
        setKeys(before);
        if (m_source) requestTextFromSource();
    }
}

void TextTool::onDeactivate()
{
    m_drag.reset();
    setTextInputing(false);
    // To activate the tool is to ask for a text.
    m_keysByDocument.insert(documentId(), std::exchange(m_keys, Keys::Write));
}

/// An empty text that nobody has placed is nothing to go on with: the next key may be meant for a
/// tool.
void TextTool::finishEdit()
{
    writeComposed();
    if (!m_editing || isBegun()) return;
    setTextInputing(false);
    setKeys(UndoStep::isStackMoving() ? Keys::AwaitRedo : Keys::AwaitText);
}

int TextTool::documentId() const
{
    return m_layerManager ? m_layerManager->currentImageList() : -1;
}

bool TextTool::isBegun() const
{
    return !m_text.text().isEmpty() || m_text.rect().topLeft() != Text().rect().topLeft();
}

void TextTool::setKeys(Keys keys)
{
    const bool wrote = std::exchange(m_keys, keys) == Keys::Write;
    const bool writes = keys == Keys::Write;
    if (writes != wrote) emit writingChanged(writes);
}

void TextTool::leaveText()
{
    setTextInputing(false);
    setKeys(Keys::AwaitClick);
}

// The text and its layer

void TextTool::setTextInputing(bool on)
{
    m_isToBePlaced = false;
    writeComposed();
    if (on && (!m_source || !m_source->isVisible())) {
        deactivate();
        return;
    }
    m_editing = on;
    selectLetters(false);
    if (on) {
        setKeys(Keys::Write);
        requestTextFromSource();
    }
    m_caret.setActivated(on);
    m_caret.setPos(on ? int(m_text.text().size()) : 0);
    if (on) {
        sendTextToVisualize();
    } else {
        m_preview.wipe(m_visualisation);
    }
}

void TextTool::requestTextFromSource()
{
    m_isAnother = false;
    const Text stored = m_source->text();
    if (!stored.text().isEmpty()) {
        m_text = stored;
        showStyle(stored.font(), stored.alignment(), stored.color());
        return;
    }
    // A text that is still to be written keeps its place, also when undo or redo has taken its
    // letters.
    const UndoStep::Movement way = UndoStep::movement();
    if (way == UndoStep::Movement::Undo ||
        (way == UndoStep::Movement::Redo && m_source->isTextLayer())) {
        m_text.clear();
    } else if (!m_text.text().isEmpty()) {
        m_text = Text();
    }
    takeStyle();
    showStyle(m_text.font(), m_text.alignment(), m_text.color());
}

void TextTool::takeStyle()
{
    m_text.setFont(m_textOption.font());
    m_text.setAlignment(m_textOption.alignment());
    m_text.setColor(m_textOption.color());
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
        setTextInputing(false);
        break;
    case LayerEvent::Selected:
        // Steps select layers, too, and so does undo.
        if (m_keys == Keys::AwaitClick || (m_keys == Keys::AwaitText && UndoStep::isRunning()))
            return requestTextFromSource();
        setTextInputing(true);
        finishEdit();
        break;
    case LayerEvent::Undone:
    case LayerEvent::Redone:
        followSource();
        break;
    default:
        break;
    }
}

/// After an undo or redo, or after a step that has nothing to do with the text.
void TextTool::followSource()
{
    if (!m_source->isVisible()) {
        setTextInputing(false);
    } else if (hasEnded()) {
        requestTextFromSource();
    } else if (!lookAlike(m_text, m_source->text())) {
        const QString before = m_text.text();
        setTextInputing(true);
        m_caret.setPos(endOfChange(before, m_text.text()));
        // It has become pixels. Where undo has taken the letters, others may follow.
        if (!m_source->isTextLayer() && UndoStep::movement() != UndoStep::Movement::Undo)
            finishEdit();
    } else if (m_editing) {
        sendTextToVisualize();
    }
}

bool TextTool::needsNewLayer() const
{
    return m_isAnother || (!m_source->isTextLayer() && m_source->hasRasterData());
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

void TextTool::sendTextToSource()
{
    const bool isChanged =
        m_isAnother ? !m_text.text().isEmpty() : !lookAlike(m_text, m_source->text());
    if (!isChanged || !refusal().isEmpty()) return;
    if (!fitsIntoPicture()) return goBackToSource();
    const QScopedValueRollback ownChange(m_followsLayers, false);
    const UndoMacro macro(tr("Text Changed"));
    if (needsNewLayer() && m_layerManager) m_layerManager->addLayer();
    m_source->setText(m_text);
    m_isAnother = false;
}

bool TextTool::fitsIntoPicture() const
{
    const QRect picture = m_visualisation ? m_visualisation->documentRect() : QRect();
    return LayerContent::isWithinReach(m_text.rect(), picture);
}

void TextTool::goBackToSource()
{
    const QString refused = m_text.text();
    const Text stored = m_source->text();
    if (m_isAnother || stored.text().isEmpty()) {
        m_text.clear();
    } else {
        m_text = stored;
        showStyle(stored.font(), stored.alignment(), stored.color());
    }
    m_caret.setPos(endOfChange(refused, m_text.text()));
    // A text that is dragged just stays within reach.
    if (!m_drag) explain(tr("The text would be larger than a picture can be."));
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
    setTextInputing(false);
    const QScopedValueRollback ownChange(m_followsLayers, false);
    const UndoMacro macro(tr("Text Changed"));
    m_layerManager->addLayer();
    // Any characters make it a text layer.
    Text blank;
    blank.setText(" ");
    m_source->setText(blank);
    m_source->setText(Text());
    m_text = Text();
    m_isToBePlaced = true;
}

void TextTool::changeOption(const QFont& font, Qt::Alignment alignment, const QColor& color)
{
    // What is being composed is a step of its own.
    writeComposed();
    showStyle(font, alignment, color);
    const bool keepsPlace = isBegun();
    const QPoint lines = m_text.linesRect().topLeft();
    m_text.setFont(font);
    m_text.setAlignment(alignment);
    m_text.setColor(color);
    // The margin beside the lines grows with the font, but the letters stay where they are.
    if (keepsPlace)
        m_text.setPosition(m_text.rect().topLeft() + lines - m_text.linesRect().topLeft());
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
        if (m_keys != Keys::Write || !refusal().isEmpty()) return;
        if (!m_editing) setTextInputing(true);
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
    if (m_composed.isEmpty() || m_isAnother || !document)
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
    if (!m_editing) return;
    showPart(m_text.rect() | shownText().rect(), QImage());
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
    if (m_editing) sendTextToVisualize();
}

void TextTool::drawCursor(const QImage& image, const QRect& rect)
{
    if (!m_editing) return;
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
    if (!m_composed.isEmpty()) {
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
    if (!event.isAccepted() || isEcho || m_keys != Keys::Write) return;
    const QString reason = refusal();
    if (!reason.isEmpty()) return explain(reason);
    const bool isReturn = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
    if (isReturn && !(event.modifiers() & ~Qt::KeypadModifier)) {
        setTextInputing(false);
        return;
    }
    if (event.key() == Qt::Key_Escape) return leaveText();
    if (!m_editing) setTextInputing(true);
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
    writeComposed();
    const bool wasFinished = !m_editing;
    if (!m_isToBePlaced) chooseTextAt(event.pos());
    if (!m_editing) setTextInputing(true);
    if (!m_editing) return;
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
    const int open = m_editing && !m_isAnother ? selected : -1;
    const int meant = TextFinder(document).find(pos, m_leastReach, open);
    if (meant < 0 || meant == open) return;
    if (meant != selected) {
        const QScopedValueRollback ownChange(m_followsLayers, false);
        document->choose({meant});
    }
    setTextInputing(true);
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
    m_text.setPosition(event.pos() - m_drag->offset);
    sendTextToSource();
    sendTextToVisualize();
}

void TextTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    event.accept();
    if (!m_drag || m_drag->button != event.button()) return;
    const Drag drag = *std::exchange(m_drag, std::nullopt);
    if (drag.hasMoved) return;
    placeCaret(event.pos(), drag.wasFinished);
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
    if (m_visualisation && !m_visualisation->documentRect().contains(pos)) return leaveText();
    if (isWritten) {
        m_text = Text();
        takeStyle();
        m_caret.setPos(0);
        m_isAnother = true;
    }
    const QRect box = m_text.rect();
    m_text.setPosition(pos - QPoint(m_text.linesRect().left() - box.left(), box.height() / 2));
}
