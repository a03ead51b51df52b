#include "app/HelpBrowser.h"

#include <QHelpEngine>

HelpBrowser::HelpBrowser(QWidget* parent, const QHelpEngine* engine)
    : QTextBrowser(parent)
    , m_engine(engine)
{
    setOpenLinks(false);
}

QVariant HelpBrowser::loadResource(int type, const QUrl& url)
{
    const QByteArray data = m_engine->fileData(url.adjusted(QUrl::RemoveFragment));
    if (type == QTextDocument::ImageResource) return data;
    // Up to a zero byte, if there is one.
    return QString::fromUtf8(data.constData());
}
