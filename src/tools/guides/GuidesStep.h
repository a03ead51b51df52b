#pragma once

#include "documents/UndoStep.h"
#include "tools/guides/Guides.h"

#include <QTransform>

/// Keeps the guides where they are in the picture when the canvas changes around it.
class GuidesStep : public UndoStep
{
public:
    /// `way` leads from places in the old canvas to those in the new one.
    GuidesStep(Guides* guides, const QTransform& way)
        : m_guides(guides)
        , m_way(way)
    {
    }

protected:
    void perform() override
    {
        m_before = m_guides->places();
        m_guides->setPlaces(Guides::moved(m_before, m_way));
        m_after = m_guides->places();
    }
    void revert() override
    {
        // Guides that were moved since then stay at what they mark now.
        const Guides::Places now = m_guides->places();
        m_guides->setPlaces(now == m_after ? m_before : Guides::moved(now, m_way.inverted()));
    }

private:
    Guides* m_guides;
    QTransform m_way;
    Guides::Places m_before;
    Guides::Places m_after;
};
