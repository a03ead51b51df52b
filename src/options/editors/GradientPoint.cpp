#include "options/editors/GradientPoint.h"

#include "hv_utils/hvu_rounding.h"
#include "style/HVStyleValues.h"
#include "widgets/ColorDialog.h"
#include "widgets/DialogOwner.h"

#include <QMenu>
#include <QMouseEvent>
#include <QPainter>

namespace {

constexpr QColor DARK_MASK(0, 0, 0, 100);

} // namespace

QTransform scaleMatrix(const QSize& size)
{
    return QTransform::fromScale(size.width() - GradientPoint::SIZE,
                                 size.height() - GradientPoint::SIZE);
}

GradientPoint::GradientPoint(TypeValue type, QWidget* parent)
    : QWidget(parent)
    , m_type(type)
    , m_menu(new QMenu(this))
{
    setFixedSize(SIZE, SIZE);
    setAccessibleName(tr("Stop"));
    createMenu();
}

void GradientPoint::createMenu()
{
    if (m_type == ColorValue)
        connect(m_menu->addAction("Choose color"), &QAction::triggered, this,
                &GradientPoint::chooseColor);
    m_deleteAction = m_menu->addAction("Delete");
    connect(m_deleteAction, &QAction::triggered, this, &GradientPoint::removeRequest);

    const auto addFixing = [this](const QString& text, MoveOption bit) {
        QAction* action = m_menu->addAction(text);
        action->setCheckable(true);
        connect(action, &QAction::toggled, this, [this, bit](bool on) { setFixed(bit, on); });
        return action;
    };
    m_horizontalAction = addFixing("fixed to horizontal", MoveFixedHorizontal);
    m_verticalAction = addFixing("fixed to vertical", MoveFixedVertical);
}

void GradientPoint::setFixed(MoveOption bit, bool on)
{
    m_moveOption = on ? m_moveOption | bit : m_moveOption & ~unsigned(bit);
    showMoveOption();
}

void GradientPoint::showMoveOption()
{
    const unsigned option = m_moveOption;
    m_horizontalAction->setChecked(option & MoveFixedHorizontal);
    m_verticalAction->setChecked(option & MoveFixedVertical);
}

void GradientPoint::setMoveOption(unsigned option)
{
    m_moveOption = option;
    showMoveOption();
}

void GradientPoint::setTypePoint(TypePoint type)
{
    m_deleteAction->setEnabled(type != EndPoint);
    m_horizontalAction->setEnabled(type != EndPoint);
    setMoveOption(type == EndPoint ? MoveFixedHorizontal : MoveFree);
}

void GradientPoint::setState(int state)
{
    m_state = state;
    update();
}

void GradientPoint::place()
{
    QWidget::move(HVUtils::toPoint4(m_placement.map(m_position)));
}

void GradientPoint::move(const QPointF& position)
{
    QPointF target = position;
    if (m_moveOption & MoveFixedHorizontal) target.setX(m_position.x());
    if (m_moveOption & MoveFixedVertical) target.setY(m_position.y());
    emit requestPointCorrect(&target, m_position);
    m_position = target;
    updateColor();
    emit moved(target);
    place();
}

void GradientPoint::areaResized(QSize size)
{
    m_placement = scaleMatrix(size);
    place();
    emit updated();
}

void GradientPoint::updateColor()
{
    m_color.setAlphaF(float(std::clamp(1 - m_position.y(), 0.0, 1.0)));
    emit colorChanged();
}

void GradientPoint::setColor(QColor color)
{
    m_color = color;
    updateColor();
}

void GradientPoint::chooseColor()
{
    ColorDialog dialog(m_color, dialogOwner());
    // The knob's height decides how opaque it is.
    dialog.setOption(QColorDialog::ShowAlphaChannel, false);
    if (dialog.exec() == QDialog::Accepted) m_color = dialog.currentColor();
    updateColor();
    // A popup that holds the editor closes when the dialog opens.
    window()->setVisible(true);
    update();
    emit updated();
}

/// The nearest place for the knob's centre at which it lies inside the editor.
QPoint GradientPoint::limitedPoint(const QPoint& center) const
{
    if (!parentWidget()) return center;
    QRect knob = rect();
    knob.moveCenter(center);
    const QPoint last(parentWidget()->width() - 1, parentWidget()->height() - 1);
    return center + QPoint(std::max(-knob.left(), 0) - std::max(knob.right() - last.x(), 0),
                           std::max(-knob.top(), 0) - std::max(knob.bottom() - last.y(), 0));
}

void GradientPoint::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::RightButton) m_menu->exec(event->globalPosition().toPoint());
}

void GradientPoint::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton) setState(0);
}

void GradientPoint::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && m_type == ColorValue) chooseColor();
}

void GradientPoint::mouseMoveEvent(QMouseEvent* event)
{
    QRect knob = rect();
    knob.moveCenter(limitedPoint(pos() + event->position().toPoint()));
    setState(m_state | Dragged);
    if (m_placement.m11() > 0 && m_placement.m22() > 0)
        move(QPointF(knob.left() / m_placement.m11(), knob.top() / m_placement.m22()));
    emit updated();
    event->accept();
}

void GradientPoint::enterEvent(QEnterEvent*)
{
    setState(m_state | Hovered);
}

void GradientPoint::leaveEvent(QEvent*)
{
    setState(0);
}

void GradientPoint::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    if (m_type == AlphaValue) return paintKnob(&painter);
    const QColor fill(m_color.red(), m_color.green(), m_color.blue());
    const QRect outer = rect().adjusted(1, 1, -1, -1);
    const QRect inner = rect().adjusted(3, 3, -3, -3);
    const auto draw = [&painter](const QRect& disc, const QPen& pen, const QBrush& brush) {
        painter.setPen(pen);
        painter.setBrush(brush);
        painter.drawEllipse(disc);
    };
    if (m_state & Dragged) {
        draw(outer, QPen(fill, LINE_WIDTH), Qt::white);
        draw(outer, QPen(DARK_MASK, LINE_WIDTH), Qt::white);
        draw(inner, QPen(fill, 0), fill);
        draw(inner, QPen(fill, 0), DARK_MASK);
        return;
    }
    // One of the two rings shows on any colour.
    draw(outer, QPen(Qt::white, LINE_WIDTH), fill);
    draw(rect().adjusted(2, 2, -2, -2), QPen(Qt::black, 1), fill);
    if (m_state & Hovered) draw(outer, QPen(Qt::black, LINE_WIDTH), DARK_MASK);
}

/// On a curve without colours.
void GradientPoint::paintKnob(QPainter* painter) const
{
    constexpr double RADIUS = 4.5;
    using HVStyleValues::color;
    painter->setPen(QPen(color(m_state & Dragged ? "Palette.focus" : "Palette.edge"), 1.5));
    painter->setBrush(color(m_state ? "Palette.light" : "Palette.text"));
    painter->drawEllipse(QRectF(rect()).center(), RADIUS, RADIUS);
}
