/*
 * Translates between join styles and the texts of a combo box, in both directions.
 */
#include "options/LineJoinOption.h"

LineJoinOption::LineJoinOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_join(new ComboBoxOption(tr("Join"), this))
    , m_joinNames{
          {Qt::MiterJoin, tr("Miter")}, {Qt::BevelJoin, tr("Bevel")}, {Qt::RoundJoin, tr("Round")}}
{
    for (const QString& text : m_joinNames) m_join->addValue(text);
    // The map is sorted by enum value, so "Miter" comes first and is selected on being added; this
    // selects "Round", the default, instead.
    updateView();
    addSuboption(m_join);
    connect(m_join, qOverload<QString>(&ComboBoxOption::valueChanged), this,
            &LineJoinOption::onStyleChanged);
}

void LineJoinOption::updateView()
{
    m_join->setCurrentValue(m_joinNames.value(m_joinStyle));
}

void LineJoinOption::onStyleChanged(const QString& styleName)
{
    // A text without a style, as when the list is cleared, keeps the current one.
    m_joinStyle = m_joinNames.key(styleName, m_joinStyle);
    updateView();
}
