#include "tools/select/MagicWand.h"

#include "hv_utils/MarchingSquares.h"
#include "style/HVStyleValues.h"
#include "tools/PaintChain.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/select/SelectionTool.h"
#include "tools/select/Selector.h"
#include "widgets/WaitCursor.h"

#include <QKeyEvent>

MagicWand::MagicWand(QObject* parent)
    : CanvasTool(parent)
{
    createOptions();
    constexpr int MODES = TESelection::Replace | TESelection::Union | TESelection::Subtraction;
    m_widgets.append({ToolWidgetFlags::ToolWidgetPage, m_options.widget()});
    Selector::addSelectionModesSwicher(&m_widgets, this, m_mode.value(), MODES,
                                       [this](TESelection::Mode mode) {
                                           m_mode.choose(mode);
                                           showMode();
                                       });
    for (const auto& [flags, widget] : std::as_const(m_widgets))
        if (widget != m_options.widget()) m_modeButtons.append(widget);
    m_widgets.append({ToolWidgetFlags::SettingsBarBack, m_bar.widget()});
    createToolboxAction(toolName(), toolName(), ACTIVATE_SHORTCUT);
    showMode();
}

MagicWand::~MagicWand()
{
    for (const QPointer<QWidget>& button : std::as_const(m_modeButtons)) delete button;
}

void MagicWand::createOptions()
{
    const std::pair<QString, MarchingSquares::ColorMatching> measures[] = {
        {tr("RGBA"), MarchingSquares::Rgba}, {tr("HSV"), MarchingSquares::Hsv},
        {tr("Red"), MarchingSquares::Red},   {tr("Green"), MarchingSquares::Green},
        {tr("Blue"), MarchingSquares::Blue}, {tr("Gray"), MarchingSquares::Gray}};
    for (const auto& [text, measure] : measures) m_compared.addValue(text, measure);
    m_options.addSuboption(&m_sensitivity);
    m_options.addSuboption(&m_compared);
    m_bar.addSuboption(&m_barSensitivity);
    m_bar.setLayoutMargins({5, 0, 5, 0});
    for (IntOption* option : {&m_sensitivity, &m_barSensitivity}) {
        option->setMiddle(50);
        option->setSingleStep(5);
        option->setSuffix(tr(" %"));
        m_sensitivityModel.addItem(option);
    }
}

QPixmap MagicWand::toolIcon() const
{
    return HVStyleValues::pixmap("magic_wand_icon");
}

void MagicWand::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->wantDraw(UUID, this);
    handler->registerEventEndPoint(UUID, this);
    handler->keepsShift(UUID);
    handler->registerCursor(UUID, &m_cursor);
}

void MagicWand::onDeactivate()
{
    m_mode.letGo();
    showMode();
}

void MagicWand::showMode()
{
    const TESelection::Mode mode = m_mode.value();
    m_cursor.setPixmap(HVStyleValues::pixmap(mode == TESelection::Union ? "magic_wand_union"
                                             : mode == TESelection::Subtraction
                                                 ? "magic_wand_subtract"
                                                 : "magic_wand_replace"));
}

void MagicWand::selectAround(const QPoint& seed)
{
    const QImage layer = m_canvas ? m_canvas->topTarget() : QImage();
    if (!m_selectionTool || !layer.rect().contains(seed)) return;
    const WaitCursor wait;
    constexpr int FULL = 255;
    constexpr int PERCENT = 100;
    MarchingSquares matcher;
    matcher.color = layer.pixel(seed);
    matcher.threshold = m_sensitivity.value() * FULL / PERCENT;
    matcher.matching = MarchingSquares::ColorMatching(m_compared.currentItemData().toInt());
    matcher.isAlphaCompared = true;
    const TESelection before = m_selectionTool->currentSelection();
    TESelection selection = before;
    selection.update(TESelection(MarchingSquares::region(layer, seed, matcher), 0), m_mode.value());
    if (selection.isTooSmall()) selection.clear();
    if (!selection.hasAreaOf(before)) m_selectionTool->changeSelection(selection);
}

void MagicWand::mousePressEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.button() == Qt::LeftButton);
    if (event.isAccepted() && m_mode.follow(event.modifiers())) showMode();
}

void MagicWand::mouseMovedEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.buttons() & Qt::LeftButton);
}

void MagicWand::mouseReleaseEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.button() == Qt::LeftButton);
    if (event.isAccepted()) selectAround(event.pos());
}

void MagicWand::keyPressEvent(QKeyEvent& event)
{
    event.accept();
    if (m_mode.press(event.key())) {
        showMode();
    } else if (m_selectionTool && event.key() == Qt::Key_Escape) {
        m_selectionTool->removeSelection();
    } else if (m_selectionTool &&
               (event.key() == Qt::Key_Delete || event.key() == Qt::Key_Backspace)) {
        m_selectionTool->onClearRegionRequest();
    } else {
        event.ignore();
    }
}

void MagicWand::keyReleaseEvent(QKeyEvent& event)
{
    event.setAccepted(m_mode.release(event.key()));
    if (event.isAccepted()) showMode();
}
