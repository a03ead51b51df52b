#pragma once

#include <QImage>
#include <QWidget>

/// Shows a picture in its middle, over the pattern that stands for transparency.
class ImagePreview : public QWidget
{
    Q_OBJECT

public:
    static constexpr QSize SIZE{250, 250};

    explicit ImagePreview(QWidget* parent = nullptr);

    void setImage(const QImage& image);
    QImage image() const { return m_image; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QImage m_image;
};
