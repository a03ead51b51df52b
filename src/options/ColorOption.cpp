/*
 * Puts a colour field into the panel that Option creates and streams the field's colour, which is
 * kept nowhere else in this class.
 */
#include "options/ColorOption.h"

#include "widgets/HVColorField.h"

#include <QDataStream>

ColorOption::ColorOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_field(new HVColorField)
{
    m_field->setAccessibleName(name);
    addWidget(m_field);
    // Has to follow addWidget(), which creates the panel.
    setLayoutMargins({});
    m_field->setColor(Qt::black);
    connect(m_field, &HVColorField::colorChanged, this, &ColorOption::changed);
}

QColor ColorOption::color() const
{
    // Without the field the colour is invalid; serialize() still writes it, so the options behind
    // it stay in step.
    return m_field ? m_field->color() : QColor();
}

void ColorOption::setColor(const QColor& color)
{
    if (m_field) m_field->setColor(color);
}

void ColorOption::serialize(QDataStream* stream) const
{
    *stream << color();
}

void ColorOption::deserialize(QDataStream* stream)
{
    QColor color;
    *stream >> color;
    // A failed read keeps the old colour.
    if (stream->status() == QDataStream::Ok) setColor(color);
}
