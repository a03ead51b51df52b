#pragma once

#include <QWidget>

class DockWidgetTitleBar;
class QAction;
class QLabel;
class QVBoxLayout;
class TitleToolBar;

/// Shows the active tool's settings: as a popup with a caption, or as a window that stays on top.
class SettingsWindowPopup : public QWidget
{
    Q_OBJECT

public:
    explicit SettingsWindowPopup(QWidget* parent = nullptr);

    bool isPopup() const { return m_isPopup; }
    /// The widget under the caption.
    void setPlaceHolder(QWidget* widget);
    /// Moves the popup there, or as near as the screen allows.
    void openAt(const QPoint& topLeft);

public slots:
    void switchHint(bool popup);
    void onTitleChange(const QString& title);

signals:
    void nowPopup();

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void styleTitle();
    void updateDockAction();
    /// As high as the page needs.
    void fitHeight();

    QVBoxLayout* m_layout;
    TitleToolBar* m_headerBar;
    bool m_isPopup = true;
    DockWidgetTitleBar* m_titleBar;
    QAction* m_dockAction;
    QLabel* m_titleLabel;
};
