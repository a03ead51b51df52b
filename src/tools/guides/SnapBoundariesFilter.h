#pragma once

#include "tools/guides/SnapFilter.h"

#include <QRect>

/// Pulls the pointer onto the document's edges, and everything left of or above the document onto
/// its left or top edge.
class SnapBoundariesFilter : public SnapFilter
{
    Q_OBJECT

public:
    using SnapFilter::SnapFilter;

    void setRectDocument(const QRect& rect) { m_document = rect; }
    PaintMouseEvent filteredEvent(const PaintMouseEvent& event) override;

private:
    QRect m_document;
};
