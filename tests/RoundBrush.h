#pragma once

#include "canvas/AbstractEventListener.h"
#include "canvas/CanvasTool.h"
#include "canvas/GlobalSettings.h"
#include "canvas/PaintChain.h"
#include "canvas/PaintMouseEvent.h"
#include "canvas/ToolHandler.h"
#include "canvas/Visualiser.h"

#include <QPainter>

/// A plain round brush for tests, benchmarks and developer programs. Like the program's own brushes
/// it previews the stroke while the button is down and commits it once, on release.
class RoundBrush : public CanvasTool, public AbstractEventListener, public Visualiser
{
public:
    static inline const QString UUID = "round brush";

    explicit RoundBrush(QObject* parent)
        : CanvasTool(parent)
    {
    }

    QString toolName() const override { return "Round Brush"; }
    QPixmap toolIcon() const override { return QPixmap(); }
    QString uuid() const override { return UUID; }
    QString category() const override { return "Painting tools"; }

    void setup(ToolHandler* handler) override
    {
        handler->registerTool(UUID, this, true);
        handler->registerEventEndPoint(UUID, this);
        handler->wantDraw(UUID, this);
        handler->wantVisualize(UUID, this);
    }

    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    void setVisualisationCanvas(PaintChain* canvas) override { m_preview = canvas; }
    void onDeactivate() override
    {
        if (isPainting()) finish();
    }

    void mousePressEvent(PaintMouseEvent& event) override
    {
        beginPainting();
        if (m_stroke.size() != m_canvas->documentRect().size()) {
            m_stroke = QImage(m_canvas->documentRect().size(), QImage::Format_ARGB32_Premultiplied);
            m_stroke.fill(Qt::transparent);
        }
        m_color = event.button() == Qt::RightButton ? globalSettings()->backgroundColor()
                                                    : globalSettings()->foregroundColor();
        m_last = event.posF();
        drawTo(event.posF());
        event.accept();
    }

    void mouseMovedEvent(PaintMouseEvent& event) override
    {
        if (isPainting()) drawTo(event.posF());
        event.accept();
    }

    void mouseReleaseEvent(PaintMouseEvent& event) override
    {
        if (isPainting()) finish();
        event.accept();
    }

    int m_width = 50;

private:
    void drawTo(const QPointF& pos)
    {
        QPainter painter(&m_stroke);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(m_color, m_width, Qt::SolidLine, Qt::RoundCap));
        const QPointF centre(0.5, 0.5);
        if (pos == m_last) {
            painter.drawPoint(pos + centre);
        } else {
            painter.drawLine(m_last + centre, pos + centre);
        }
        const int margin = m_width / 2 + 2;
        const QRect changed = QRectF(m_last, pos)
                                  .normalized()
                                  .adjusted(-margin, -margin, margin, margin)
                                  .toAlignedRect() &
                              m_stroke.rect();
        m_last = pos;
        m_strokeRect |= changed;
        submit(m_preview, changed);
        m_preview->updateChain();
    }

    void submit(PaintChain* chain, const QRect& rect)
    {
        if (rect.isEmpty()) return;
        QImage image = chain->topTarget().copy(rect);
        QPainter(&image).drawImage(QPoint(0, 0), m_stroke, rect);
        chain->commit(image, rect);
    }

    void finish()
    {
        submit(m_canvas, m_strokeRect);
        finishPainting();
        QPainter painter(&m_stroke);
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        painter.fillRect(m_strokeRect, Qt::transparent);
        m_strokeRect = QRect();
    }

    PaintChain* m_canvas = nullptr;
    PaintChain* m_preview = nullptr;
    QImage m_stroke;
    QRect m_strokeRect;
    QColor m_color;
    QPointF m_last;
};
