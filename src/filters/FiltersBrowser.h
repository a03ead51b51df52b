#pragma once

#include <QAction>
#include <QPointer>
#include <QWidget>

class QComboBox;
class QLabel;
class QPushButton;
class QTextEdit;

/// The page on which the user looks for a filter: a group, a filter of it, its description and a
/// small picture of what it does. Apply uses it, and so does dragging the picture onto the canvas.
class FiltersBrowser : public QWidget
{
    Q_OBJECT

public:
    explicit FiltersBrowser(QWidget* parent = nullptr);

    /// Groups appear in the order in which they get their first filter. Within one, a filter is
    /// known by its text.
    void addFilter(const QString& group, QAction* action);
    void clearAll();
    /// The chosen filter, or null.
    QAction* currentAction() const;
    /// A null image leaves the place empty.
    void setPreviewImage(const QImage& image);
    void setDownloadOffered(bool offered);
    /// While a filter works, nothing can be chosen.
    void setBlockedForUser(bool blocked);

signals:
    /// The user has chosen another one.
    void filterSelected(QAction* action);
    void filterActivated(QAction* action);
    void requestUpdateFilters();
    void shown();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    struct Filter
    {
        QString group;
        QString text;
        /// Its tool may make its actions anew.
        QPointer<QAction> action;
    };

    QAction* find(const QString& group, const QString& text) const;
    void showGroup();
    void showFilter();
    void dragFilter(const QPoint& from);

    QComboBox* m_groups;
    QComboBox* m_filters;
    QLabel* m_preview;
    QTextEdit* m_description;
    QPushButton* m_apply;
    QPushButton* m_download;
    QList<Filter> m_entries;
    /// What had the focus when the page was blocked.
    QPointer<QWidget> m_focus;
};
