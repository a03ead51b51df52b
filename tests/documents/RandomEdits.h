/*
 * Plays random edits on a small document and reports the first broken rule together with a short
 * sequence that still breaks one. check() turns a seed into steps, run() plays them on a new
 * document, and record() stores the state of the document under its place on the undo stack. After
 * the edits, replay() walks the whole history back and forth twice and compares each place that
 * has a stored state. The edits return nothing; they leave what they find in m_error, which
 * record() collects. A transform tool may stay open from one step to the next, so code that needs
 * a settled document calls putToolAway() first.
 */
#pragma once

#include "DialogAnswers.h"
#include "DocumentState.h"
#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/StepPixels.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "imaging/PictureLayer.h"
#include "layers/LayerMgr.h"
#include "tools/MutableCanvas.h"
#include "tools/PaintMouseEvent.h"
#include "tools/VectorPaintChain.h"
#include "tools/VectorPaintTarget.h"
#include "tools/transform/DistortionTransformTool.h"
#include "tools/transform/MoveTransformTool.h"
#include "tools/transform/ScaleTransformTool.h"
#include "vector/VectorLayer.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTransform>
#include <QUndoStack>

/// Random sequences of edits on a small document, checked after each: the canvas must show what a
/// plain loop over the layers draws, and undo and redo must pass through the same states again.
class RandomEdits
{
public:
    /// Each edit has a seed of its own, so that a sequence stays valid when some are left out.
    struct Step
    {
        // Place in edits(). Adding, removing or reordering entries there changes what a given seed
        // plays.
        int edit;
        // Seeds m_random just before the edit, so its choices do not depend on how many numbers
        // earlier edits drew.
        quint32 seed;
    };
    using Sequence = QList<Step>;

    RandomEdits()
    {
        m_chain.addVectorTarget(&m_canvas);
        m_chain.addVectorTarget(&m_manager);
        for (TransformTool* tool : m_tools) {
            tool->setTransformReceiver(&m_manager);
            tool->setVectorCanvas(&m_chain);
            // A frame that is still open has to land before another edit changes the layers under
            // it.
            QObject::connect(UndoStack::instance(), &UndoStack::aboutToChangeLayers, tool,
                             &Tool::finishEdit);
        }
        // The canvas gets no size from the chain itself, so it has to follow the manager here.
        QObject::connect(&m_manager, &LayerMgr::sizeChanged, &m_chain,
                         [this](const QSize& size) { m_canvas.resize(size); });
        // As the tool host does after each change of the history.
        QObject::connect(UndoStack::instance(), &UndoStack::indexChanged, &m_chain,
                         [this] { m_manager.updateChain(); });
    }

    static Sequence sequence(quint32 seed)
    {
        QRandomGenerator random(seed);
        Sequence steps;
        // The upper bound is excluded, so there are 2 to 15 steps.
        const int length = random.bounded(2, 16);
        while (steps.size() < length)
            steps.append({int(random.bounded(quint32(edits().size()))), random.generate()});
        return steps;
    }

    /// What went wrong, or nothing.
    QString run(const Sequence& steps)
    {
        // Most steps then lie in the file of the history.
        StepPixels::setMemoryLimit(4000);
        // Makes a new document with an empty history; record("start") then stores the state that a
        // full undo has to reach.
        begin();
        QString error = record("start");
        for (const Step& step : steps) {
            if (!error.isEmpty()) break;
            m_random.seed(step.seed);
            const Edit& edit = edits()[step.edit];
            const int index = m_stack->index();
            (this->*edit.run)();
            // What was undone does not come back after a new step.
            const bool moved = edit.run == &RandomEdits::undo || edit.run == &RandomEdits::redo;
            // Suppose the stack stood at 5 and was undone to 3. An edit that adds a step leads to
            // 4, and the states stored for 4 and 5 belong to a future that is gone. Redo raises
            // the index as well but makes nothing invalid, and an edit that adds no step leaves
            // the redo steps alone.
            if (!moved && m_stack->index() > index)
                m_states.removeIf([&](const auto& each) { return each.key() > index; });
            error = record(edit.name);
        }
        if (m_tool && error.isEmpty()) {
            // Landing the open frame can add a step, so later states are dropped here just as
            // after an edit.
            const int index = m_stack->index();
            putToolAway();
            if (m_stack->index() > index)
                m_states.removeIf([&](const auto& each) { return each.key() > index; });
            error = record("put away");
        }
        // The second round starts from what the first redo produced, so it also finds steps that
        // work once but damage what they keep.
        for (int round = 0; round < 2 && error.isEmpty(); ++round) {
            error = replay(
                "undone", [](QUndoStack* stack) { stack->undo(); }, 0);
            if (error.isEmpty())
                error = replay(
                    "redone", [](QUndoStack* stack) { stack->redo(); }, m_stack->count());
        }
        // After a failure the tool may still be open, and it must be let go before its document is
        // deleted.
        putToolAway();
        if (error.isEmpty()) error = savedAndOpened();
        m_manager.deleteDocument(m_document->id());
        // Delivers what is still queued, and then the deletions asked for by deleteLater(),
        // without waiting for an event loop. The next run, of which shortest() makes many, thus
        // starts without leftovers.
        QCoreApplication::sendPostedEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        return error;
    }

    /// The steps that are needed for the sequence to fail.
    Sequence shortest(Sequence steps)
    {
        // Goes through the steps once, from the last to the first, so removing one does not shift
        // those still to be tried. A step is dropped for good if the rest still fails, in whatever
        // way. At least one step remains.
        for (qsizetype i = steps.size() - 1; i >= 0; --i) {
            Sequence fewer = steps;
            fewer.removeAt(i);
            if (!fewer.isEmpty() && !run(fewer).isEmpty()) steps = fewer;
        }
        return steps;
    }

    static QString describe(const Sequence& steps)
    {
        // Gives, for example, "paint(17), undo(4)", where the number is the seed of the step and
        // not an argument.
        QStringList names;
        for (const Step& step : steps)
            names += QString("%1(%2)").arg(edits()[step.edit].name).arg(step.seed);
        return names.join(", ");
    }

    /// Runs one seed; on failure gives the report with the shortest sequence.
    QString check(quint32 seed)
    {
        const Sequence steps = sequence(seed);
        if (run(steps).isEmpty()) return {};
        const Sequence needed = shortest(steps);
        // The sequence is run again because the shorter one may fail with another message than the
        // full one.
        return QString("seed %1: %2\n  after %3").arg(seed).arg(run(needed), describe(needed));
    }

private:
    // An entry of the table of edits. run() calls the method on itself, and the name appears in
    // reports; record() also looks at it.
    struct Edit
    {
        const char* name;
        void (RandomEdits::*run)();
    };

    /// The end of the main chain, which knows only what it is told.
    class Canvas : public VectorPaintTarget
    {
    public:
        void resize(const QSize& size)
        {
            // Everything shown so far is lost, so after a change of size the whole picture must be
            // sent again. An empty size becomes one pixel, since a painter cannot work on a null
            // image.
            m_image = QImage(size.expandedTo({1, 1}), QImage::Format_ARGB32_Premultiplied);
            m_image.fill(0);
        }
        QImage input() override { return m_image; }
        QRect inputRect() const override { return m_image.rect(); }
        void chain(const QImage& image, const QRect& rect) override
        {
            QPainter painter(&m_image);
            // Replaces the pixels, transparent ones included. Blended over the old picture,
            // anything erased would stay visible.
            painter.setCompositionMode(QPainter::CompositionMode_Source);
            painter.drawImage(rect, image);
        }
        QByteArray vectorInput() override { return {}; }
        void vectorChain(const QByteArray&, const QRect&) override {}
        QList<QRect> vectorAffectedArea() override { return {}; }
        QByteArray vectorOutput() override { return {}; }

    private:
        QImage m_image{1, 1, QImage::Format_ARGB32_Premultiplied};
    };

    // An entry that is listed twice is drawn twice as often. The names "undo" and "redo" matter:
    // record() compares with them to decide whether a state must match a stored one.
    static const QList<Edit>& edits()
    {
        static const QList<Edit> all{
            {"paint", &RandomEdits::paint},
            {"paint", &RandomEdits::paint},
            {"add", &RandomEdits::add},
            {"remove", &RandomEdits::remove},
            {"clone", &RandomEdits::clone},
            {"move", &RandomEdits::move},
            {"group", &RandomEdits::group},
            {"ungroup", &RandomEdits::ungroup},
            {"merge", &RandomEdits::merge},
            {"lock", &RandomEdits::lock},
            {"hide", &RandomEdits::hide},
            {"opacity", &RandomEdits::opacity},
            {"rename", &RandomEdits::rename},
            {"text", &RandomEdits::text},
            {"rasterize", &RandomEdits::rasterize},
            {"vector", &RandomEdits::vector},
            {"crop", &RandomEdits::crop},
            {"resize", &RandomEdits::resize},
            {"rotate", &RandomEdits::rotate},
            {"mirror", &RandomEdits::mirror},
            {"turn back", &RandomEdits::turnBack},
            {"import", &RandomEdits::import},
            {"clear", &RandomEdits::clear},
            {"transform", &RandomEdits::transform},
            {"drag a frame", &RandomEdits::dragFrame},
            {"drag a frame", &RandomEdits::dragFrame},
            {"select", &RandomEdits::select},
            {"undo", &RandomEdits::undo},
            {"redo", &RandomEdits::redo},
            {"save", &RandomEdits::save},
            {"save a drawing", &RandomEdits::saveDrawing},
            {"save a drawing", &RandomEdits::saveDrawing},
        };
        return all;
    }

    void begin()
    {
        // Small enough that comparing whole pictures after each step costs little. The lower layer
        // is opaque white and the upper one transparent.
        const QSize size(24, 16);
        QImage paper(size, QImage::Format_ARGB32_Premultiplied);
        paper.fill(Qt::white);
        QImage foil(size, QImage::Format_ARGB32_Premultiplied);
        foil.fill(Qt::transparent);
        const int id = m_manager.generateDocumentId();
        m_manager.slotSetImageList(id, LayerList(QList<QImage>{paper, foil}));
        m_document = m_manager.document(id);
        m_stack = m_document->undoStack();
        m_states.clear();
        // Sets the mark for "unchanged" that record() checks against from the first step on.
        save();
    }

    // The edits, as the panel and the tools make them.

    int number(int end) { return int(m_random.bounded(quint32(std::max(1, end)))); }
    LayerAdapter anyLayer() { return m_document->layer(number(m_document->layersCount())); }
    UndoStack* history() { return UndoStack::instance(); }

    /// Now and then larger than the canvas.
    QRect anyRect()
    {
        // One time in eight it covers the whole document and reaches up to 8 pixels beyond the
        // left, top and right edges and 3 beyond the bottom. Otherwise, with a width of 24, it
        // starts at -4 to 23 and is 1 to 24 wide, so it may stick out or miss the canvas
        // altogether.
        const QSize size = m_document->size();
        if (number(8) == 0)
            return m_document->rect().adjusted(-number(9), -number(9), number(9), 3);
        return {number(size.width() + 4) - 4, number(size.height() + 4) - 4,
                1 + number(size.width()), 1 + number(size.height())};
    }
    QImage anyImage(const QSize& size)
    {
        QImage image(size, QImage::Format_ARGB32_Premultiplied);
        static constexpr int ALPHAS[] = {255, 255, 128, 1, 0};
        const int alpha = ALPHAS[number(5)];
        // fill() writes the raw value, and this format wants colours already multiplied by alpha:
        // at alpha 128 a red of 200 is stored as 100.
        image.fill(qPremultiply(qRgba(number(256), number(256), number(256), alpha)));
        if (number(2)) image.setPixel(number(size.width()), number(size.height()), 0xff102030);
        return image;
    }

    void paint()
    {
        LayerAdapter layer = anyLayer();
        const QRect rect = anyRect();
        if (!layer.item()->showsTopLayer() || layer.isLocked() || layer.isTextLayer()) return;
        const QImage image = anyImage(rect.size());
        // Taken before the stroke is drawn, since it shows what a user sees while still drawing.
        // Afterwards the finished picture must be equal to it, pixel for pixel.
        const QImage preview = m_document->mergeWith(layer.item(), image, rect);
        history()->drawLayer(layer, image, rect);
        // The preview starts at the corner of rect, the document at its own. For a rect of 10 by
        // 10 at (-2, 3), the visible part begins at (0, 3) in the document and at (2, 0) in the
        // preview. Nothing is compared if the stroke misses the canvas.
        const QRect seen = rect & m_document->rect();
        if (seen.isValid() &&
            preview.copy(seen.translated(-rect.topLeft())) != m_document->merge(seen, true))
            m_error = "the stroke looked different before";
    }
    void add()
    {
        if (m_document->layersCount() < 8) m_manager.addLayer();
    }
    void remove()
    {
        // The last layer is left in place, as anyLayer() needs one to choose.
        if (m_document->layersCount() > 1) history()->removeLayer(anyLayer());
    }
    void clone()
    {
        const LayerAdapter layer = anyLayer();
        if (!layer.isGroup() && m_document->layersCount() < 8)
            m_manager.cloneLayer(layer.index(), -1);
    }
    void move()
    {
        const int from = number(m_document->layersCount());
        const int to = number(m_document->layersCount());
        if (from != to) history()->swapLayers(m_document->id(), to, from);
    }
    void group()
    {
        const int count = m_document->layersCount();
        if (count < 2) return;
        // Picks neighbours, at least two: with 4 layers and first at 1, last is 2 or 3.
        const int first = number(count - 1);
        const int last = first + 1 + number(count - first - 1);
        QList<int> indices(last - first + 1);
        std::iota(indices.begin(), indices.end(), first);
        const QImage before = m_document->merge(m_document->rect(), true);
        history()->groupLayers(m_document->id(), indices);
        // A frame that is open lands by this.
        if (!m_tool && !isAlike(m_document->merge(m_document->rect(), true), before))
            m_error = "grouped layers look different";
    }
    /// But for what each further step of blending rounds.
    static bool isAlike(const QImage& a, const QImage& b)
    {
        // Compares bytes, so each channel may be off by 8. Images of different size in memory are
        // not alike.
        constexpr int ROUNDED = 8;
        return std::equal(a.constBits(), a.constBits() + a.sizeInBytes(), b.constBits(),
                          b.constBits() + b.sizeInBytes(),
                          [](uchar x, uchar y) { return std::abs(x - y) <= ROUNDED; });
    }
    void ungroup()
    {
        const LayerAdapter layer = anyLayer();
        if (layer.isGroup()) history()->ungroupLayer(m_document->id(), layer.index());
    }
    void merge()
    {
        // Each layer is taken with a chance of one half, so the chosen ones need not be
        // neighbours.
        QList<int> indices;
        for (int i = 0; i < m_document->layersCount(); ++i)
            if (number(2)) indices.append(i);
        if (indices.size() > 1) m_document->mergeLayers(indices);
    }
    void lock()
    {
        const LayerAdapter layer = anyLayer();
        if (layer.isLocked()) {
            history()->unlockLayer(m_document->id(), layer.index());
        } else {
            history()->lockLayer(m_document->id(), layer.index());
        }
    }
    void hide()
    {
        const LayerAdapter layer = anyLayer();
        if (layer.isVisible()) {
            history()->offLayer(layer);
        } else {
            history()->onLayer(layer);
        }
    }
    void opacity()
    {
        // As a double, 0.29 * 100 is slightly less than 29, so this value shows whether a
        // percentage is cut off carelessly. At 0.0 a layer is invisible to the eye but still
        // counts as visible.
        static constexpr double VALUES[] = {1.0, 0.5, 0.29, 0.0};
        history()->changeLayerOpacity(anyLayer(), VALUES[number(4)]);
    }
    void rename() { history()->changeLayerName(anyLayer(), QString::number(number(100))); }
    void text()
    {
        const LayerAdapter layer = anyLayer();
        Text text;
        // The empty text is a case of its own, and the last one has two lines.
        static const char* const TEXTS[] = {"", "a", "Ag\nx"};
        text.setText(TEXTS[number(3)]);
        text.setPosition(anyRect().topLeft());
        text.setColor(number(2) ? Qt::red : Qt::darkGreen);
        if (!layer.isLocked()) history()->setText(m_document->id(), layer.index(), text);
    }
    void rasterize()
    {
        // Also called for layers without text and for locked ones.
        history()->rasterizeLayer(m_document->id(), number(m_document->layersCount()));
    }
    void vector()
    {
        const LayerAdapter layer = anyLayer();
        if (layer.isLocked() || layer.isTextLayer()) return;
        QPainterPath path(QPointF(number(20), number(20)));
        path.cubicTo(number(20), 3, number(20), 9, number(20), number(20));
        VectorLayer overlay;
        overlay.addNewPath(path);
        history()->drawLayerVector(layer, overlay.serealize(), m_document->rect());
    }
    // Nothing is scaled or moved, but the rectangle may reach beyond the canvas, so this can
    // enlarge it too.
    void crop() { modify(anyRect(), QTransform()); }
    void resize()
    {
        static constexpr double FACTORS[] = {0.5, 0.75, 1.5};
        const double factor = FACTORS[number(3)];
        modify(m_document->rect(), QTransform::fromScale(factor, factor));
    }
    void rotate()
    {
        const QSize size = m_document->size();
        // A quarter turn that ends at the corner, as the rotate tool makes it.
        QTransform turn;
        // The call made last acts first on a point: (x, y) turns to (-y, x) and is then moved
        // right by the height. At 24 by 16 the corner (0, 0) goes to (16, 0) and (24, 16) to (0,
        // 24), so the result fills 16 by 24 from the origin.
        turn.translate(size.height(), 0);
        turn.rotate(90);
        modify(m_document->rect(), turn);
    }
    /// Twice, or a whole turn: all is as before, also what lies beyond the edge.
    void turnBack()
    {
        // Otherwise the first turn would land an open frame, and that change would be taken for a
        // fault of the turning.
        putToolAway();
        const QByteArray before = contents();
        // 0 flips top to bottom and 1 left to right, twice each; 2 makes four quarter turns.
        const int way = number(3);
        for (int left = way == 2 ? 4 : 2; left > 0; --left) way == 2 ? rotate() : flip(way);
        if (contents() != before) m_error = difference("turned back", before, contents());
    }
    /// What all layers hold, wherever it lies: not texts, which become pixels.
    QByteArray contents() const
    {
        constexpr int FAR = 100;
        // Reaches 100 pixels past each edge, so pixels that lie outside the canvas count as well.
        const QRect area = m_document->rect().adjusted(-FAR, -FAR, FAR, FAR);
        QByteArray text;
        QTextStream out(&text);
        for (int i = 0; i < m_document->layersCount(); ++i) {
            const LayerGroup* item = m_document->item(i);
            out << item->name() << ' ' << item->opacity() << ' ' << item->isVisible() << '\n';
            for (const NormalLayer* layer : item->layers())
                out << "  " << layer->name() << ' ' << layer->opacity() << ' ' << layer->isVisible()
                    << layer->isLocked() << ' ' << hashOf(layer->dataForRect(area)) << '\n';
        }
        // The stream buffers, and the text is complete only after this.
        out.flush();
        return text;
    }
    void mirror() { flip(number(2)); }
    void flip(bool isHorizontal)
    {
        const QSize size = m_document->size();
        // x becomes width - x, or y becomes height - y. The shift brings the mirrored picture back
        // onto the canvas, so the size and the origin stay.
        modify(m_document->rect(), isHorizontal ? QTransform(-1, 0, 0, 1, size.width(), 0)
                                                : QTransform(1, 0, 0, -1, 0, size.height()));
    }
    void transform()
    {
        const LayerAdapter layer = m_document->selectedLayer();
        if (!layer.isVisible() || layer.isLocked()) return;
        QTransform way;
        // Moves by -6 to 5 pixels each way, and in half of the cases also turns by up to 89
        // degrees about the origin.
        way.translate(number(12) - 6, number(12) - 6);
        if (number(2)) way.rotate(number(90));
        m_manager.save(way, &m_chain);
    }
    /// One of the transform tools is taken up or goes on; whatever comes next meets what it has not
    /// landed yet.
    void dragFrame()
    {
        TransformTool* tool = m_tools[number(int(std::size(m_tools)))];
        // If the same tool is drawn again, it goes on with the frame it has open. A change of tool
        // first lets the old one land.
        if (tool != m_tool) {
            putToolAway();
            m_tool = tool;
            m_manager.setMouseEventListener(tool);
            tool->activate();
        }
        const auto send = [&](QEvent::Type type, void (TransformTool::*handler)(PaintMouseEvent&)) {
            const QPointF place(number(24), number(16));
            PaintMouseEvent event(
                QMouseEvent(type, place, place, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier));
            (tool->*handler)(event);
        };
        send(QEvent::MouseButtonPress, &TransformTool::mousePressEvent);
        send(QEvent::MouseMove, &TransformTool::mouseMovedEvent);
        send(QEvent::MouseButtonRelease, &TransformTool::mouseReleaseEvent);
        // In half of the cases the frame stays open for the next step. Even when it lands, the
        // tool remains in use.
        if (number(2)) tool->finishEdit();
    }
    /// As the host does before it leaves a document.
    void putToolAway()
    {
        // m_tool is cleared before deactivate() runs, so whatever that sets off already finds no
        // tool in use. Calling this without a tool is fine.
        if (TransformTool* tool = std::exchange(m_tool, nullptr)) tool->deactivate();
        m_manager.setMouseEventListener(nullptr);
    }
    void modify(const QRect& rect, const QTransform& transform)
    {
        putToolAway();
        // Measures the result before anything is changed. A width of 24 scaled by 1.5 gives 36 and
        // is allowed; scaled again it would be 54, and the edit is left out.
        const QSize size = transform.mapRect(rect).size();
        if (size.width() <= 48 && size.height() <= 48)
            m_manager.mutableCanvas()->modifyCanvas(rect, transform);
    }
    void import()
    {
        if (m_document->layersCount() > 7) return;
        const QRect first = anyRect();
        const QRect second = anyRect();
        history()->importLayers(
            m_document->id(), {{first, anyImage(first.size())}, {second, anyImage(second.size())}},
            QRect(number(8), number(8), 1, 1));
    }
    void clear()
    {
        const LayerAdapter layer = anyLayer();
        if (!layer.isLocked()) history()->clearLayer(m_document->id(), layer.index());
    }
    void select()
    {
        QList<int> places{anyLayer().index()};
        // The second place may be the same as the first, so a selection can name a layer twice.
        if (number(3) == 0) places.append(anyLayer().index());
        m_document->setChecked(places);
    }
    void undo()
    {
        // Goes back 0 to 3 steps; at the start of the history a further undo() does nothing.
        for (int count = number(4); count > 0; --count) m_stack->undo();
    }
    void redo()
    {
        for (int count = number(4); count > 0; --count) m_stack->redo();
    }

    /// As far as the document knows.
    void save()
    {
        // No file is written: the flag is reset and the state kept, so that record() can tell
        // whether a later "unchanged" is true.
        m_document->setChanged(false);
        m_saved = dump();
    }
    /// What has not changed since the last time comes out of the former file, which somebody may
    /// have damaged.
    void saveDrawing()
    {
        putToolAway();
        QFile former(drawingPath());
        if (number(4) == 0 && former.open(QIODevice::ReadWrite)) {
            // Opening for reading and writing creates a missing file. Its size is then 0,
            // number(0) gives 0, and the text goes to its start.
            former.seek(number(int(former.size())));
            former.write("somebody else");
            former.close();
        }
        m_error = savedAndOpened();
        // Saving has reset the changed flag, so the state to compare with has to move along.
        m_saved = dump();
    }

    // The checks.

    QByteArray dump() const { return stateOf(m_document); }

    QImage plainPicture() const
    {
        // Same format as the merged picture, because wrongPicture() asks for exact equality. Items
        // are drawn from index 0 upwards, the lowest first, and each group's opacity is applied
        // here since dataForRect() leaves it out.
        QImage picture(m_document->size(), QImage::Format_ARGB32_Premultiplied);
        picture.fill(0);
        QPainter painter(&picture);
        for (int i = 0; i < m_document->layersCount(); ++i) {
            const LayerGroup* item = m_document->item(i);
            if (!item->isVisible()) continue;
            painter.setOpacity(item->opacity());
            painter.drawImage(0, 0, item->dataForRect(m_document->rect()));
        }
        return picture;
    }

    QString wrongPicture()
    {
        // The first check asks the document itself, the second what reached the canvas through the
        // chain. If only the second fails, the layers are right but some changed area was not
        // passed on.
        const QImage expected = plainPicture();
        if (m_document->merge(m_document->rect(), true) != expected) return "the picture is stale";
        if (m_canvas.input() != expected) return "the canvas was not told";
        return {};
    }

    /// A drawing holds all that the document does.
    QString savedAndOpened()
    {
        const QString path = drawingPath();
        if (!m_manager.saveToFile(path)) return "it can't be saved";
        if (m_document->isChanged()) return "saving changed it";
        const QByteArray expected = dump() + locksAndShapes();
        // dump() and locksAndShapes() read m_document, so it points to the opened drawing for a
        // while. The earlier document is put back in the same statement that deletes the opened
        // one, before any return.
        TEDocument* saved = std::exchange(m_document, nullptr);
        const bool sound = m_manager.loadFromFile(path);
        m_document = m_manager.currentDocument();
        const QByteArray state = dump() + locksAndShapes();
        m_manager.deleteDocument(std::exchange(m_document, saved)->id());
        if (!sound) return "what was saved is damaged";
        return state == expected ? QString() : difference("opened", expected, state);
    }
    QString drawingPath() const { return m_folder.filePath("drawing.vrk"); }
    // Compared only after saving and opening; record() and replay() use dump() without it.
    QByteArray locksAndShapes() const
    {
        QByteArray text;
        for (int i = 0; i < m_document->layersCount(); ++i)
            for (const NormalLayer* layer : m_document->item(i)->layers())
                text += QByteArray(layer->isLocked() ? " locked" : " free") +
                        (layer->isVisibleVector() ? "" : " without shapes");
        return text;
    }

    QString record(const QString& edit)
    {
        // Taking the message also clears it, so it cannot turn up in a later step or run.
        const QString wrong = m_error.isEmpty() ? wrongPicture() : std::exchange(m_error, {});
        if (!wrong.isEmpty()) return edit + ": " + wrong;
        const int index = m_stack->index();
        const QByteArray state = dump();
        if (edit == "undo" || edit == "redo") {
            // A place can lack a state, for example when landing a frame and the edit itself added
            // two steps at once. Its first visit then stores one.
            if (m_states.contains(index) && m_states[index] != state)
                return difference(edit, m_states[index], state);
        }
        m_states[index] = state;
        // Undoing or redoing may lead back to the saved place. If the document then calls itself
        // unchanged, it must really equal what was saved.
        if (!m_document->isChanged() && state != m_saved)
            return difference(edit + ", which counts as saved", m_saved, state);
        return {};
    }

    template <class Move>
    QString replay(const QString& what, Move move, int end)
    {
        while (m_stack->index() != end) {
            // The stack's index points behind the last step done. Undo therefore takes back step
            // index - 1, while redo does step index; an end of 0 means undo.
            const QString step = m_stack->text(m_stack->index() - (end == 0 ? 1 : 0));
            // With the flag reset, each move has to set it again by itself. A step that leaves the
            // state as it was may leave the flag alone.
            m_document->setChanged(false);
            const QByteArray before = dump();
            move(m_stack);
            if (!m_document->isChanged() && dump() != before)
                return what + " \"" + step + "\": the document is not marked as changed";
            const QString wrong = wrongPicture();
            if (!wrong.isEmpty()) return what + " \"" + step + "\": " + wrong;
            const auto expected = m_states.constFind(m_stack->index());
            if (expected == m_states.constEnd()) continue;
            const QByteArray state = dump();
            if (state != *expected) return difference(what + " \"" + step + '"', *expected, state);
        }
        return {};
    }

    static QString difference(const QString& when, const QByteArray& expected,
                              const QByteArray& state)
    {
        return when + ": the document was\n" + expected + "\nand is now\n" + state;
    }

    // Members are destroyed in reverse order, so the tools go before the manager and the chain
    // they point to.
    Canvas m_canvas;
    VectorPaintChain m_chain;
    LayerMgr m_manager{nullptr};
    /// Locked and hidden layers say that they cannot be transformed.
    DialogAnswers m_answers;
    MoveTransformTool m_move{nullptr};
    ScaleTransformTool m_scale{nullptr};
    DistortionTransformTool m_distort{nullptr};
    TransformTool* const m_tools[3] = {&m_move, &m_scale, &m_distort};
    /// The one in use.
    TransformTool* m_tool = nullptr;
    // Belongs to m_manager, as its undo stack does to the document; both are set anew by begin().
    TEDocument* m_document = nullptr;
    QUndoStack* m_stack = nullptr;
    QRandomGenerator m_random;
    // Dumps by the index of the undo stack, with gaps where no step of the sequence stopped.
    QMap<int, QByteArray> m_states;
    QByteArray m_saved;
    // Kept for all runs of this object, so a drawing from an earlier run may still lie there when
    // saveDrawing() looks for a former file.
    QTemporaryDir m_folder;
    QString m_error;
};
