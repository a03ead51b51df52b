#include "tools/view/ToolGlobalSettingsUi.h"

#include "style/HVStyleConfig.h"
#include "style/HVStyleValues.h"
#include "widgets/ColorDialog.h"
#include "widgets/StatusTip.h"

#include <QMouseEvent>
#include <QPainter>

ToolGlobalSettingsUi::ToolGlobalSettingsUi(QWidget* parent)
    : QWidget(parent)
{
    setObjectName("colorPair");
    setAccessibleName(tr("Background/Foreground Colors"));
    setFixedSize(HVStyleConfig::instance()->value<QSize>("global_settings.size"));
    setMouseTracking(true);
}

void ToolGlobalSettingsUi::setForegroundColor(const QColor& color)
{
    m_foreground = color;
    update();
}

void ToolGlobalSettingsUi::setBackgroundColor(const QColor& color)
{
    m_background = color;
    update();
}

void ToolGlobalSettingsUi::resetColors()
{
    m_foreground = Qt::black;
    m_background = Qt::white;
    update();
}

void ToolGlobalSettingsUi::switchColors()
{
    std::swap(m_foreground, m_background);
    update();
}

void ToolGlobalSettingsUi::mouseReleaseEvent(QMouseEvent* event)
{
    const QPoint pos = event->position().toPoint();
    if (m_foregroundRect.contains(pos)) {
        editColor(&m_foreground);
    } else if (m_backgroundRect.contains(pos)) {
        editColor(&m_background);
    } else if (m_switchRect.contains(pos)) {
        switchColors();
    }
    update();
}

void ToolGlobalSettingsUi::editColor(QColor* color)
{
    ColorDialog dialog(*color, this);
    if (dialog.exec() == QDialog::Accepted) *color = dialog.currentColor();
}

void ToolGlobalSettingsUi::mouseMoveEvent(QMouseEvent* event)
{
    const QPoint pos = event->position().toPoint();
    setSwitchHovered(m_switchRect.contains(pos));
    if (m_foregroundRect.contains(pos)) {
        changeTip(tr("Foreground Color: the tools paint with it"));
    } else if (m_backgroundRect.contains(pos)) {
        changeTip(tr("Background Color: the right mouse button paints with it"));
    } else if (m_switchHovered) {
        changeTip(tr("Switch Background/Foreground Colors"));
    }
}

void ToolGlobalSettingsUi::leaveEvent(QEvent*)
{
    setSwitchHovered(false);
}

void ToolGlobalSettingsUi::setSwitchHovered(bool hovered)
{
    if (m_switchHovered == hovered) return;
    m_switchHovered = hovered;
    update(m_switchRect);
}

void ToolGlobalSettingsUi::changeTip(const QString& text)
{
    setToolTip(text);
    showStatusTip(text);
}

void ToolGlobalSettingsUi::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    drawSwatch(&painter, m_backgroundRect, m_background);
    drawSwatch(&painter, m_foregroundRect, m_foreground);
    const auto drawSwitch = [&](const QString& key) {
        const QPixmap arrow = HVStyleValues::pixmap(key);
        if (!arrow.isNull()) painter.drawPixmap(m_switchRect, arrow);
    };
    drawSwitch("global_settings_color_switch");
    if (m_switchHovered) drawSwitch("global_settings_color_switch_over");
}

/// The button's picture is the form: the colour on black, both cut out by its alpha.
void ToolGlobalSettingsUi::drawSwatch(QPainter* painter, const QRect& rect, const QColor& color)
{
    const QPixmap form = HVStyleValues::pixmap("global_settings_color_button");
    if (form.isNull()) return;
    QImage button = form.toImage().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    QPainter swatch(&button);
    swatch.setCompositionMode(QPainter::CompositionMode_SourceIn);
    swatch.fillRect(button.rect(), Qt::black);
    swatch.setCompositionMode(QPainter::CompositionMode_SourceAtop);
    swatch.fillRect(button.rect(), color);
    swatch.end();
    painter->drawImage(rect.topLeft(), button);
    // Black must stand out from the bar, and white from the swatch behind it.
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(HVStyleValues::color("Palette.textLabel"));
    painter->drawRoundedRect(
        QRectF(rect.topLeft(), HVStyleValues::sizeOf(form)).adjusted(1.5, 1.5, -1.5, -1.5), 2, 2);
}
