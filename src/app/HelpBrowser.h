#pragma once

#include <QTextBrowser>

class QHelpEngine;

/// Shows pages of a help collection. Everything a page refers to comes out of the collection too;
/// links are only reported.
class HelpBrowser : public QTextBrowser
{
    Q_OBJECT

public:
    HelpBrowser(QWidget* parent, const QHelpEngine* engine);

    QVariant loadResource(int type, const QUrl& url) override;

protected:
    void doSetSource(const QUrl& url, QTextDocument::ResourceType type) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    const QHelpEngine* m_engine;
};
