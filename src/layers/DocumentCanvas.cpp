#include "layers/DocumentCanvas.h"

#include "documents/LayerContent.h"
#include "documents/LayerGroup.h"
#include "documents/OverlayTransform.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "documents/UndoStack.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"
#include "layers/LayerMgr.h"
#include "vector/VectorLayer.h"
#include "widgets/LongWork.h"
#include "widgets/StatusTip.h"

#include <QPainter>
#include <QTransform>

namespace {

/// Takes a document's items apart into free single layers, as changes of all pixels need them; the
/// destructor locks and groups them as they were.
class SeparatedLayers
{
public:
    SeparatedLayers(TEDocument* document, bool keepsTexts)
        : m_document(document)
    {
        UndoStack* undo = UndoStack::instance();
        const int id = document->id();
        for (int i = 0; i < document->layersCount(); ++i) {
            const int count = document->layer(i).groupItemsCount();
            if (count < 2) continue;
            undo->splitGroup(id, i);
            QList<int> group(count);
            std::iota(group.begin(), group.end(), i);
            m_groups.prepend(group);
            i += count - 1;
        }
        for (int i = 0; i < document->layersCount(); ++i) {
            if (document->layer(i).isLocked()) {
                m_locked.append(i);
                undo->unlockLayer(id, i);
            }
            if (keepsTexts || !document->layer(i).isTextLayer()) continue;
            m_losesTexts = m_losesTexts || !document->layer(i).text().text().isEmpty();
            undo->rasterizeLayer(id, i);
        }
    }
    ~SeparatedLayers()
    {
        for (int i : std::as_const(m_locked)) UndoStack::instance()->lockLayer(m_document->id(), i);
        for (const QList<int>& group : std::as_const(m_groups))
            UndoStack::instance()->joinGroup(m_document->id(), group);
        if (m_losesTexts) DocumentCanvas::tellThatTextsBecamePixels();
    }
    Q_DISABLE_COPY_MOVE(SeparatedLayers)

private:
    TEDocument* m_document;
    bool m_losesTexts = false;
    QList<int> m_locked;
    /// The topmost first, so that those below keep their places.
    QList<QList<int>> m_groups;
};

/// Any size that is too large for a picture stays so, however far beyond all whole numbers it is.
QSize roundedSize(const QSizeF& size)
{
    constexpr double tooLarge = HVUtils::MAXIMUM_IMAGE_SIDE + 1;
    return {HVUtils::roundHalfUp(std::min(size.width(), tooLarge)),
            HVUtils::roundHalfUp(std::min(size.height(), tooLarge))};
}

double bytesOf(const QRect& rect)
{
    return 4.0 * rect.width() * rect.height();
}

/// The whole of a scaled layer, with its part on the canvas as it was scaled alone: there the edge
/// of a photo must not mix with the clear ground beyond it.
LayerContent joined(LayerContent whole, const LayerContent& shown, const QRect& canvas)
{
    const QRect rect = whole.rect() | shown.rect();
    QImage pixels = whole.pixels();
    if (rect != whole.rect()) pixels = pixels.copy(rect.translated(-whole.rect().topLeft()));
    // The painter would copy what is held twice.
    whole = LayerContent();
    QPainter painter(&pixels);
    painter.translate(-rect.topLeft());
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.fillRect(canvas, Qt::transparent);
    painter.drawImage(shown.rect().topLeft(), shown.pixels());
    painter.end();
    return {pixels, rect};
}

/// What layers hold once `rect` of the document has been changed and is the new canvas. A crop cuts
/// them to it. Otherwise what lies beyond its edges stays there, as long as all of that together
/// takes no more than `room` bytes in addition.
QList<LayerContent> transformed(QList<LayerContent> contents, const QRect& rect,
                                const QTransform& transform, const QRect& canvas, bool isCrop,
                                double room)
{
    const bool isScaling = transform.type() == QTransform::TxScale && canvas.size() != rect.size();
    const double growth = std::abs(transform.determinant()) - 1;
    const auto moved = [&](const LayerContent& content) {
        return content.transformed(transform).moved(-rect.topLeft());
    };
    const auto changed = [&](const LayerContent& content) {
        const LayerContent inside = content.inside(rect);
        const double added = growth * (bytesOf(content.rect()) - bytesOf(inside.rect()));
        if (isCrop || inside.rect() == content.rect() || added > room) return moved(inside);
        LayerContent whole = moved(content);
        if (whole.isEmpty() || !LayerContent::isWithinReach(whole.rect(), canvas))
            return moved(inside);
        room -= added;
        return isScaling ? joined(std::move(whole), moved(inside), canvas) : whole;
    };
    const auto change = [&](const HVUtils::Progress& report) {
        for (qsizetype i = 0; i < contents.size(); ++i) {
            contents[i] = changed(contents[i]);
            report(int(100 * (i + 1) / contents.size()));
        }
        return contents;
    };
    return LongWork::run(DocumentCanvas::tr("Changing the picture..."), change);
}

} // namespace

void DocumentCanvas::modifyCanvas(const QRect& rect, const QTransform& transform)
{
    TEDocument* document = m_manager->currentDocument();
    const QRect newRect(QPoint(0, 0), roundedSize(transform.mapRect(QRectF(rect)).size()));
    if (document && !document->isEmpty() && rect.isValid() &&
        HVUtils::isUsableImageSize(newRect.size())) {
        UndoStack* undo = UndoStack::instance();
        const int id = document->id();
        const UndoMacro macro("Modify canvas");
        // Texts can move, but are neither scaled nor turned.
        const SeparatedLayers separated(document, transform.isIdentity());

        QList<LayerContent> contents;
        for (int i = 0; i < document->layersCount(); ++i)
            contents.append(LayerContent::of(document->item(i)->toLayer()));
        contents = transformed(contents, rect, transform, newRect, !rect.contains(document->rect()),
                               double(m_roomBeyond));
        // Empty layers follow the new size at no cost.
        for (int i = 0; i < document->layersCount(); ++i) undo->clearLayer(id, i);
        undo->resize(document->rect(), newRect, id);
        const QTransform shapeWay = transform * QTransform::fromTranslate(-rect.x(), -rect.y());
        for (int i = 0; i < document->layersCount(); ++i) {
            const LayerAdapter layer = document->layer(i);
            const LayerContent content = std::exchange(contents[i], LayerContent());
            if (!content.pixels().isNull())
                undo->drawLayer(layer, content.pixels(), content.rect());
            if (content.text()) undo->setText(id, i, *content.text());
            if (layer.hasVector())
                undo->drawLayerVector(
                    layer, transformedOverlay(layer.vectorLayer()->serealize(), shapeWay),
                    document->rect());
        }
    }
    m_manager->updateChain();
}

void DocumentCanvas::tellThatTextsBecamePixels()
{
    showPointerTip(tr("Texts have become pixels and can't be edited any more. Undo brings them "
                      "back."));
}

QRect DocumentCanvas::workingRect() const
{
    const TEDocument* document = m_manager->currentDocument();
    return document ? document->rect() : QRect();
}

int DocumentCanvas::dpi() const
{
    const TEDocument* document = m_manager->currentDocument();
    return document ? document->dpi() : Unit::DEFAULT_DPI;
}

void DocumentCanvas::setDpi(int dpi)
{
    if (TEDocument* document = m_manager->currentDocument()) document->setDpi(dpi);
}
