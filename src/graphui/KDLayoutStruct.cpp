#include "graphui/KDLayoutStruct.h"

#include <QVarLengthArray>

#include <algorithm>
#include <span>

namespace {

using Slots = std::span<KDLayoutStruct>;

/// Hands out fractions of a pixel as whole pixels: what rounding takes from one share, the next one
/// gets.
class Shares
{
public:
    /// Adds a share in 256ths of a pixel and takes out the whole pixels.
    int take(qint64 share)
    {
        m_rest += share;
        const qint64 whole = (m_rest >> 8) + ((m_rest & 0xFF) >= 0x80 ? 1 : 0);
        m_rest -= whole * 256;
        return int(whole);
    }

private:
    qint64 m_rest = 0;
};

/// What the slots ask for together.
struct Sums
{
    int hint = 0;
    int minimum = 0;
    int stretch = 0;
    int spacing = 0;
    int spacers = 0;
    bool wantsToGrow = false;
    bool isEmpty = true;
};

Sums sumsOf(Slots chain, int spacer)
{
    Sums sums;
    const KDLayoutStruct* previous = nullptr;
    for (KDLayoutStruct& slot : chain) {
        slot.done = false;
        sums.hint += slot.smartSizeHint();
        sums.minimum += slot.minimumSize;
        sums.stretch += slot.stretch;
        sums.wantsToGrow |= slot.wantsToGrow();
        sums.isEmpty &= slot.empty && !slot.wantsToGrow();
        if (slot.empty) continue;
        if (previous) {
            sums.spacing += spacer >= 0 ? spacer : previous->spacing;
            ++sums.spacers;
        }
        previous = &slot;
    }
    return sums;
}

/// Less than the minima: the largest slots give way first, down to a common size.
void cutMinima(Slots chain, int space)
{
    QVarLengthArray<int, 32> minima;
    for (const KDLayoutStruct& slot : chain) minima.append(slot.minimumSize);
    std::sort(minima.begin(), minima.end());
    const int count = int(minima.size());
    int passed = 0, sum = 0, used = 0, largest = 0;
    for (; passed < count && used < space; ++passed) {
        largest = minima[passed];
        used = sum + largest * (count - passed);
        sum += largest;
    }
    const int sharers = count - passed + 1;
    const int deficit = used - space;
    const int cap = largest - deficit / sharers;
    int rest = 0;
    for (KDLayoutStruct& slot : chain) {
        rest += deficit % sharers;
        const bool isOneLess = rest >= sharers;
        if (isOneLess) rest -= sharers;
        slot.size = std::min(slot.minimumSize, cap - (isOneLess ? 1 : 0));
        slot.done = true;
    }
}

/// Less than the hints: all give the same, but none more than down to its minimum.
void cutHints(Slots chain, int overdraft)
{
    int open = int(chain.size());
    for (KDLayoutStruct& slot : chain) {
        if (slot.minimumSize < slot.smartSizeHint()) continue;
        slot.size = slot.smartSizeHint();
        slot.done = true;
        --open;
    }
    const auto cutAll = [&] {
        Shares shares;
        for (KDLayoutStruct& slot : chain) {
            if (slot.done) continue;
            slot.size = slot.smartSizeHint() - shares.take(qint64(overdraft) * 256 / open);
            if (slot.size >= slot.minimumSize) continue;
            slot.size = slot.minimumSize;
            slot.done = true;
            overdraft -= slot.smartSizeHint() - slot.minimumSize;
            --open;
            return false;
        }
        return true;
    };
    while (open > 0 && !cutAll()) {
    }
}

/// More than the hints: shares the rest among those that want to grow, by their stretch. Returns
/// what nobody takes.
int grow(Slots chain, const Sums& sums, int space)
{
    int open = int(chain.size());
    int stretch = sums.stretch;
    const auto finish = [&](KDLayoutStruct& slot, int size) {
        slot.size = size;
        slot.done = true;
        space -= size;
        stretch -= slot.stretch;
        --open;
    };
    for (KDLayoutStruct& slot : chain) {
        const bool isFixed = slot.maximumSize <= slot.smartSizeHint();
        const bool givesWay =
            !slot.wantsToGrow() && (sums.wantsToGrow || (slot.empty && !sums.isEmpty));
        if (isFixed || givesWay) finish(slot, slot.smartSizeHint());
    }
    int surplus = 0, deficit = 0;
    do {
        surplus = deficit = 0;
        Shares shares;
        for (KDLayoutStruct& slot : chain) {
            if (slot.done) continue;
            const qint64 all = qint64(space) * 256;
            slot.size = shares.take(stretch > 0 ? all * slot.stretch / stretch : all / open);
            deficit += std::max(0, slot.smartSizeHint() - slot.size);
            surplus += std::max(0, slot.size - slot.maximumSize);
        }
        const bool raisesShort = deficit > 0 && surplus <= deficit;
        const bool cutsLong = surplus > 0 && surplus >= deficit;
        for (KDLayoutStruct& slot : chain) {
            if (slot.done) continue;
            if (raisesShort && slot.size < slot.smartSizeHint())
                finish(slot, slot.smartSizeHint());
            else if (cutsLong && slot.size > slot.maximumSize)
                finish(slot, slot.maximumSize);
        }
    } while (open > 0 && surplus != deficit);
    return open == 0 ? space : 0;
}

} // namespace

void KDLayoutStruct::init(int stretchFactor, int minimum)
{
    *this = KDLayoutStruct();
    stretch = stretchFactor;
    minimumSize = sizeHint = minimum;
}

void kdGeomCalc(QList<KDLayoutStruct>& all, int start, int count, int pos, int space, int spacer)
{
    const Slots chain(all.data() + start, size_t(count));
    const Sums sums = sumsOf(chain, spacer);
    int extra = 0;
    if (const int least = sums.minimum + sums.spacing; space < least) {
        int spacing = sums.spacing;
        if (spacer >= 0) {
            spacer = least > 0 ? int(qint64(spacer) * space / least) : 0;
            spacing = spacer * sums.spacers;
        }
        cutMinima(chain, space - spacing);
    } else if (space < sums.hint + sums.spacing) {
        cutHints(chain, sums.hint + sums.spacing - space);
    } else {
        extra = grow(chain, sums, space - sums.spacing) / (sums.spacers + 2);
    }
    int next = pos + extra;
    for (KDLayoutStruct& slot : chain) {
        slot.pos = next;
        next += slot.size;
        if (!slot.empty) next += (spacer >= 0 ? spacer : slot.spacing) + extra;
    }
}
