#pragma once

#include "spare/HVDocument.h"

class HVDocumentEditorTitleBar;

/// A page under a title bar of its own, with a frame while the keyboard focus is inside. It tells
/// what the user asks for; its owner does it. The program shows its documents in PaintCanvas.
class HVDocumentEditor : public QWidget
{
    Q_OBJECT

public:
    /// Takes the document, or makes an empty picture.
    explicit HVDocumentEditor(HVDocument* document = nullptr, QWidget* parent = nullptr);

    HVDocument* document() const { return m_document; }
    /// Where the page is.
    QRect documentRect() const;
    void setType(HVDocument::Type type) { m_document->setType(type); }
    void setMaximized(bool maximized);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

signals:
    void helpRequested();
    void maximizeRequested();
    void closeRequested();
    void typeChangeRequested(HVDocument::Type type);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    bool hasFocusInside() const;

    HVDocument* m_document;
    HVDocumentEditorTitleBar* m_titleBar;
};
