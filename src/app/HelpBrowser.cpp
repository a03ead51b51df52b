#include "app/HelpBrowser.h"

#include <QHelpEngine>

namespace {

constexpr int MARGIN = 24;
/// Longer lines are hard to read.
constexpr int MAX_WIDTH = 860 + 2 * MARGIN;

} // namespace

HelpBrowser::HelpBrowser(QWidget* parent, const QHelpEngine* engine)
    : QTextBrowser(parent)
    , m_engine(engine)
{
    setAccessibleName(tr("Page"));
    setOpenLinks(false);
    setLineWrapMode(FixedPixelWidth);
}

void HelpBrowser::doSetSource(const QUrl& url, QTextDocument::ResourceType type)
{
    QTextBrowser::doSetSource(url, type);
    document()->setDocumentMargin(MARGIN);
}

void HelpBrowser::resizeEvent(QResizeEvent* event)
{
    setLineWrapColumnOrWidth(qMin(viewport()->width(), MAX_WIDTH));
    QTextBrowser::resizeEvent(event);
}

QVariant HelpBrowser::loadResource(int type, const QUrl& url)
{
    const QUrl file = source().resolved(url).adjusted(QUrl::RemoveFragment);
    const QByteArray data = m_engine->fileData(file);
    if (type == QTextDocument::ImageResource) return data;
    // Up to a zero byte, if there is one.
    return QString::fromUtf8(data.constData());
}
