#include "filters/SimpleGFLFilters.h"

#include "adjustments/FilterRun.h"
#include "files/GflAdapter.h"

namespace {

struct FilterEntry
{
    const char* name;
    const char* description;
    QImage (*filter)(const QImage&);
};

constexpr FilterEntry FILTERS[] = {
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Auto Contrast"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Automatic adjustment of contrast and white balance"),
     &GflAdapter::autoContrast},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Logarithmic Correction"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Brightens dark areas of an image or darken highlights"),
     &GflAdapter::logCorrection},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Normalize"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Normalize colors in an image to reduce the noise"),
     &GflAdapter::normalize},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Equalize"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters",
                       "Balances the level of dark and light areas within a image"),
     &GflAdapter::equalize},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Auto Levels"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters",
                       "Automatic adjustment  the intensity range of each channel of RGB"),
     &GflAdapter::autoLevels},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Enhance Detail"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Little increases the sharpness of the image"),
     &GflAdapter::enchanceDetail},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Enhance Focus"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Medium increases the sharpness of the image"),
     &GflAdapter::enchanceFocus},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Focus Restoration"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Greatly increase sharpness of the image"),
     &GflAdapter::focusRestoration},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Edge Detection Light"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters",
                       "Finds the edges of the image with a few drops of contrast"),
     &GflAdapter::edgeDetectionLight},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Edge Detection Medium"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters",
                       "Finds the edges of the image contrast with the average differences"),
     &GflAdapter::edgeDetectionMediaum},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Edge Detection Heavy"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters",
                       "Finds the edges of the image contrast with the high differences"),
     &GflAdapter::edgeDetectionHeavy},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Emboss"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Extrudes regions with low contrast black and white"),
     &GflAdapter::emboss},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Emboss More"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Extrudes regions with high contrast black and white"),
     &GflAdapter::embosMore},
    {QT_TRANSLATE_NOOP("SimpleGFLFilters", "Reduce Noise"),
     QT_TRANSLATE_NOOP("SimpleGFLFilters", "Removes noise and adjusts the image"),
     &GflAdapter::reduceNoise},
};

} // namespace

SimpleGFLFilters::SimpleGFLFilters(QObject* parent)
    : GflFilters(parent)
{
    for (const FilterEntry& entry : FILTERS) {
        const QString name = tr(entry.name);
        addFilter(name, tr(entry.description), entry.filter,
                  [&entry, name](FilterRun& run) { run.apply(entry.filter, name); });
    }
}
