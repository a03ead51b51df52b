#include "tools/guides/GuidesOption.h"

GuidesOption::GuidesOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_color(new ColorOption(name, this))
    , m_offsetSnapping(new IntOption(5, "Snapping Distance", this))
{
    m_color->setColor(COLOR);
    addSuboption(m_color);
    addSuboption(m_offsetSnapping);
    connect(m_color, &ColorOption::changed, this, &GuidesOption::colorChanged);
    connect(m_offsetSnapping, &IntOption::changed, this, &GuidesOption::offsetSnappingChanged);
}
