#include "spare/HVDocumentEditor.h"

#include "spare/HVDocumentEditorTitleBar.h"
#include "style/HVStyleValues.h"

#include <QApplication>
#include <QResizeEvent>
#include <QVBoxLayout>

using namespace HVStyleValues;

HVDocumentEditor::HVDocumentEditor(HVDocument* document, QWidget* parent)
    : QWidget(parent)
    , m_document(document ? document : new HVDocument(this))
    , m_titleBar(new HVDocumentEditorTitleBar(this))
{
    m_document->setEditor(this);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_titleBar);
    layout->addStretch(1);

    using Bar = HVDocumentEditorTitleBar;
    connect(m_titleBar, &Bar::helpRequested, this, &HVDocumentEditor::helpRequested);
    connect(m_titleBar, &Bar::maximizeRequested, this, &HVDocumentEditor::maximizeRequested);
    connect(m_titleBar, &Bar::closeRequested, this, &HVDocumentEditor::closeRequested);
    connect(m_titleBar, &Bar::typeChangeRequested, this, &HVDocumentEditor::typeChangeRequested);
    connect(qApp, &QApplication::focusChanged, this, [this] { update(); });
}

QRect HVDocumentEditor::documentRect() const
{
    return corners(2, m_titleBar->height() + 2, width() - 3, height() - 3);
}

void HVDocumentEditor::setMaximized(bool maximized)
{
    m_titleBar->setMaximized(maximized);
}

QSize HVDocumentEditor::sizeHint() const
{
    return HVStyleConfig::instance()->value<QSize>("HVDocumentEditor.sizeHint");
}

QSize HVDocumentEditor::minimumSizeHint() const
{
    return HVStyleConfig::instance()->value<QSize>("HVDocumentEditor.minimumSizeHint");
}

void HVDocumentEditor::resizeEvent(QResizeEvent* event)
{
    const QSize size = documentRect().size();
    const bool isFirst = event->oldSize() == QSize(0, 0);
    const QSize old = isFirst ? QSize(-1, -1) : size + event->oldSize() - event->size();
    QResizeEvent pageEvent(size, old);
    m_document->resizeEvent(&pageEvent);
}

bool HVDocumentEditor::hasFocusInside() const
{
    const QWidget* focus = QApplication::focusWidget();
    return focus && window() == QApplication::activeWindow() && focus != this &&
           isAncestorOf(focus);
}

void HVDocumentEditor::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QRect page = documentRect();
    if (hasFocusInside()) {
        const auto [left, top, right, bottom] = edges(page);
        painter.setPen(pen("HVDocumentEditor.borderPen"));
        painter.drawRect(QRectF(left - 2, top - 2, right - left + 4, bottom - top + 4));
        painter.setPen(pen("HVDocumentEditor.borderPen2"));
        painter.drawRect(QRectF(left - 1, top - 1, right - left + 2, bottom - top + 2));
    }
    m_document->render(&painter, page);
}
