#include "options/editors/ImagesOption.h"

#include "hv_utils/hvu_resources.h"
#include "options/editors/GridTableCell.h"
#include "options/editors/ResourceManager.h"

#include <QDataStream>
#include <QDir>
#include <QImageReader>
#include <QLabel>
#include <QRegularExpression>

namespace {

constexpr QSize CELL_SIZE(36, 36);

QStringList readableFiles()
{
    QStringList filters;
    for (const QByteArray& format : QImageReader::supportedImageFormats())
        filters.append("*." + QString::fromLatin1(format));
    return filters;
}

/// "Dry brush" for the file 06-dry-brush.png, whose number gives its place.
QString pictureName(const QFileInfo& file)
{
    static const QRegularExpression number("^[0-9]+-");
    QString name = file.completeBaseName().remove(number).replace('-', ' ');
    if (!name.isEmpty()) name[0] = name[0].toUpper();
    return name;
}

/// Shapes are white on black: without the black the ground shows which one is chosen.
QPixmap withoutBlack(const QPixmap& picture)
{
    const QImage image = picture.toImage().convertToFormat(QImage::Format_ARGB32);
    if (image.isNull() || image.pixel(0, 0) != qRgb(0, 0, 0) || !image.allGray()) return picture;
    QImage shape(image.size(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        const auto* from = reinterpret_cast<const QRgb*>(image.constScanLine(y));
        auto* to = reinterpret_cast<QRgb*>(shape.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const int white = qRed(from[x]);
            to[x] = qRgba(white, white, white, white);
        }
    }
    return QPixmap::fromImage(shape);
}

/// Asks for its picture when it is first seen: at the start few people open the panel.
class LateLabel : public QLabel
{
public:
    explicit LateLabel(const std::function<void(QLabel*)>& load)
        : m_load(load)
    {
    }

protected:
    void showEvent(QShowEvent* event) override
    {
        if (pixmap().isNull()) m_load(this);
        QLabel::showEvent(event);
    }

private:
    std::function<void(QLabel*)> m_load;
};

} // namespace

ImagesOption::ImagesOption(int columns, const QString& name, QObject* parent)
    : TableOption(columns, name, parent)
{
    setCellSizeHint(CELL_SIZE);
    connect(this, &TableOption::cellSelected, this, &ImagesOption::onPictureSelected);
}

int ImagesOption::imagesCount() const
{
    return int(m_fromFolder ? m_resourceKeys.size() : m_images.size());
}

QImage ImagesOption::getImage(int index) const
{
    if (index < 0 || index >= imagesCount()) return {};
    return m_fromFolder ? ResourceManager::instance()->image(m_resourceKeys.at(index))
                        : m_images.at(index);
}

void ImagesOption::showPicture(QLabel* label, const QPixmap& picture) const
{
    label->setScaledContents(!isScaled());
    label->setPixmap(withoutBlack(
        isScaled() && !picture.isNull()
            ? picture.scaled(m_imageSize, Qt::KeepAspectRatio, Qt::SmoothTransformation)
            : picture));
}

void ImagesOption::addLabel(QLabel* label, const QString& name)
{
    label->setAlignment(Qt::AlignCenter);
    append(new GridTableCell(label), name);
}

void ImagesOption::setImages(const QList<QImage>& images)
{
    m_fromFolder = false;
    for (const QImage& image : images) {
        auto* label = new QLabel;
        showPicture(label, QPixmap::fromImage(image));
        addLabel(label);
    }
    storeImages(images);
    if (!m_images.isEmpty()) selectIndex(0);
}

void ImagesOption::loadImages(const QString& folder, const QStringList& filters)
{
    const QDir resources(HVUtils::resourcesFolder() + folder);
    if (!resources.exists()) return;
    m_fromFolder = true;
    // The index is what gets stored, so the order must not depend on the machine.
    const QFileInfoList files = resources.entryInfoList(
        filters.isEmpty() ? readableFiles() : filters, QDir::Files, QDir::Name | QDir::IgnoreCase);
    for (const QFileInfo& file : files) {
        const QString key = file.absoluteFilePath();
        const auto load = [this, key](QLabel* label) {
            const QSize size = isScaled() ? m_imageSize : QSize();
            showPicture(label,
                        ResourceManager::instance()->preview(key, size, Qt::KeepAspectRatio));
        };
        addLabel(new LateLabel(load), pictureName(file));
        m_resourceKeys.append(key);
    }
    if (!files.isEmpty()) selectIndex(0);
}

void ImagesOption::setImageAt(const QImage& image, int row, int column)
{
    if (QLabel* label = getCellWidget(row, column)) showPicture(label, QPixmap::fromImage(image));
}

void ImagesOption::selectIndex(int index)
{
    if (columnCount() > 0) selectCell(index / columnCount(), index % columnCount());
}

void ImagesOption::onPictureSelected(int row, int column)
{
    const int index = row * columnCount() + column;
    m_currentIndex = index < imagesCount() ? index : -1;
    if (m_currentIndex < 0) return;
    emit imageChanged(getImage(index));
    emit currentIndexChanged(index);
    if (model()) model()->setValue(index, this);
}

void ImagesOption::updateItem(const int& index)
{
    if (index == m_currentIndex) return;
    if (index < 0 || index >= imagesCount()) {
        m_currentIndex = -1;
        return;
    }
    selectIndex(index);
}

void ImagesOption::serialize(QDataStream* stream) const
{
    *stream << qint32(m_currentIndex);
}

void ImagesOption::deserialize(QDataStream* stream)
{
    qint32 index = -1;
    *stream >> index;
    if (stream->status() != QDataStream::Ok) return;
    m_currentIndex = -1;
    if (index >= 0 && index < imagesCount()) selectIndex(index);
}
