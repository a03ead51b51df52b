#pragma once

#include "options/editors/ImagesOption.h"

class QToolButton;

/// A choice from pictures that pops up below a button.
class PopupImages : public ImagesOption
{
    Q_OBJECT

public:
    PopupImages(int columns, const QList<QImage>& images, QObject* parent = nullptr);

    void showBelow(QToolButton* button);

signals:
    /// Also when the present choice is clicked again: its values may have been changed since.
    void chosen(int index);
};
