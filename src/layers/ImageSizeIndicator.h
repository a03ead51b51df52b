#pragma once

#include <QLabel>

/// The status bar's label with the size of the current document; empty without one.
class ImageSizeIndicator : public QLabel
{
    Q_OBJECT

public:
    explicit ImageSizeIndicator(QWidget* parent);

public slots:
    void showSize(const QSize& size);
};
