/*
 * Lays out a form of label and field pairs in two columns, and lets several forms line up their
 * label columns. Calls such as insertRow() and setWidget() fill rows of cells, which own the
 * items. On demand gatherSizes() measures the cells of the whole group, layOutVertically() builds
 * a chain of vertical slots, layOutHorizontally() sets x and width, updateHeights() refits the
 * slots whose height depends on the width, and arrange() places the items. These steps read what
 * the earlier ones left in the cells, so their order matters. invalidate() marks the results as
 * out of date, here and in the synchronised forms.
 */
#include "graphui/KDSynchronizedFormLayout.h"

#include "graphui/KDLayoutStruct.h"

#include <QApplication>
#include <QLabel>
#include <QPointer>
#include <QStyle>

#include <algorithm>
#include <optional>
#include <vector>

namespace {

constexpr int LARGEST = KDLayoutStruct::MAXIMUM;

// Margins can push a sum past the limit: a height of 524280 with 20 pixels of margins comes out as
// 524287, not 524300.
QSize cut(const QSize& size)
{
    return size.boundedTo(QSize(LARGEST, LARGEST));
}

/// An item with its sizes and its place in the form.
struct Cell
{
    // The cell owns the item. takeAt() has to release it before the cell goes, or the caller would
    // get a deleted item.
    std::unique_ptr<QLayoutItem> item;
    bool spansRow = false;

    // These values are filled by updateCell() and updateSpacing(), and hold until the next
    // gatherSizes() after an invalidation. -1 marks a size that was not read yet.
    bool hasHeightForWidth = false;
    QSize minimumSize{-1, -1};
    QSize sizeHint{-1, -1};
    QSize maximumSize{-1, -1};
    int sideSpacing = 0; ///< between label and field
    int spacingAbove = 0;

    // Set by layOutVertically() and read by the horizontal step. A field without a label counts as
    // side by side too, unless it spans the row, so that it keeps to the field column.
    bool isSideBySide = false;
    // Index into `places`, and into `placesForWidth`, which is a copy of it. Slot 0 is the stretch
    // at the top, so a laid out cell has 1 or more.
    int slot = 0;
    int x = 0;
    int width = 0;

    Qt::Orientations expands() const { return item->expandingDirections(); }
    bool expandsVertically() const { return expands() & Qt::Vertical; }
    // Nested layouts and spacers have no size policy to ask here and count as 0.
    int stretch() const
    {
        return item->widget() ? item->widget()->sizePolicy().verticalStretch() : 0;
    }
    /// Spacers keep their room.
    bool isHidden() const { return !item->spacerItem() && item->isEmpty(); }
};

// A row may lack either cell or both. Blank rows appear when setWidget() and its siblings fill up
// to a high row number, and when takeAt() removes the last item. They count in rowCount(), but the
// layout steps skip them.
struct Row
{
    std::unique_ptr<Cell> label;
    std::unique_ptr<Cell> field;

    bool isEmpty() const { return !label && !field; }
    bool isHidden() const { return (!label || label->isHidden()) && (!field || field->isHidden()); }
    bool isFieldAlone() const { return !label && field && field->spansRow; }
    std::unique_ptr<Cell>& cell(bool inLabelColumn) { return inLabelColumn ? label : field; }
};

// A missing neighbour is treated as a control of the default type, so callers can pass the cells
// of the row above without checking them.
QSizePolicy::ControlTypes controlsOf(const Cell* cell)
{
    return cell ? cell->item->controlTypes() : QSizePolicy::ControlTypes(QSizePolicy::DefaultType);
}

/// Shows a label to the layout for as long as its size is read.
class ShownLabel
{
public:
    // A widget item reports an empty size while its widget is hidden. Clearing the attribute
    // directly makes the label measurable without the events and repaints that show() and hide()
    // would cause. A label that is visible, or null, is left alone, and then the destructor has
    // nothing to restore.
    explicit ShownLabel(QWidget* label)
        : m_label(label && label->isHidden() ? label : nullptr)
    {
        if (m_label) m_label->setAttribute(Qt::WA_WState_Hidden, false);
    }
    ~ShownLabel()
    {
        if (m_label) m_label->setAttribute(Qt::WA_WState_Hidden, true);
    }
    bool isHidden() const { return m_label; }

private:
    QWidget* m_label;
};

} // namespace

class KDSynchronizedFormLayout::Private
{
public:
    using Form = KDSynchronizedFormLayout;

    // Sums over all slots for one inner width, without the margins. A negative hint means that
    // nothing is stored.
    struct Heights
    {
        int width = -1;
        int hint = -1;
        int minimum = -1;
    };

    explicit Private(Form* form)
        : q(form)
    {
    }

    void insertRow(int row);
    // Takes ownership of the item if it returns true. On false, for a bad row or an occupied cell,
    // the item still belongs to the caller.
    bool place(int row, ItemRole role, QLayoutItem* item);
    /// The row of an item and its cell.
    std::pair<int, Cell*> find(const QLayoutItem* item) const;
    /// Calls `visit` for the rows of this layout, then for those of the synchronised ones.
    template <class Visit>
    void forEachMergedRow(Visit visit);
    void forget();

    QStyle* style() const { return q->parentWidget() ? q->parentWidget()->style() : nullptr; }
    int smartSpacing(QStyle::PixelMetric metric) const;
    int styleSpacing(const Cell* first, const Cell* second, Qt::Orientation orientation) const;

    void updateCell(Cell* cell, bool isLabel, bool spans) const;
    void updateSpacing(const Row& row, const Row* previous, int horizontal, int vertical) const;
    void gatherSizes();
    int rowSpacing(const Cell* first, const Cell* second, const Cell* previous1,
                   const Cell* previous2, bool isNew) const;
    int labelColumn(int width, bool wrapsAll);
    void addSlot(std::initializer_list<Cell*> cells);
    void layOutVertically(int width);
    void layOutHorizontally(int width);
    void updateHeights(int width);
    const Heights* heightsFor(int width) const;
    void arrange(const QList<KDLayoutStruct>& places, const QRect& rect);
    void calcSizes();

    Form* q;
    // Guarded pointers, because a synchronised form may be destroyed first. Its entry then turns
    // null and is skipped.
    QList<QPointer<Form>> others;
    // While unset, the policies follow the application style. For the two alignments 0 plays that
    // part, and for the two spacings a negative number.
    std::optional<FieldGrowthPolicy> growthPolicy;
    std::optional<RowWrapPolicy> wrapPolicy;
    Qt::Alignment labelAlignment;
    Qt::Alignment formAlignment;
    int horizontalSpacing = -1;
    int verticalSpacing = -1;

    // The rows own the items, while `items` holds plain pointers to the same ones. Both must
    // change together, as in place() and takeAt(), or an index would lead to an item that no cell
    // has.
    std::vector<Row> rows;
    QList<QLayoutItem*> items; ///< in the order of insertion

    // Two stages of staleness: `areSizesDirty` is cleared by gatherSizes() once the cells are
    // measured, `isLayoutDirty` by layOutVertically() once the slots are built from them.
    bool isLayoutDirty = true;
    bool areSizesDirty = true;
    bool hasHeightForWidth = false;
    Qt::Orientations expanding;
    int minimumWidth = -1;
    int hintWidth = -1;
    int wrapWidth = LARGEST; ///< narrower forms wrap their rows
    QSize minimumSize{-1, -1};
    QSize preferredSize{-1, -1};

    int lastWidth = -1;
    // Width of the label column at `lastWidth`. With WrapAllRows it is the whole width.
    int labelWidth = 0;
    int formMaximumWidth = -1;
    QList<KDLayoutStruct> places;
    QList<KDLayoutStruct> placesForWidth;
    Heights heights;     ///< of the last width asked for
    Heights hintHeights; ///< of the preferred width
};

void KDSynchronizedFormLayout::Private::insertRow(int row)
{
    // Any index outside the present rows appends, so -1 and rowCount() both mean the end.
    const bool exists = row >= 0 && row < int(rows.size());
    rows.emplace(exists ? rows.begin() + row : rows.end());
}

bool KDSynchronizedFormLayout::Private::place(int row, ItemRole role, QLayoutItem* item)
{
    const int column = role == LabelRole ? 0 : 1;
    if (row < 0 || row >= int(rows.size())) {
        qWarning("KDSynchronizedFormLayout::Private::setItem: Invalid cell (%d, %d)", row, column);
        return false;
    }
    std::unique_ptr<Cell>& cell = rows[size_t(row)].cell(column == 0);
    if (cell) {
        qWarning("KDSynchronizedFormLayout::Private::setItem: Cell (%d, %d) already occupied", row,
                 column);
        return false;
    }
    cell = std::make_unique<Cell>();
    cell->item.reset(item);
    cell->spansRow = role == SpanningRole;
    items.append(item);
    return true;
}

// Gives row -1 and no cell for a null or unknown item. The public position functions pass the -1
// on to their callers.
std::pair<int, Cell*> KDSynchronizedFormLayout::Private::find(const QLayoutItem* item) const
{
    for (int i = 0; item && i < int(rows.size()); ++i) {
        for (Cell* cell : {rows[size_t(i)].label.get(), rows[size_t(i)].field.get()})
            if (cell && cell->item.get() == item) return {i, cell};
    }
    return {-1, nullptr};
}

// The rows are const, but their cells hang on pointers, so a visitor can still change them.
// gatherSizes() does so and writes to the cells of the other forms as well, using the policies and
// spacings of this one. A form that lists itself is not visited twice.
template <class Visit>
void KDSynchronizedFormLayout::Private::forEachMergedRow(Visit visit)
{
    for (const Row& row : rows)
        if (!row.isEmpty()) visit(row);
    for (const QPointer<Form>& other : std::as_const(others)) {
        if (!other || other == q) continue;
        for (const Row& row : other->d->rows)
            if (!row.isEmpty()) visit(row);
    }
}

/// Everything that was computed is out of date.
void KDSynchronizedFormLayout::Private::forget()
{
    // `lastWidth` must go back to -1 along with the flags, and the stored heights must be emptied,
    // since heightForWidth() looks at those before it looks at any flag.
    isLayoutDirty = areSizesDirty = true;
    minimumSize = preferredSize = QSize(-1, -1);
    formMaximumWidth = hintWidth = lastWidth = -1;
    heights = hintHeights = {};
}

int KDSynchronizedFormLayout::Private::smartSpacing(QStyle::PixelMetric metric) const
{
    // A nested form takes the spacing of the layout around it, a top-level one the metric of the
    // style. The result can be negative, without a parent or with a style that has no single
    // value, and updateSpacing() then asks for each pair of controls.
    QObject* parent = q->parent();
    if (!parent) return -1;
    if (!parent->isWidgetType()) return static_cast<QLayout*>(parent)->spacing();
    const auto* widget = static_cast<QWidget*>(parent);
    return widget->style()->pixelMetric(metric, nullptr, widget);
}

// Needs a parent widget, since style() is null without one. The callers check that first.
int KDSynchronizedFormLayout::Private::styleSpacing(const Cell* first, const Cell* second,
                                                    Qt::Orientation orientation) const
{
    return style()->combinedLayoutSpacing(controlsOf(first), controlsOf(second), orientation,
                                          nullptr, q->parentWidget());
}

/// A hidden label still widens the column, but takes no height.
void KDSynchronizedFormLayout::Private::updateCell(Cell* cell, bool isLabel, bool spans) const
{
    // Must outlive the four reads below, because the label counts as hidden again as soon as this
    // object ends.
    const ShownLabel label(isLabel ? cell->item->widget() : nullptr);
    cell->minimumSize = cell->item->minimumSize();
    cell->sizeHint = cell->item->sizeHint();
    cell->maximumSize = cell->item->maximumSize();
    cell->hasHeightForWidth = cell->item->hasHeightForWidth();
    if (label.isHidden()) {
        // Keeps the width and sets the height to 0: a hidden label of 80 by 16 becomes 80 by 0.
        for (QSize* size : {&cell->minimumSize, &cell->sizeHint, &cell->maximumSize})
            *size = size->boundedTo(QSize(QWIDGETSIZE_MAX, 0));
    }
    const FieldGrowthPolicy growth = q->fieldGrowthPolicy();
    // A field that may not grow gets its hint as maximum width, which arrange() then respects.
    // With ExpandingFieldsGrow this hits a field that does not expand horizontally. With a hint of
    // 120 it stays 120 wide, even in a column of 314. A field that spans the row alone is exempt.
    const bool stays = growth == FieldsStayAtSizeHint ||
                       (growth == ExpandingFieldsGrow && !(cell->expands() & Qt::Horizontal));
    if (!spans && stays) cell->maximumSize.setWidth(cell->sizeHint.width());
}

/// Styles without a spacing of their own say how far apart two kinds of controls are.
void KDSynchronizedFormLayout::Private::updateSpacing(const Row& row, const Row* previous,
                                                      int horizontal, int vertical) const
{
    Cell* label = row.label.get();
    Cell* field = row.field.get();
    const bool wrapsAll = q->rowWrapPolicy() == WrapAllRows;
    if (label) label->spacingAbove = vertical;
    if (field) field->spacingAbove = vertical;
    if (field) field->sideSpacing = row.isFieldAlone() ? 0 : horizontal;
    if (!style()) return;

    const Cell* above = previous ? previous->label.get() : nullptr;
    const Cell* aboveField = previous ? previous->field.get() : nullptr;
    if (vertical < 0 && wrapsAll) {
        // With every row wrapped the items form one column: a label follows the field of the row
        // above, or its label if there is no field, and a field follows its own label.
        const Cell* last = aboveField ? aboveField : above;
        if (label && last) label->spacingAbove = styleSpacing(last, label, Qt::Vertical);
        const Cell* first = label ? label : last;
        if (field && first) field->spacingAbove = styleSpacing(first, field, Qt::Vertical);
    } else if (vertical < 0) {
        // If the row above has no label, its field reaches over the label column for this purpose,
        // so the label below is measured against it.
        if (!above) above = aboveField;
        if (label && field) {
            label->spacingAbove = styleSpacing(above, label, Qt::Vertical);
            field->spacingAbove = styleSpacing(aboveField, field, Qt::Vertical);
        } else {
            Cell* alone = label ? label : field;
            // A lone item borders on both cells above it and needs the larger gap: with 6 to the
            // label and 10 to the field it gets 10.
            alone->spacingAbove = std::max(styleSpacing(above, alone, Qt::Vertical),
                                           styleSpacing(aboveField, alone, Qt::Vertical));
        }
    }
    if (horizontal < 0 && field && !row.isFieldAlone())
        field->sideSpacing = style()->combinedLayoutSpacing(
            QSizePolicy::Label, QSizePolicy::LineEdit, Qt::Horizontal, nullptr, q->parentWidget());
}

void KDSynchronizedFormLayout::Private::gatherSizes()
{
    if (!areSizesDirty) return;
    areSizesDirty = false;
    const RowWrapPolicy wrap = q->rowWrapPolicy();
    const int vertical = q->verticalSpacing();
    // Nothing stands side by side when all rows wrap. The 0 also keeps updateSpacing() from asking
    // the style for a horizontal gap.
    const int horizontal = wrap == WrapAllRows ? 0 : q->horizontalSpacing();
    hasHeightForWidth = false;
    expanding = {};

    // Fields with a label are kept apart from lone ones, as only the former add to the label
    // column. With a label of 80, a paired field of 150 and a lone one of 200, side by side takes
    // max(80 + 150, 200) = 230, while stacked takes 200.
    struct Widths
    {
        int label = 0;
        int pairedField = 0;
        int loneField = 0;
        int widest() const { return std::max({label, pairedField, loneField}); }
        int sideBySide() const { return std::max(label + pairedField, loneField); }
    } minimum, hint;
    const Row* previous = nullptr;
    forEachMergedRow([&](const Row& row) {
        if (row.label) updateCell(row.label.get(), true, false);
        if (row.field) updateCell(row.field.get(), false, row.isFieldAlone());
        updateSpacing(row, previous, horizontal, vertical);
        for (const Cell* cell : {row.label.get(), row.field.get()}) {
            if (!cell) continue;
            hasHeightForWidth |= cell->hasHeightForWidth;
            expanding |= cell->expands();
        }
        const auto widen = [](int* width, int other) { *width = std::max(*width, other); };
        if (row.label) {
            widen(&minimum.label, row.label->minimumSize.width());
            widen(&hint.label, row.label->sizeHint.width());
        }
        if (const Cell* field = row.field.get()) {
            const int side = row.label ? field->sideSpacing : 0;
            widen(row.label ? &minimum.pairedField : &minimum.loneField,
                  field->minimumSize.width() + side);
            widen(row.label ? &hint.pairedField : &hint.loneField, field->sizeHint.width() + side);
        }
        previous = &row;
    });

    hintWidth = wrap == WrapAllRows ? hint.widest() : hint.sideBySide();
    // Rows that may wrap can shrink until the widest single item is left, so just DontWrapRows
    // needs label and field together as its minimum.
    minimumWidth = wrap == DontWrapRows ? minimum.sideBySide() : minimum.widest();
    // From this width on, no labelled row has to wrap: with labels of up to 80 and labelled fields
    // of at least 106, gap included, that is 186. The extremes 0 and QWIDGETSIZE_MAX stand for
    // forms that wrap at any width or at none.
    wrapWidth = wrap == WrapAllRows    ? 0
                : wrap == DontWrapRows ? QWIDGETSIZE_MAX
                                       : hint.label + minimum.pairedField;
}

/// The gap above one or two items that follow others. `isNew` asks the style again, since items
/// that were wrapped have got other neighbours than gatherSizes() saw.
int KDSynchronizedFormLayout::Private::rowSpacing(const Cell* first, const Cell* second,
                                                  const Cell* previous1, const Cell* previous2,
                                                  bool isNew) const
{
    int spacing = q->verticalSpacing();
    if (spacing >= 0) {
        for (const Cell* previous : {previous1, previous2}) {
            if (!previous || !previous->item->widget()) continue;
            // A style may let a widget reach beyond the rectangle of its layout item. If the item
            // above begins at 100 and its widget at 96, the shift is 4, and a fixed spacing of 2
            // is raised to 4. The positions are those of the last arrangement.
            const int shift =
                previous->item->geometry().top() - previous->item->widget()->geometry().top();
            spacing = std::max(spacing, shift);
        }
        return spacing;
    }
    if (!isNew) {
        for (const Cell* cell : {first, second})
            if (cell) spacing = std::max(spacing, cell->spacingAbove);
        return spacing;
    }
    if (!style() || !previous1) return spacing;
    spacing = std::max(0, styleSpacing(first, previous1, Qt::Vertical));
    if (second) return std::max(spacing, styleSpacing(second, previous1, Qt::Vertical));
    if (previous2) return std::max(spacing, styleSpacing(first, previous2, Qt::Vertical));
    return spacing;
}

/// The widest label that leaves its field enough room.
int KDSynchronizedFormLayout::Private::labelColumn(int width, bool wrapsAll)
{
    if (wrapsAll) return width;
    int column = 0;
    forEachMergedRow([&](const Row& row) {
        if (!row.label) return;
        const int label = row.label->sizeHint.width();
        const int field = row.field ? row.field->minimumSize.width() : 0;
        // A label that is too wide is left out instead of widening the column for all. At a width
        // of 200, with fields of at least 100, labels of 60 and 90 fit, while one of 120 would
        // need 220. The column becomes 90, and with WrapLongRows the third row wraps.
        if (label + field <= width) column = std::max(column, label);
    });
    return column;
}

/// One slot for an item, or for two beside each other.
void KDSynchronizedFormLayout::Private::addSlot(std::initializer_list<Cell*> cells)
{
    KDLayoutStruct slot;
    slot.init();
    slot.maximumSize = QWIDGETSIZE_MAX;
    slot.empty = false;
    for (Cell* cell : cells) {
        if (!cell) continue;
        // Items that share a slot must both fit: the larger minimum and hint win, but the smaller
        // maximum. A label with a minimum of 20 beside a field with 30, a hint of 60 and a maximum
        // of 100 gives 30, 60 and 100.
        slot.stretch = std::max(slot.stretch, cell->stretch());
        slot.minimumSize = std::max(slot.minimumSize, cell->minimumSize.height());
        slot.sizeHint = std::max(slot.sizeHint, cell->sizeHint.height());
        slot.maximumSize = std::min(slot.maximumSize, cell->maximumSize.height());
        slot.expansive |= cell->expandsVertically();
        // The slot is appended after the loop, so the present size is the index it will get.
        cell->slot = int(places.size());
    }
    places.append(slot);
}

void KDSynchronizedFormLayout::Private::layOutVertically(int width)
{
    // With a `wrapWidth` of 186, the widths 200 and 300 share one set of slots, which saves work
    // while a window is resized. The test runs before gatherSizes() and may see an old
    // `wrapWidth`, so it counts only if neither flag is set.
    const bool isAsBefore = width == lastWidth || (width >= wrapWidth && lastWidth >= wrapWidth);
    if (isAsBefore && !isLayoutDirty && !areSizesDirty) return;
    lastWidth = width;
    gatherSizes();
    const RowWrapPolicy wrap = q->rowWrapPolicy();
    labelWidth = labelColumn(width, wrap == WrapAllRows);

    places = {KDLayoutStruct()}; // room for a stretch at the top
    const Cell* previous1 = nullptr;
    const Cell* previous2 = nullptr;
    bool hasOverflowed = false;
    bool hasStretch = false;
    for (const Row& row : rows) {
        Cell* label = row.label.get();
        Cell* field = row.field.get();
        if (row.isEmpty() || row.isHidden()) continue;
        const int fieldMinimum = field ? field->minimumSize.width() : 0;
        // A row wraps if its label was too wide for the column, or if its field cannot get its
        // minimum beside the column.
        const bool overflows =
            wrap == WrapLongRows &&
            ((label && labelWidth < label->sizeHint.width()) || width < labelWidth + fieldMinimum);
        if (wrap == WrapAllRows || overflows) {
            // A wrapped row, and the one after it, border on other items than updateSpacing()
            // assumed. With WrapAllRows it already assumed stacked items, so the stored gaps hold.
            const bool isNew = wrap != WrapAllRows && (overflows || hasOverflowed);
            for (Cell* cell : {label, field}) {
                if (!cell) continue;
                // The gap belongs to the slot above, so it can be set only once the next item is
                // known. The first item has just the top stretch above it and gets none.
                if (places.size() > 1)
                    places.last().spacing = rowSpacing(cell, nullptr, previous1, previous2, isNew);
                cell->isSideBySide = false;
                addSlot({cell});
                hasStretch |= places.last().stretch > 0;
                previous1 = cell;
                previous2 = nullptr;
            }
            hasOverflowed = overflows;
            continue;
        }
        if (places.size() > 1)
            places.last().spacing = rowSpacing(label, field, previous1, previous2, hasOverflowed);
        if (label) label->isSideBySide = field;
        if (field) field->isSideBySide = label || !field->spansRow;
        addSlot({label, field});
        hasStretch |= places.last().stretch > 0;
        previous1 = label ? label : field;
        previous2 = label ? field : nullptr;
        hasOverflowed = false;
    }

    // Spare height goes to the ends of the form if no row takes it by a stretch factor. Bottom
    // alignment opens the slot at the top, top alignment adds one at the end, and centring has
    // both, which share the rest.
    if (!hasStretch) {
        const Qt::Alignment alignment = q->formAlignment();
        if (alignment & (Qt::AlignBottom | Qt::AlignVCenter)) {
            places.first().init(1, 0);
            places.first().expansive = true;
        }
        if (!(alignment & Qt::AlignBottom)) {
            KDLayoutStruct bottom;
            bottom.init(1, 0);
            bottom.expansive = true;
            places.append(bottom);
        }
    }
    isLayoutDirty = false;
}

void KDSynchronizedFormLayout::Private::layOutHorizontally(int width)
{
    const bool wrapsAll = q->rowWrapPolicy() == WrapAllRows;
    for (const Row& row : rows) {
        if (Cell* label = row.label.get()) {
            label->x = 0;
            label->width = label->isSideBySide ? labelWidth : label->sizeHint.width();
        }
        if (Cell* field = row.field.get()) {
            // With a width of 400, a label column of 80 and a gap of 6, a field gets 314 pixels
            // from x = 86. A wrapped field keeps that place if its hint is at most 314. With a
            // hint of 350 it takes all 400 from x = 0.
            const int beside = width - labelWidth - field->sideSpacing;
            // Wrapped fields still line up with the others, if they fit.
            const bool isFull = !field->isSideBySide && (wrapsAll || row.isFieldAlone() ||
                                                         field->sizeHint.width() > beside);
            field->width = isFull ? width : beside;
            field->x = width - field->width;
        }
    }
    int widest = 0;
    // The widest field of the whole group counts, so that forms of equal width are shifted alike
    // when they are centred or aligned to the right.
    forEachMergedRow([&](const Row& row) {
        if (row.field) widest = std::max(widest, row.field->maximumSize.width());
    });
    formMaximumWidth = labelWidth + widest;
}

/// The heights of the rows for a width, once both layouts are made for it.
void KDSynchronizedFormLayout::Private::updateHeights(int width)
{
    // Works on a copy, because `places` may be reused for another width without being rebuilt.
    placesForWidth = places;
    for (const Row& row : rows) {
        if (row.isEmpty() || row.isHidden()) continue;
        for (const Cell* cell : {row.label.get(), row.field.get()}) {
            if (!cell) continue;
            int hint = cell->sizeHint.height();
            int minimum = cell->minimumSize.height();
            // Needs the cell width from layOutHorizontally(). The height for that width is a
            // minimum as well, since less would cut off wrapped text.
            if (cell->hasHeightForWidth) hint = minimum = cell->item->heightForWidth(cell->width);
            KDLayoutStruct& slot = placesForWidth[cell->slot];
            const bool isSecond = cell == row.field.get() && cell->isSideBySide;
            // The first cell of a slot replaces the old height, and a field beside a label can
            // just raise it. This lets a slot shrink: with a label of 20 and a field whose hint
            // was 60 but which needs 40 at this width, the slot goes from 60 to 20 and then to 40.
            slot.sizeHint = isSecond ? std::max(slot.sizeHint, hint) : hint;
            slot.minimumSize = isSecond ? std::max(slot.minimumSize, minimum) : minimum;
        }
    }
    Heights sums{width, 0, 0};
    for (const KDLayoutStruct& slot : std::as_const(placesForWidth)) {
        // Capped at each step, so the running sum stays within range: 500000 and 100000 give
        // 524287.
        sums.hint = std::min(LARGEST, sums.hint + slot.sizeHint + slot.spacing);
        sums.minimum = std::min(LARGEST, sums.minimum + slot.minimumSize + slot.spacing);
    }
    (hintWidth > 0 && hintWidth == width ? hintHeights : heights) = sums;
}

const KDSynchronizedFormLayout::Private::Heights*
KDSynchronizedFormLayout::Private::heightsFor(int width) const
{
    // The preferred width has its own entry, so asking for other widths does not push it out. The
    // test of the hint keeps an empty entry from matching a width of -1.
    for (const Heights* known : {&hintHeights, &heights})
        if (known->width == width && known->hint >= 0) return known;
    return nullptr;
}

void KDSynchronizedFormLayout::Private::arrange(const QList<KDLayoutStruct>& chain,
                                                const QRect& rect)
{
    const QWidget* parent = q->parentWidget();
    const Qt::LayoutDirection direction =
        parent ? parent->layoutDirection() : QApplication::layoutDirection();
    // The geometry is mirrored below: an absolute side is the other one by then.
    const auto resolved = [&](Qt::Alignment alignment) {
        const bool isAbsolute = alignment & Qt::AlignAbsolute;
        alignment &= ~Qt::AlignAbsolute;
        if (!isAbsolute || direction == Qt::LeftToRight) return alignment;
        if (alignment & (Qt::AlignLeft | Qt::AlignRight))
            alignment ^= Qt::AlignLeft | Qt::AlignRight;
        return alignment;
    };
    const Qt::Alignment form = resolved(q->formAlignment());
    const bool isLabelRight = resolved(q->labelAlignment()) & Qt::AlignRight;
    int left = rect.left();
    // The form is never wider than its column plus its widest field. In 500 pixels a form of 400
    // leaves 100, which shifts it by 100 when aligned right and by 50 when centred.
    const int room = std::max(0, rect.width() - formMaximumWidth);
    if (form & Qt::AlignRight)
        left += room;
    else if (form & Qt::AlignHCenter)
        left += room / 2;
    const auto put = [&](const Cell& cell, int x, const QSize& size) {
        const QRect place(QPoint(left + x, chain[cell.slot].pos), size);
        cell.item->setGeometry(QStyle::visualRect(direction, rect, place));
    };

    for (const Row& row : rows) {
        if (row.isEmpty() || row.isHidden()) continue;
        if (const Cell* label = row.label.get()) {
            int height = chain[label->slot].size;
            // Beside a tall field a label stays near its first line.
            if (!label->expandsVertically())
                height = std::min(
                    {height, label->sizeHint.height() * 7 / 4, label->maximumSize.height()});
            const int width = std::min(label->width, label->sizeHint.width());
            // In a column of 80, a right-aligned label that needs 60 begins at 20.
            put(*label, label->x + (isLabelRight ? label->width - width : 0), {width, height});
        }
        if (const Cell* field = row.field.get()) {
            QSize size(field->width, chain[field->slot].size);
            if (field->maximumSize.isValid()) size = size.boundedTo(field->maximumSize);
            put(*field, field->x, size);
        }
    }
}

void KDSynchronizedFormLayout::Private::calcSizes()
{
    gatherSizes();
    // At the largest width labelled rows do not wrap unless the policy wraps all of them, so these
    // heights belong to the wide form. What narrower forms need is answered by heightForWidth().
    layOutVertically(LARGEST);
    QSize minimum(minimumWidth, 0);
    QSize preferred(hintWidth, 0);
    for (const KDLayoutStruct& slot : std::as_const(places)) {
        minimum.rheight() += slot.minimumSize + slot.spacing;
        preferred.rheight() += slot.sizeHint + slot.spacing;
    }
    const QMargins margins = q->contentsMargins();
    minimumSize = cut(minimum.grownBy(margins));
    preferredSize = cut(preferred.grownBy(margins));
}

KDSynchronizedFormLayout::KDSynchronizedFormLayout(QWidget* parent)
    : QLayout(parent)
    , d(std::make_unique<Private>(this))
{
}

KDSynchronizedFormLayout::~KDSynchronizedFormLayout()
{
    // Layouts among the items look themselves up here while they are destroyed.
    d->items.clear();
    // The rows move into a local, which dies at the end of this body while `d` still exists. Items
    // that ask for their place meanwhile find an empty form.
    const std::vector<Row> rows = std::move(d->rows);
    d->rows.clear();
}

KDSynchronizedFormLayout::FieldGrowthPolicy KDSynchronizedFormLayout::fieldGrowthPolicy() const
{
    if (d->growthPolicy) return *d->growthPolicy;
    return FieldGrowthPolicy(
        QApplication::style()->styleHint(QStyle::SH_FormLayoutFieldGrowthPolicy));
}

void KDSynchronizedFormLayout::setFieldGrowthPolicy(FieldGrowthPolicy policy)
{
    // An unset policy differs from every value, so the first explicit choice invalidates even if
    // it equals that of the style.
    if (std::exchange(d->growthPolicy, policy) != policy) invalidate();
}

void KDSynchronizedFormLayout::resetFieldGrowthPolicy()
{
    d->growthPolicy.reset();
}

KDSynchronizedFormLayout::RowWrapPolicy KDSynchronizedFormLayout::rowWrapPolicy() const
{
    if (d->wrapPolicy) return *d->wrapPolicy;
    return RowWrapPolicy(QApplication::style()->styleHint(QStyle::SH_FormLayoutWrapPolicy));
}

void KDSynchronizedFormLayout::setRowWrapPolicy(RowWrapPolicy policy)
{
    if (std::exchange(d->wrapPolicy, policy) != policy) invalidate();
}

void KDSynchronizedFormLayout::resetRowWrapPolicy()
{
    d->wrapPolicy.reset();
}

Qt::Alignment KDSynchronizedFormLayout::labelAlignment() const
{
    if (d->labelAlignment) return d->labelAlignment;
    return Qt::Alignment(QApplication::style()->styleHint(QStyle::SH_FormLayoutLabelAlignment));
}

void KDSynchronizedFormLayout::setLabelAlignment(Qt::Alignment alignment)
{
    if (std::exchange(d->labelAlignment, alignment) != alignment) invalidate();
}

void KDSynchronizedFormLayout::resetLabelAlignment()
{
    d->labelAlignment = {};
}

Qt::Alignment KDSynchronizedFormLayout::formAlignment() const
{
    if (d->formAlignment) return d->formAlignment;
    return Qt::Alignment(QApplication::style()->styleHint(QStyle::SH_FormLayoutFormAlignment));
}

void KDSynchronizedFormLayout::setFormAlignment(Qt::Alignment alignment)
{
    if (std::exchange(d->formAlignment, alignment) != alignment) invalidate();
}

void KDSynchronizedFormLayout::resetFormAlignment()
{
    d->formAlignment = {};
}

int KDSynchronizedFormLayout::horizontalSpacing() const
{
    return d->horizontalSpacing >= 0 ? d->horizontalSpacing
                                     : d->smartSpacing(QStyle::PM_LayoutHorizontalSpacing);
}

void KDSynchronizedFormLayout::setHorizontalSpacing(int spacing)
{
    if (std::exchange(d->horizontalSpacing, spacing) != spacing) invalidate();
}

int KDSynchronizedFormLayout::verticalSpacing() const
{
    return d->verticalSpacing >= 0 ? d->verticalSpacing
                                   : d->smartSpacing(QStyle::PM_LayoutVerticalSpacing);
}

void KDSynchronizedFormLayout::setVerticalSpacing(int spacing)
{
    if (std::exchange(d->verticalSpacing, spacing) != spacing) invalidate();
}

int KDSynchronizedFormLayout::spacing() const
{
    // One number cannot describe two different spacings, so -1 reports that they differ.
    return horizontalSpacing() == verticalSpacing() ? horizontalSpacing() : -1;
}

void KDSynchronizedFormLayout::setSpacing(int spacing)
{
    d->horizontalSpacing = d->verticalSpacing = spacing;
    invalidate();
}

QLayoutItem* KDSynchronizedFormLayout::toItem(QWidget* widget)
{
    // Null is passed through, and insertField() then leaves the cell empty.
    if (!widget) return nullptr;
    addChildWidget(widget);
    return new QWidgetItemV2(widget);
}

QLayoutItem* KDSynchronizedFormLayout::toItem(QLayout* layout)
{
    if (layout) addChildLayout(layout);
    return layout;
}

void KDSynchronizedFormLayout::insertField(int row, QWidget* label, QLayoutItem* field,
                                           ItemRole role)
{
    const bool exists = row >= 0 && row < rowCount();
    // Settled before the row is added, since rowCount() changes with it. The new row is empty, so
    // neither place() below can meet an occupied cell.
    const int index = exists ? row : rowCount();
    d->insertRow(index);
    if (label) d->place(index, LabelRole, toItem(label));
    if (field) d->place(index, role, field);
    invalidate();
}

void KDSynchronizedFormLayout::insertRow(int row, QWidget* label, QWidget* field)
{
    insertField(row, label, toItem(field), FieldRole);
}

void KDSynchronizedFormLayout::insertRow(int row, QWidget* label, QLayout* field)
{
    insertField(row, label, toItem(field), FieldRole);
}

void KDSynchronizedFormLayout::insertRow(int row, const QString& labelText, QWidget* field)
{
    QLabel* label = labelText.isEmpty() ? nullptr : new QLabel(labelText);
    if (label) label->setBuddy(field);
    insertField(row, label, toItem(field), FieldRole);
}

void KDSynchronizedFormLayout::insertRow(int row, const QString& labelText, QLayout* field)
{
    insertField(row, labelText.isEmpty() ? nullptr : new QLabel(labelText), toItem(field),
                FieldRole);
}

static void warnOfNull(const QObject* form)
{
    qWarning("KDSynchronizedFormLayout: Cannot add null field to %s",
             form->objectName().toLocal8Bit().constData());
}

void KDSynchronizedFormLayout::insertRow(int row, QWidget* widget)
{
    if (!widget) return warnOfNull(this);
    insertField(row, nullptr, toItem(widget), SpanningRole);
}

void KDSynchronizedFormLayout::insertRow(int row, QLayout* layout)
{
    if (!layout) return warnOfNull(this);
    insertField(row, nullptr, toItem(layout), SpanningRole);
}

void KDSynchronizedFormLayout::setItem(int row, ItemRole role, QLayoutItem* item)
{
    while (row >= rowCount()) d->insertRow(-1);
    if (item) d->place(row, role, item);
}

void KDSynchronizedFormLayout::setWidget(int row, ItemRole role, QWidget* widget)
{
    while (row >= rowCount()) d->insertRow(-1);
    if (!widget) return;
    // If place() refuses, the wrapper is deleted here, but the widget lives on as a child of its
    // parent.
    std::unique_ptr<QLayoutItem> item(toItem(widget));
    if (d->place(row, role, item.get())) item.release();
}

void KDSynchronizedFormLayout::setLayout(int row, ItemRole role, QLayout* layout)
{
    while (row >= rowCount()) d->insertRow(-1);
    // The layout is adopted after place() has accepted it, so a refused one keeps its parent.
    if (layout && d->place(row, role, layout)) addChildLayout(layout);
}

int KDSynchronizedFormLayout::rowCount() const
{
    return int(d->rows.size());
}

QLayoutItem* KDSynchronizedFormLayout::itemAt(int row, ItemRole role) const
{
    if (row < 0 || row >= rowCount()) return nullptr;
    const Cell* cell = d->rows[size_t(row)].cell(role == LabelRole).get();
    // A spanning item is found under FieldRole too, while SpanningRole does not return an ordinary
    // field.
    return cell && (role != SpanningRole || cell->spansRow) ? cell->item.get() : nullptr;
}

void KDSynchronizedFormLayout::getItemPosition(int index, int* row, ItemRole* role) const
{
    // An index out of range yields a null item and thus row -1. `role` is then left untouched.
    const auto [found, cell] = d->find(d->items.value(index));
    if (row) *row = found;
    if (!cell || !role) return;
    const bool isLabel = d->rows[size_t(found)].label.get() == cell;
    *role = isLabel ? LabelRole : cell->spansRow ? SpanningRole : FieldRole;
}

void KDSynchronizedFormLayout::getWidgetPosition(QWidget* widget, int* row, ItemRole* role) const
{
    getItemPosition(indexOf(widget), row, role);
}

void KDSynchronizedFormLayout::getLayoutPosition(QLayout* layout, int* row, ItemRole* role) const
{
    getItemPosition(int(d->items.indexOf(layout)), row, role);
}

QWidget* KDSynchronizedFormLayout::labelForField(QWidget* field) const
{
    int row = -1;
    // Starts as LabelRole, which getItemPosition() leaves in place for an unknown field. The check
    // below then gives null, as it does for labels and spanning items.
    ItemRole role = LabelRole;
    getWidgetPosition(field, &row, &role);
    QLayoutItem* label = role == FieldRole ? itemAt(row, LabelRole) : nullptr;
    return label ? label->widget() : nullptr;
}

QWidget* KDSynchronizedFormLayout::labelForField(QLayout* field) const
{
    int row = -1;
    ItemRole role = LabelRole;
    getLayoutPosition(field, &row, &role);
    QLayoutItem* label = role == FieldRole ? itemAt(row, LabelRole) : nullptr;
    return label ? label->widget() : nullptr;
}

void KDSynchronizedFormLayout::setSynchronizedLayouts(
    const QList<KDSynchronizedFormLayout*>& layouts)
{
    if (layouts == synchronizedLayouts()) return;
    // The link goes one way: this form now takes in the rows of the others, but they take in its
    // rows only if they list it themselves.
    d->others = {layouts.begin(), layouts.end()};
    invalidate();
}

void KDSynchronizedFormLayout::setSynchronizedLayout(KDSynchronizedFormLayout* layout)
{
    setSynchronizedLayouts({layout});
}

QList<KDSynchronizedFormLayout*> KDSynchronizedFormLayout::synchronizedLayouts() const
{
    return {d->others.begin(), d->others.end()};
}

void KDSynchronizedFormLayout::addItem(QLayoutItem* item)
{
    insertField(-1, nullptr, item, FieldRole);
}

int KDSynchronizedFormLayout::count() const
{
    return int(d->items.size());
}

QLayoutItem* KDSynchronizedFormLayout::itemAt(int index) const
{
    return d->items.value(index);
}

QLayoutItem* KDSynchronizedFormLayout::takeAt(int index)
{
    QLayoutItem* item = d->items.value(index);
    const auto [row, cell] = d->find(item);
    if (!cell) {
        qWarning("KDSynchronizedFormLayout::takeAt: Invalid index %d", index);
        return nullptr;
    }
    d->items.removeAt(index);
    // Must come before the cell is reset, as the cell would delete the item. The row itself stays,
    // perhaps empty, so the numbers of later rows do not change.
    cell->item.release();
    Row& owner = d->rows[size_t(row)];
    owner.cell(owner.label.get() == cell).reset();
    if (QLayout* layout = item->layout(); layout && layout->parent() == this)
        layout->setParent(nullptr);
    invalidate();
    return item;
}

QSize KDSynchronizedFormLayout::sizeHint() const
{
    if (!d->preferredSize.isValid()) d->calcSizes();
    return d->preferredSize;
}

QSize KDSynchronizedFormLayout::minimumSize() const
{
    if (!d->minimumSize.isValid()) d->calcSizes();
    return d->minimumSize;
}

void KDSynchronizedFormLayout::setGeometry(const QRect& rect)
{
    if (!d->isLayoutDirty && rect == geometry()) return;
    const QRect inner = rect.marginsRemoved(contentsMargins());
    // Also measures the cells if they are out of date, so it precedes the layout steps.
    const bool hasHeights = hasHeightForWidth();
    d->layOutVertically(inner.width());
    d->layOutHorizontally(inner.width());
    if (hasHeights) d->updateHeights(inner.width());
    QList<KDLayoutStruct>& places = hasHeights ? d->placesForWidth : d->places;
    // The -1 makes each slot use its own spacing, as set by layOutVertically().
    kdGeomCalc(places, 0, int(places.size()), inner.top(), inner.height(), -1);
    d->arrange(places, inner);
    QLayout::setGeometry(rect);
}

bool KDSynchronizedFormLayout::hasHeightForWidth() const
{
    d->gatherSizes();
    // Wrapping long rows makes a narrow form taller, even if no item has a height that depends on
    // its width.
    return d->hasHeightForWidth || rowWrapPolicy() == WrapLongRows;
}

int KDSynchronizedFormLayout::heightForWidth(int width) const
{
    if (!hasHeightForWidth()) return -1;
    const QMargins margins = contentsMargins();
    const int inner = width - margins.left() - margins.right();
    if (!d->heightsFor(inner)) {
        d->layOutVertically(inner);
        d->layOutHorizontally(inner);
        d->updateHeights(inner);
    }
    return d->heightsFor(inner)->hint + margins.top() + margins.bottom();
}

Qt::Orientations KDSynchronizedFormLayout::expandingDirections() const
{
    d->gatherSizes();
    return d->expanding;
}

/// Reaches every layout of the group; one that is out of date already ends the walk.
void KDSynchronizedFormLayout::invalidate()
{
    if (d->isLayoutDirty && d->areSizesDirty) return;
    // The flags are set before the walk. Two forms that list each other would otherwise call one
    // another without end.
    d->forget();
    QLayout::invalidate();
    for (const QPointer<KDSynchronizedFormLayout>& other : std::as_const(d->others))
        if (other) other->invalidate();
}
