#pragma once

#include "options/Model.h"
#include "options/editors/TableOption.h"

#include <QImage>

/// A choice from pictures in a grid, given as images or found in a resource folder. Its model and
/// its stream hold the index, -1 when nothing is chosen.
class ImagesOption : public TableOption, public ModelItem<int>
{
    Q_OBJECT

public:
    ImagesOption(int columns, const QString& name, QObject* parent = nullptr);

    /// The size of pictures added later; one below 1 x 1 stretches them over their cells.
    void setImageSize(const QSize& size) { m_imageSize = size; }
    int imagesCount() const;
    /// A null image for an index without a picture.
    QImage getImage(int index) const;
    int currentIndex() const { return m_currentIndex; }

    void setImages(const QList<QImage>& images);
    /// Adds the pictures of a folder below the resources, sorted by name. Without filters these are
    /// all files that can be read.
    void loadImages(const QString& folder, const QStringList& filters = {});
    void setImageAt(const QImage& image, int row, int column);

    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;
    void updateItem(const int& index) override;

signals:
    void imageChanged(QImage image);
    void currentIndexChanged(int index);

protected:
    virtual void storeImages(const QList<QImage>& images) { m_images = images; }

private:
    bool isScaled() const { return m_imageSize.width() > 0 && m_imageSize.height() > 0; }
    void showPicture(QLabel* label, const QPixmap& picture) const;
    void addLabel(QLabel* label, const QString& name = QString());
    void selectIndex(int index);
    void onPictureSelected(int row, int column);

    QSize m_imageSize{28, 28};
    QList<QImage> m_images;
    int m_currentIndex = -1;
    QStringList m_resourceKeys;
    bool m_fromFolder = false;
};
