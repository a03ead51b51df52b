#pragma once

#include <QHash>
#include <QScrollArea>

/// Keeps a page of settings for each tool and shows one of them at a time. Only its page widget is
/// ever on the screen, in the settings popup.
class ToolWidgetsContainer : public QScrollArea
{
    Q_OBJECT

public:
    explicit ToolWidgetsContainer(QWidget* parent = nullptr);

    QWidget* pageWidget() const { return m_pageWidget; }
    void addWidget(const QString& uuid, QWidget* widget);
    void addTitle(const QString& uuid, const QString& title);
    /// Null shows no page.
    void showWidget(QWidget* widget);

public slots:
    /// Shows a tool's page, or hides it when it is the current one.
    void showWidget(const QString& uuid, bool show = true);

signals:
    void widgetShown(bool show);
    void titleChanged(QString title);

private:
    QWidget* m_pageWidget;
    QHash<QString, QWidget*> m_pages;
    QHash<QString, QString> m_titles;
    QString m_currentUuid;
};
