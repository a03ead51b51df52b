#include "options/editors/PopupImages.h"

#include "widgets/PopupPress.h"

#include <QLabel>
#include <QStyle>
#include <QTableWidget>
#include <QToolButton>

static constexpr int CELL_SIZE = 36;
/// What the frame of a cell leaves.
static constexpr QSize ROOM(28, 28);

PopupImages::PopupImages(int columns, const QList<QImage>& images, QObject* parent)
    : ImagesOption(columns, QString(), parent)
{
    setImageSize(images.first().size());
    setImages(images);
    // On fine screens Qt misplaces pictures that are larger than their label.
    for (QLabel* label : widget()->findChildren<QLabel*>()) {
        const QPixmap whole = label->pixmap();
        const QRect middle =
            QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, ROOM, whole.rect());
        label->setPixmap(whole.copy(middle));
    }
    connect(this, &ImagesOption::currentIndexChanged, this, &PopupImages::chosen);

    auto* table = widget()->findChild<QTableWidget*>();
    table->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    table->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    connect(table, &QTableWidget::cellClicked, this, [this](int row, int column) {
        const int index = row * columnCount() + column;
        if (index >= imagesCount()) return;
        emit chosen(index);
        widget()->hide();
    });

    const int frame = 2 * table->frameWidth();
    widget()->setWindowFlags(Qt::Popup);
    passPressesOn(widget());
    widget()->setFixedSize(columns * CELL_SIZE + frame, rowCount() * CELL_SIZE + frame);
}

void PopupImages::showBelow(QToolButton* button)
{
    widget()->move(button->mapToGlobal(QPoint(0, button->height())));
    widget()->show();
    // The popup gets the events that would end the button's pressed and hovered looks.
    button->setDown(false);
    button->setAttribute(Qt::WA_UnderMouse, false);
}
