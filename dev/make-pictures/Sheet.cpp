#include "Sheet.h"

#include <QPainter>

namespace {

constexpr int Columns = 7;
constexpr QSize Cell(170, 44);

void paintGround(QPainter& painter, const QRect& place, const SheetPicture& picture)
{
    if (!picture.onPicture) {
        painter.fillRect(place, picture.ground);
        return;
    }
    int x = place.left();
    for (const QColor colour : {Qt::white, Qt::gray, Qt::black}) {
        painter.fillRect(x, place.top(), place.width() / 3 + 1, place.height(), colour);
        x += place.width() / 3;
    }
}

/// As large as the picture needs, or large enough to hold it on three grounds.
void paintPicture(QPainter& painter, QPoint corner, const SheetPicture& picture, int zoom)
{
    const int copies = picture.onPicture ? 3 : 1;
    const QSize size = picture.image.size() * zoom;
    const int margin = 2 * zoom;
    const QRect place(corner,
                      QSize((size.width() + 2 * margin) * copies, size.height() + 2 * margin));
    paintGround(painter, place, picture);
    for (int i = 0; i < copies; ++i) {
        const QPoint at = corner + QPoint(margin + i * (size.width() + 2 * margin), margin);
        painter.drawImage(QRect(at, size), picture.image);
    }
}

} // namespace

QImage sheetOf(const QList<SheetPicture>& pictures, int zoom)
{
    QList<SheetPicture> small, large;
    for (const SheetPicture& picture : pictures)
        (picture.image.height() > Cell.height() ? large : small).append(picture);
    const int rows = (int(small.size()) + Columns - 1) / Columns;
    int height = rows * Cell.height() * zoom;
    for (const SheetPicture& picture : large) height += picture.image.height() + 24;

    QImage sheet(Columns * Cell.width() * zoom, height, QImage::Format_RGB32);
    sheet.fill(QColor(0x3a, 0x3a, 0x3a));
    QPainter painter(&sheet);
    painter.setPen(QColor(0xc8, 0xc8, 0xc8));
    QFont font("Roboto Condensed");
    font.setPixelSize(10);
    painter.setFont(font);
    for (int i = 0; i < small.size(); ++i) {
        const QPoint corner(i % Columns * Cell.width() * zoom, i / Columns * Cell.height() * zoom);
        paintPicture(painter, corner + QPoint(2, 2), small[i], zoom);
        const int indent = (small[i].image.width() + 4) * zoom * (small[i].onPicture ? 3 : 1) + 6;
        painter.drawText(QRect(corner + QPoint(indent, 4),
                               QSize(Cell.width() * zoom - indent, Cell.height() * zoom - 4)),
                         Qt::TextWrapAnywhere, small[i].key);
    }
    int y = rows * Cell.height() * zoom;
    for (const SheetPicture& picture : large) {
        painter.drawText(8, y + 14, picture.key);
        painter.drawImage(8, y + 20, picture.image);
        y += picture.image.height() + 24;
    }
    return sheet;
}
