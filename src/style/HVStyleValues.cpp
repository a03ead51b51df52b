/*
 * Chooses pixmaps by screen density: the table's own on a plain screen, a doubled file kept in
 * QPixmapCache on a denser one.
 */
#include "style/HVStyleValues.h"

#include "hv_utils/hvu_resources.h"

#include <QGuiApplication>
#include <QPixmapCache>

QPixmap HVStyleValues::pixmap(const QString& key)
{
    const HVStyleConfig* config = HVStyleConfig::instance();
    if (qGuiApp->devicePixelRatio() <= 1) return config->value<QPixmap>(key);

    // Read when they are first needed: most screens never do.
    const QString file =
        HVUtils::resourcesFolder() + config->value<QString>("Pictures.folder") + key + "@2x.png";
    QPixmap sharp;
    if (QPixmapCache::find(file, &sharp)) return sharp;
    if (!sharp.load(file)) sharp = config->value<QPixmap>(key);
    // The fallback is stored under the "@2x" path too, so a missing file is not tried again while
    // the entry lasts.
    QPixmapCache::insert(file, sharp);
    return sharp;
}

QIcon HVStyleValues::icon(const QString& key)
{
    QIcon icon(pixmap(key));
    const QString small = key + "_small";
    if (HVStyleConfig::instance()->contains(small)) icon.addPixmap(pixmap(small));
    return icon;
}
