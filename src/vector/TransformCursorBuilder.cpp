/*
 * Looks every cursor picture up once, when the object is built, and from then on only swaps the
 * cursor to show. Changes go through m_currentCursor: setCursorById() fetches a stored picture and
 * passes it to setPixmap(), and reset() goes back to the cursor made at the start. Both ways end
 * in update(), after which makeCursor() hands out the present cursor whatever the scale.
 */
#include "vector/TransformCursorBuilder.h"

#include "style/HVStyleValues.h"

#include <iterator>

namespace {

/// The pictures' style keys by cursor id.
constexpr const char* PICTURES[] = {
    "cursor_transform_default",      "transform_top_left",           "transform_top_right",
    "transform_bottom_right",        "transform_bottom_left",        "transform_top_bottom",
    "transform_left_right",          "transform_rotate_top_left",    "transform_rotate_top_right",
    "transform_rotate_bottom_right", "transform_rotate_bottom_left", "transform_rotate_top",
    "transform_rotate_right",        "transform_rotate_bottom",      "transform_rotate_left",
    "cursor_transform_move",         "cursor_transform_center",      "cursor_selection",
    "cursor_selection_add",          "cursor_selection_remove",      "cursor_selection_intersect",
};
// Pictures are found by position, so a new id needs its key at the same place in the table.
static_assert(std::size(PICTURES) == TransformCursorBuilder::SelectionIntersect + 1);

} // namespace

TransformCursorBuilder::TransformCursorBuilder(QObject* parent)
    : CursorBuilder(parent)
{
    for (int id = 0; id < int(std::size(PICTURES)); ++id)
        m_pixmaps.insert(CursorId(id), HVStyleValues::pixmap(PICTURES[id]));
    // A hot spot of -1, -1 makes Qt use the middle of the picture.
    m_defaultCursor = QCursor(m_pixmaps.value(Default), -1, -1);
    m_currentCursor = m_defaultCursor;
}

QCursor TransformCursorBuilder::makeCursor(double)
{
    return m_currentCursor;
}

void TransformCursorBuilder::setPixmap(const QPixmap& pixmap)
{
    if (!pixmap.isNull()) m_currentCursor = QCursor(pixmap, -1, -1);
    update();
}

void TransformCursorBuilder::setCursorById(CursorId id)
{
    // An id without an entry yields a null picture, so the present cursor stays.
    setPixmap(m_pixmaps.value(id));
}

void TransformCursorBuilder::reset()
{
    m_currentCursor = m_defaultCursor;
    update();
}
