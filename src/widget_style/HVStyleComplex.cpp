// Controls of several parts: tool buttons, spin boxes, sliders and combo boxes.
#include "widget_style/HVStyle.h"

#include "style/HVStyleValues.h"

#include <QtWidgets>

using namespace HVStyleValues;

namespace {

/// An arrow in a colour of its own.
QStyleOption arrowOption(const QStyleOption* source, const QRect& rect, const QString& colorKey,
                         const QString& disabledColorKey)
{
    QStyleOption arrow(0, 0);
    arrow.rect = rect;
    arrow.direction = source->direction;
    arrow.state = source->state & ~QStyle::State_On;
    arrow.palette = source->palette;
    arrow.palette.setBrush(QPalette::All, QPalette::ButtonText, color(colorKey));
    arrow.palette.setBrush(QPalette::Disabled, QPalette::ButtonText, color(disabledColorKey));
    return arrow;
}

/// Where the lit part begins between two points of the groove: at the value 0, or at the slider's
/// start when `lowest`, its smallest value, is not below 0.
int litStart(const QStyleOptionSlider* slider, int lowest, int first, int last)
{
    const int value =
        lowest < 0 ? std::clamp(0, slider->minimum, slider->maximum) : slider->minimum;
    return first + QStyle::sliderPositionFromValue(slider->minimum, slider->maximum, value,
                                                   last - first, slider->upsideDown);
}

/// Four lines along the slider. The way from its start (or from zero) to its knob is lit.
void drawGroove(const QStyleOptionSlider& slider, const QRect& groove, int middle, int inset,
                const QPoint& knob, QPainter* painter, const QWidget* widget)
{
    // A slider with a middle of its own shows a wider range than it has.
    const int lowest = widget ? widget->property("minimum").toInt() : slider.minimum;
    const bool isOnAccent = widget && widget->property("onAccent").toBool();
    const QString litKey = isOnAccent ? "Slider.onAccent.color" : "Slider.hasFocus.color";
    const bool isHorizontal = slider.orientation == Qt::Horizontal;
    for (int i = 0; i < 4; ++i) {
        const auto drawLine = [&](const QString& key, int from, int to) {
            painter->setPen(color(key + QString::number(i + 1)));
            if (isHorizontal) {
                const int y = groove.top() + middle - 1 + i;
                drawStraight(painter, from, y, to, y);
            } else {
                const int x = groove.left() + middle - 3 + i;
                drawStraight(painter, x, from, x, to);
            }
        };
        const int indent = inset + (i == 1 ? 0 : 1);
        const int first = (isHorizontal ? groove.left() : groove.top()) + indent;
        const int last = (isHorizontal ? groove.right() : groove.bottom()) - inset;
        drawLine("Slider.color", first, last);
        const int here = isHorizontal ? knob.x() : knob.y();
        const int start = std::clamp(litStart(&slider, lowest, first, last), first, last);
        if (here != start) drawLine(litKey, std::min(here, start), std::max(here, start));
    }
}

void drawKnob(const QStyleOptionSlider& slider, const QRect& handle, QPainter* painter)
{
    const bool isHorizontal = slider.orientation == Qt::Horizontal;
    const QPixmap knob =
        pixmap(QString(isHorizontal ? "sliderHandleHorizontal" : "sliderHandleVertical") +
               (slider.state & QStyle::State_HasFocus    ? "Selected"
                : slider.state & QStyle::State_MouseOver ? "Hover"
                                                         : "Normal"));
    if (isHorizontal) {
        painter->drawPixmap(handle.left() + (handle.width() - sizeOf(knob).width()) / 2,
                            handle.top(), knob);
    } else {
        painter->drawPixmap(handle.right() - sizeOf(knob).width(),
                            handle.top() + (handle.height() - sizeOf(knob).height()) / 2, knob);
    }
}

/// Without the small drawing that an icon has for menus: Qt goes by pixels, and would enlarge it on
/// some screens.
QIcon largeDrawing(const QIcon& icon)
{
    // The desktop's own icons have names, and are drawn for each size.
    if (!icon.name().isEmpty() || icon.availableSizes().size() < 2) return icon;
    // Kept, as each call of pixmap() makes a new one on fine screens.
    const QString key = "large " + QString::number(icon.cacheKey());
    QPixmap drawing;
    if (!QPixmapCache::find(key, &drawing)) {
        drawing = icon.pixmap(QSize(256, 256)); // larger than any: the largest there is
        QPixmapCache::insert(key, drawing);
    }
    return drawing;
}

void drawFocusRing(const QStyleOption* option, QPainter* painter, const QString& penKey,
                   const QBrush& fill)
{
    if (!(option->state & QStyle::State_HasFocus)) return;
    painter->setPen(pen(penKey));
    painter->setBrush(fill);
    drawRounded(painter, option->rect, 2.5);
}

} // namespace

bool HVStyle::drawToolButton(const QStyleOptionComplex* option, QPainter* painter,
                             const QWidget* widget) const
{
    const auto* source = qstyleoption_cast<const QStyleOptionToolButton*>(option);
    if (!source) return false;
    QStyleOptionToolButton button(*source);
    const QWidget* parent = widget ? widget->parentWidget() : nullptr;
    const bool isOnBar = qobject_cast<const QTabBar*>(parent) ||
                         qobject_cast<const QToolBar*>(parent) ||
                         qobject_cast<const QMenuBar*>(parent);

    if (!isOnBar && button.icon.isNull() && button.state & State_AutoRaise) {
        const bool isPressed = button.state & (State_Sunken | State_On);
        const QString key = isPressed ? "ToolButton.pressed." : "ToolButton.";
        painter->setPen(pen(key + "borderPen"));
        painter->setBrush(
            gradient(key + "backgroundGradient", button.rect.top() + 1, button.rect.bottom() - 1));
        drawRounded(painter, button.rect, 2);
        painter->setPen(button.state & State_MouseOver ? QColor(148, 148, 148)
                                                       : QColor(109, 109, 109));
        if (isPressed)
            button.palette.setBrush(QPalette::All, QPalette::ButtonText, QColor(81, 81, 81));
        proxy()->drawControl(CE_ToolButtonLabel, &button, painter, widget);
        return true;
    }
    if (isBraceText(button.text)) {
        QStyleOptionMenuItem item;
        item.text = button.text;
        item.rect = button.rect;
        item.state = button.state;
        item.palette = button.palette;
        item.palette.setBrush(QPalette::All, QPalette::Button, Qt::transparent);
        proxy()->drawControl(CE_MenuBarItem, &item, painter, parent);
        return true;
    }
    button.icon = largeDrawing(button.icon);
    if (button.state & State_On) {
        button.state |= State_MouseOver | State_Raised;
        button.state &= ~State_On;
    }
    if (button.state & State_MouseOver)
        button.palette.setBrush(QPalette::All, QPalette::ButtonText,
                                color("ToolButton.stateOn.textColor"));
    QProxyStyle::drawComplexControl(CC_ToolButton, &button, painter, widget);

    // Only for the keyboard: a click says itself which button it meant.
    constexpr State keyboard = State_HasFocus | State_KeyboardFocusChange;
    if ((source->state & keyboard) == keyboard) {
        painter->setPen(
            pen(source->state & State_On ? "Pen.light" : "PanelLineEdit.hasFocus.borderPen"));
        painter->setBrush(Qt::NoBrush);
        drawRounded(painter, source->rect, 2.5);
    }
    return true;
}

bool HVStyle::drawSpinBox(const QStyleOptionComplex* option, QPainter* painter,
                          const QWidget* widget) const
{
    const auto* box = qstyleoption_cast<const QStyleOptionSpinBox*>(option);
    if (!box) return false;
    const QRect r = box->rect;
    const QRect inside = r.adjusted(2, 2, -2, -2);
    drawFocusRing(box, painter, "SpinBox.hasFocus.borderPen", Qt::transparent);
    painter->setPen(pen("SpinBox.borderPen"));
    drawOpenCorners(painter, r);
    painter->fillRect(inside,
                      gradient(box->state & State_On ? "SpinBox.stateOn.arrowsBackgroundGradient"
                                                     : "SpinBox.arrowsBackgroundGradient",
                               inside.top(), inside.bottom()));
    const QRect up = proxy()->subControlRect(CC_SpinBox, box, SC_SpinBoxUp, widget);
    if (up.isNull()) {
        painter->fillRect(inside, color("SpinBox.backgroundColor"));
        return true;
    }
    painter->fillRect(corners(r.left() + 2, r.top() + 2, up.left() + 1, r.bottom() - 2),
                      color("SpinBox.backgroundColor"));
    painter->setPen(pen("SpinBox.borderPen2"));
    drawStraight(painter, up.left() + 1, up.top() + 1, up.left() + 1, r.bottom() - up.top() - 1);

    const auto drawArrow = [&](SubControl part, PrimitiveElement element, const QRect& rect,
                               const QString& key) {
        if (!(box->subControls & part)) return;
        QStyleOption arrow =
            arrowOption(box, rect, "SpinBox." + key + "Color", "SpinBox." + key + "DisabledColor");
        if (box->activeSubControls == part && box->state & State_Sunken) {
            arrow.state |= State_Sunken | State_On;
        } else {
            arrow.state |= State_Raised;
            arrow.state &= ~State_Sunken;
        }
        proxy()->drawPrimitive(element, &arrow, painter, widget);
    };
    const QRect down = proxy()->subControlRect(CC_SpinBox, box, SC_SpinBoxDown, widget);
    drawArrow(SC_SpinBoxUp, PE_IndicatorArrowUp, up.adjusted(4, 3, 1, 2), "arrowUp");
    drawArrow(SC_SpinBoxDown, PE_IndicatorArrowDown, down.adjusted(4, 0, 1, -1), "arrowDown");
    return true;
}

bool HVStyle::drawSlider(const QStyleOptionComplex* option, QPainter* painter,
                         const QWidget* widget) const
{
    const auto* source = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (!source) return false;
    QStyleOptionSlider slider(*source);
    const QRect handle = proxy()->subControlRect(CC_Slider, &slider, SC_SliderHandle, widget);
    if (slider.subControls & SC_SliderGroove) {
        const QRect groove = proxy()->subControlRect(CC_Slider, &slider, SC_SliderGroove, widget);
        const int thickness = proxy()->pixelMetric(PM_SliderControlThickness, &slider, widget);
        const int inset = proxy()->pixelMetric(PM_SliderLength, &slider, widget) / 2;
        drawGroove(slider, groove, thickness / 2, inset, handle.center(), painter, widget);
    }
    if (slider.subControls & SC_SliderHandle) drawKnob(slider, handle, painter);
    slider.subControls &= ~(SC_SliderGroove | SC_SliderHandle);
    QProxyStyle::drawComplexControl(CC_Slider, &slider, painter, widget);
    return true;
}

bool HVStyle::drawComboBox(const QStyleOptionComplex* option, QPainter* painter,
                           const QWidget* widget) const
{
    const auto* box = qstyleoption_cast<const QStyleOptionComboBox*>(option);
    if (!box) return false;
    const QRect r = box->rect;
    const QRect inside = r.adjusted(2, 2, -2, -2);
    drawFocusRing(box, painter, "ComboBox.hasFocus.borderPen",
                  color("ComboBox.hasFocus.backgroundColor"));
    painter->setPen(pen("ComboBox.borderPen"));
    drawOpenCorners(painter, r);
    painter->fillRect(inside, gradient(box->state & State_On ? "ComboBox.stateOn.backgroundGradient"
                                                             : "ComboBox.backgroundGradient",
                                       inside.top(), inside.bottom()));
    const QRect a = proxy()->subControlRect(CC_ComboBox, box, SC_ComboBoxArrow, widget);
    if (box->editable) {
        painter->fillRect(corners(r.left() + 2, r.top() + 2, a.left() + 1, r.bottom() - 2),
                          QColor(28, 28, 28));
    } else {
        drawStraight(painter, a.left(), a.top() + 1, a.left(), a.bottom() - 1);
    }
    painter->setPen(pen("ComboBox.borderPen2"));
    drawStraight(painter, a.left() + 1, a.top() + 1, a.left() + 1, a.bottom() - 1);

    const QStyleOption arrow = arrowOption(box, a.adjusted(4, 3, 0, -1), "ComboBox.arrowColor",
                                           "ComboBox.arrowDisabledColor");
    proxy()->drawPrimitive(PE_IndicatorArrowDown, &arrow, painter, widget);

    // The label is drawn next, with the painter's pen.
    painter->setPen(color(box->editable ? "ComboBox.textColor" : "ComboBox.notEditable.textColor"));
    return true;
}
