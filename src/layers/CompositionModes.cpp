#include "layers/CompositionModes.h"

#include <QComboBox>
#include <QCoreApplication>
#include <QPainter>

namespace {

struct Mode
{
    const char* name;
    const char* toolTip;
};

/// By their values in QPainter::CompositionMode.
constexpr Mode MODES[] = {
    {QT_TRANSLATE_NOOP("DocumentView", "Source Over"),
     QT_TRANSLATE_NOOP("DocumentView", "The default mode: the source's alpha blends it over the "
                                       "destination.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Destination Over"),
     QT_TRANSLATE_NOOP("DocumentView", "The destination's alpha blends it over the source.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Clear"),
     QT_TRANSLATE_NOOP("DocumentView", "The destination becomes clear, whatever the source.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Source"),
     QT_TRANSLATE_NOOP("DocumentView", "The source replaces the destination.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "The destination stays; the source has no effect.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Source In"),
     QT_TRANSLATE_NOOP("DocumentView", "The source, reduced by the destination's alpha.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Destination In"),
     QT_TRANSLATE_NOOP("DocumentView", "The destination, reduced by the source's alpha.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Source Out"),
     QT_TRANSLATE_NOOP("DocumentView", "The source, reduced by the inverse of the destination's "
                                       "alpha.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Destination Out"),
     QT_TRANSLATE_NOOP("DocumentView", "The destination, reduced by the inverse of the source's "
                                       "alpha.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Source Atop"),
     QT_TRANSLATE_NOOP("DocumentView", "The source is blended on the destination, only where that "
                                       "has pixels.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Destination Atop"),
     QT_TRANSLATE_NOOP("DocumentView", "The destination is blended on the source, only where that "
                                       "has pixels.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Xor"),
     QT_TRANSLATE_NOOP("DocumentView", "Source and destination, each reduced by the inverse of the "
                                       "other's alpha.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Plus"),
     QT_TRANSLATE_NOOP("DocumentView", "Colour and alpha of both are added.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Multiply"),
     QT_TRANSLATE_NOOP("DocumentView", "The colours are multiplied: the result is at least as "
                                       "dark as either.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Screen"),
     QT_TRANSLATE_NOOP("DocumentView", "The inverted colours are multiplied: the result is at "
                                       "least as light as either.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Overlay"),
     QT_TRANSLATE_NOOP("DocumentView", "Multiplies or screens, depending on the destination's "
                                       "colour.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Darken"),
     QT_TRANSLATE_NOOP("DocumentView", "The darker of both colours.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Lighten"),
     QT_TRANSLATE_NOOP("DocumentView", "The lighter of both colours.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Color Dodge"),
     QT_TRANSLATE_NOOP("DocumentView", "The destination is lightened to reflect the source.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Color Burn"),
     QT_TRANSLATE_NOOP("DocumentView", "The destination is darkened to reflect the source.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Hard Light"),
     QT_TRANSLATE_NOOP("DocumentView", "Multiplies or screens, depending on the source's colour.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Soft Light"),
     QT_TRANSLATE_NOOP("DocumentView", "Darkens or lightens, depending on the source's colour.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Difference"),
     QT_TRANSLATE_NOOP("DocumentView", "The darker colour is subtracted from the lighter one.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Exclusion"),
     QT_TRANSLATE_NOOP("DocumentView", "Like Difference, with lower contrast.")},
    {QT_TRANSLATE_NOOP("DocumentView", "Source Or Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "A bitwise OR of both pixels [src OR dst].")},
    {QT_TRANSLATE_NOOP("DocumentView", "Source And Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "A bitwise AND of both pixels [src AND dst].")},
    {QT_TRANSLATE_NOOP("DocumentView", "Source Xor Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "A bitwise XOR of both pixels [src XOR dst].")},
    {QT_TRANSLATE_NOOP("DocumentView", "Not Source And Not Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "A bitwise NOR of both pixels [(NOT src) AND (NOT dst)].")},
    {QT_TRANSLATE_NOOP("DocumentView", "Not Source Or Not Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "A bitwise NAND of both pixels [(NOT src) OR (NOT dst)].")},
    {QT_TRANSLATE_NOOP("DocumentView", "Not Source Xor Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "The inverted source, XORed with the destination "
                                       "[(NOT src) XOR dst].")},
    {QT_TRANSLATE_NOOP("DocumentView", "Not Source"),
     QT_TRANSLATE_NOOP("DocumentView", "The inverted source [NOT src].")},
    {QT_TRANSLATE_NOOP("DocumentView", "Not Source And Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "The inverted source, ANDed with the destination "
                                       "[(NOT src) AND dst].")},
    {QT_TRANSLATE_NOOP("DocumentView", "Source And Not Destination"),
     QT_TRANSLATE_NOOP("DocumentView", "The source, ANDed with the inverted destination "
                                       "[src AND (NOT dst)].")},
};
static_assert(std::size(MODES) == QPainter::RasterOp_SourceAndNotDestination + 1);

} // namespace

void addCompositionModes(QComboBox* box)
{
    for (const Mode& mode : MODES) {
        box->addItem(QCoreApplication::translate("DocumentView", mode.name));
        box->setItemData(box->count() - 1,
                         QCoreApplication::translate("DocumentView", mode.toolTip),
                         Qt::ToolTipRole);
    }
}
