#include "options/editors/ResourceManager.h"

#include <QCoreApplication>

namespace {

constexpr int PURGE_AFTER = 3000;

} // namespace

ResourceManager* ResourceManager::instance()
{
    static ResourceManager* manager = nullptr;
    if (!manager) {
        manager = new ResourceManager;
        // Pixmaps must not outlive the application object.
        qAddPostRoutine([] { delete std::exchange(manager, nullptr); });
    }
    return manager;
}

QImage ResourceManager::image(const QString& key)
{
    m_purgeTimer.start(PURGE_AFTER, this);
    auto found = m_images.constFind(key);
    if (found == m_images.constEnd()) found = m_images.insert(key, QImage(key));
    return *found;
}

QPixmap ResourceManager::preview(const QString& key, const QSize& size, Qt::AspectRatioMode mode)
{
    auto found = m_previews.constFind(key);
    if (found != m_previews.constEnd()) return *found;
    QImage picture(key);
    if (size.isValid() && !picture.isNull()) {
        // Some samples of each pixel are enough, and quicker than all of a large picture.
        constexpr int SAMPLES = 4;
        if (picture.width() > SAMPLES * size.width())
            picture = picture.scaled(SAMPLES * size, mode);
        // Black and white alone would stay so, with steps along all edges.
        picture = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied)
                      .scaled(size, mode, Qt::SmoothTransformation);
    }
    return *m_previews.insert(key, QPixmap::fromImage(picture));
}

void ResourceManager::timerEvent(QTimerEvent*)
{
    m_purgeTimer.stop();
    m_images.clear();
}
