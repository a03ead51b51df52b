#pragma once

#include "spare/HVDocument.h"
#include "widgets/HVTitleBarButton.h"

class HVDocumentEditor;
class QBoxLayout;
class QComboBox;
class QFrame;

/// The title bar of a document editor: what kind of page it shows, and buttons on the right.
class HVDocumentEditorTitleBar : public QWidget
{
    Q_OBJECT

public:
    explicit HVDocumentEditorTitleBar(HVDocumentEditor* editor);

    /// The button says what it will do: enlarge the editor or make it small again.
    void setMaximized(bool maximized);
    void setType(HVDocument::Type) {}
    QFrame* addSeparator();

    QSize sizeHint() const override;

signals:
    void helpRequested();
    void maximizeRequested();
    void closeRequested();
    void typeChangeRequested(HVDocument::Type type);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private slots:
    void comboBoxChanged();

private:
    void placeButtons();

    HVTitleBarButton m_helpButton;
    HVTitleBarButton m_maximizeButton;
    HVTitleBarButton m_closeButton;
    QComboBox* m_comboBox;
    QBoxLayout* m_layout;
};
