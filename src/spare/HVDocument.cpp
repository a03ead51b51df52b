#include "spare/HVDocument.h"

#include "spare/HVDocumentEditor.h"

#include <QPainter>
#include <QResizeEvent>

HVDocument::HVDocument(HVDocumentEditor* editor)
    : HVDocument(Pixmap, editor)
{
}

HVDocument::HVDocument(Type type, HVDocumentEditor* editor)
    : QObject(editor)
    , m_type(type)
{
}

HVDocumentEditor* HVDocument::editor() const
{
    return qobject_cast<HVDocumentEditor*>(parent());
}

void HVDocument::updateEditor()
{
    if (HVDocumentEditor* editor = this->editor()) editor->update();
}

void HVDocument::setType(Type type)
{
    if (type == m_type) return;
    m_widget = nullptr;
    m_type = type;
    emit typeChanged(type);
    updateEditor();
}

void HVDocument::setWidget(QWidget* widget)
{
    if (widget == m_widget) return;
    m_widget = nullptr;
    setType(Widget);
    m_widget = widget;
    if (!widget) return;
    widget->setParent(editor());
    widget->show();
    if (!editor()) return;
    updateEditor();
    widget->setGeometry(editor()->documentRect());
}

void HVDocument::setPixmap(const QPixmap& pixmap)
{
    m_pixmap = pixmap;
    setType(Pixmap);
    updateEditor();
}

void HVDocument::setEditor(HVDocumentEditor* editor)
{
    setParent(editor);
    if (m_widget) m_widget->setParent(editor);
    if (!editor) return;
    updateEditor();
    if (m_widget) m_widget->setGeometry(editor->documentRect());
}

void HVDocument::render(QPainter* painter, const QRect& rect)
{
    if (m_type != Pixmap) {
        if (m_widget) m_widget->setGeometry(rect);
        return;
    }
    const QSize size = m_pixmap.size().scaled(rect.size(), Qt::KeepAspectRatio);
    const QPoint centre((rect.left() + rect.right()) / 2, (rect.top() + rect.bottom()) / 2);
    const QPoint half(qRound(size.width() / 2.0), qRound(size.height() / 2.0));
    painter->drawPixmap(QRect(centre - half, size), m_pixmap);
}

void HVDocument::resizeEvent(QResizeEvent* event)
{
    if (m_widget) m_widget->resize(event->size());
    updateEditor();
}
