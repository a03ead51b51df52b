#pragma once

#include <QImage>

class TEDocument;

/// Finds the text that one sees at a place of the picture, whatever layer is selected. The letters
/// right there count first, since the box of a headline reaches over the lines beside it, and then
/// the boxes.
class TextFinder
{
public:
    explicit TextFinder(TEDocument* document)
        : m_document(document)
    {
    }

    /// The place of its layer, or -1. Letters may be as far away as `reach`. The layer at `first`
    /// goes before those above it.
    int find(const QPoint& pos, int reach, int first) const;

private:
    QList<int> textsAt(const QPoint& pos) const;
    bool tellsApart(int layer, const QRect& area, const QImage& one, const QImage& other) const;

    TEDocument* m_document;
};
