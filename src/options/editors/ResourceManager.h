#pragma once

#include <QBasicTimer>
#include <QImage>
#include <QMap>
#include <QObject>
#include <QPixmap>

/// The pictures of the resource folders, read once. Full images are dropped 3 seconds after the
/// last request, previews stay.
class ResourceManager : public QObject
{
    Q_OBJECT

public:
    static ResourceManager* instance();

    QImage image(const QString& key);
    /// Scaled to the size that the first request for this picture asked for; a negative size leaves
    /// it as it is.
    QPixmap preview(const QString& key, const QSize& size, Qt::AspectRatioMode mode);

protected:
    void timerEvent(QTimerEvent* event) override;

private:
    ResourceManager() = default;

    QMap<QString, QImage> m_images;
    QMap<QString, QPixmap> m_previews;
    QBasicTimer m_purgeTimer;
};
