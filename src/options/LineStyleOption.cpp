/*
 * Edits a pen through up to three controls, with m_pen as the state they share. An edit changes
 * m_pen, and changed() carries the pen to the listeners and the model. A pen from the model takes
 * the other way, through updateItem() into the controls. Call initialize() once before use: it
 * fills the lists and makes the connections, and a second call would double both.
 */
#include "options/LineStyleOption.h"

LineStyleOption::LineStyleOption(const QString& name, QObject* parent)
    : LineStyleOption(Form, name, parent)
{
}

LineStyleOption::LineStyleOption(Layout layout, const QString& name, QObject* parent)
    : Option(layout, name, parent)
    , m_width(new IntOption(0, tr("Width"), this))
    , m_style(new ComboBoxOption(tr("Style"), this))
    , m_capStyle(new ComboBoxOption(tr("Cap Style"), this))
    , m_styleNames{{Qt::SolidLine, tr("Solid")},
                   {Qt::DashLine, tr("Dash")},
                   {Qt::DotLine, tr("Dot")}}
    , m_capStyleNames{{Qt::SquareCap, tr("Square")}, {Qt::RoundCap, tr("Round")}}
{
}

void LineStyleOption::initialize(int parts)
{
    m_width->setMinimum(1);
    m_width->setMaximum(100);
    m_width->setValue(1);
    for (const QString& text : m_styleNames) m_style->addValue(text);
    for (const QString& text : m_capStyleNames) m_capStyle->addValue(text);
    updateView();

    // A part left out is neither shown nor streamed. Width and CapStyle add up to 5, which leaves
    // out Style. Connecting after the lists are filled keeps their first entries from being taken
    // for a choice.
    if (parts & Width) {
        addSuboption(m_width);
        connect(m_width, &IntOption::changed, this, &LineStyleOption::onWidthChanged);
    }
    if (parts & Style) {
        addSuboption(m_style);
        connect(m_style, qOverload<QString>(&ComboBoxOption::valueChanged), this,
                &LineStyleOption::onStyleChanged);
    }
    if (parts & CapStyle) {
        addSuboption(m_capStyle);
        connect(m_capStyle, qOverload<QString>(&ComboBoxOption::valueChanged), this,
                &LineStyleOption::onCapStyleChanged);
    }
    connect(this, &LineStyleOption::changed, this, &LineStyleOption::modelItemChanged);
}

void LineStyleOption::updateView()
{
    m_style->setCurrentValue(m_styleNames.value(m_pen.style()));
    m_capStyle->setCurrentValue(m_capStyleNames.value(m_pen.capStyle()));
}

void LineStyleOption::onWidthChanged()
{
    // Both sides are whole numbers, so a pen 5.2 wide shows as 5 and keeps its fraction until
    // another width is chosen.
    if (m_width->value() == m_pen.width()) return;
    m_pen.setWidth(m_width->value());
    emit changed(m_pen);
}

void LineStyleOption::onStyleChanged(const QString& styleName)
{
    // Clearing the list announces an empty text, which has no style; the current one then stays.
    const Qt::PenStyle style = m_styleNames.key(styleName, m_pen.style());
    if (style == m_pen.style()) return;
    m_pen.setStyle(style);
    emit changed(m_pen);
    updateView();
}

void LineStyleOption::onCapStyleChanged(const QString& styleName)
{
    const Qt::PenCapStyle style = m_capStyleNames.key(styleName, m_pen.capStyle());
    if (style == m_pen.capStyle()) return;
    m_pen.setCapStyle(style);
    emit changed(m_pen);
    updateView();
}

void LineStyleOption::updateItem(const QPen& pen)
{
    // Has to come first: the handlers compare the controls with m_pen, so showing the pen's own
    // values is not taken for an edit.
    m_pen = pen;
    m_width->setValue(pen.width());
    updateView();
}

void LineStyleOption::modelItemChanged(const QPen& pen)
{
    if (model()) model()->setValue(pen, this);
}
