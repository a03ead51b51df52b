#pragma once

#include <QObject>
#include <QPixmap>
#include <QPointer>
#include <QWidget>

class HVDocumentEditor;
class QPainter;
class QResizeEvent;

/// The page of a document editor: a picture or a widget. It belongs to the editor, and so does the
/// widget while it is shown there.
class HVDocument : public QObject
{
    Q_OBJECT

public:
    enum Type { Widget = 0, Pixmap = 1 };
    Q_ENUM(Type)

    explicit HVDocument(HVDocumentEditor* editor = nullptr);
    explicit HVDocument(Type type, HVDocumentEditor* editor = nullptr);

    Type type() const { return m_type; }
    QWidget* widget() const { return m_widget; }
    HVDocumentEditor* editor() const;

    /// Both change the type as well.
    void setWidget(QWidget* widget);
    void setPixmap(const QPixmap& pixmap);
    void setEditor(HVDocumentEditor* editor);

    /// Paints the picture as large as fits into the rectangle, or puts the widget there.
    virtual void render(QPainter* painter, const QRect& rect);
    /// The editor tells the new size of the page.
    void resizeEvent(QResizeEvent* event);

public slots:
    /// The widget of another type stays where it is, but is no longer the page.
    virtual void setType(HVDocument::Type type);

signals:
    void typeChanged(HVDocument::Type type);

private:
    void updateEditor();

    Type m_type;
    QPointer<QWidget> m_widget;
    QPixmap m_pixmap;
};
