#pragma once

#include "DocumentState.h"
#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "layers/LayerMgr.h"
#include "vector/VectorLayer.h"

#include <QPainterPath>

inline QImage filled(const QSize& size, const QColor& colour)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(colour);
    return image;
}

/// Sixteen different pixels, repeated: a shift or a lost row shows.
inline QImage pattern(const QSize& size, int seed = 0)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            image.setPixel(x, y, qRgba((x % 4) * 60, (y % 4) * 60, (seed * 40) % 255, 255));
    return image;
}

/// A layer manager with one document that has an item of every kind.
class SampleDocument
{
public:
    enum Item { Full, Small, Hidden, TextOverPixels, Locked, Group, Empty, Shape, COUNT };

    explicit SampleDocument(const QSize& size = QSize(80, 60))
        : manager(nullptr)
    {
        manager.slotSetImageList(manager.generateDocumentId(), LayerList({pattern(size)}));
        document = manager.currentDocument();
        for (int i = 1; i < COUNT; ++i) document->addNormalLayer();
        for (int i = 0; i < COUNT; ++i) layer(i).setName("layer " + QString::number(i));

        layer(Small).update(pattern({12, 9}, 1), QRect(30, 20, 12, 9));
        layer(Hidden).update(pattern({20, 20}, 2), QRect(5, 5, 20, 20));
        layer(Hidden).setVisible(false);
        layer(TextOverPixels).update(pattern({30, 30}, 3), QRect(10, 10, 30, 30));
        layer(TextOverPixels).setText(text("Ag"));
        layer(Locked).update(pattern({15, 15}, 4), QRect(40, 30, 15, 15));
        layer(Locked).setLocked(true);
        makeGroup();
        layer(Shape).vectorLayer()->addNewPath(rectangle(QRectF(10, 10, 20, 10)));
        document->setChanged(false);
    }
    ~SampleDocument()
    {
        while (manager.currentDocument()) manager.deleteDocument(manager.currentImageList());
    }

    LayerAdapter layer(int index) const { return document->layer(index); }

    static Text text(const QString& characters)
    {
        Text text;
        text.setText(characters);
        text.setPosition(QPoint(12, 12));
        return text;
    }

    static QPainterPath rectangle(const QRectF& rect)
    {
        QPainterPath path;
        path.addRect(rect);
        return path;
    }

    /// All that undo has to bring back, a line for each layer, and the picture.
    QStringList dump() const
    {
        return QString(stateOf(document)).split('\n')
               << QString::number(hashOf(document->merge(document->rect(), true)));
    }

    LayerMgr manager;
    TEDocument* document;

private:
    void makeGroup()
    {
        const QPoint corner(50, 5);
        LayerGroup* group = document->item(Group);
        group->update(pattern({10, 10}, 5), QRect(corner, QSize(10, 10)));
        document->insertLayer(Group, "below", 0.5, true, QImage(), QString());
        document->insertLayer(Group, "hidden below", 1.0, false, QImage(), QString());
        layer(Group).update(pattern({14, 14}, 6), QRect(corner, QSize(14, 14)));
        layer(Group + 1).update(pattern({18, 18}, 7), QRect(corner, QSize(18, 18)));
        document->groupLayers({Group, Group + 1, Group + 2});
        group->setName("the group");
        group->setOpacity(0.75);
    }
};
