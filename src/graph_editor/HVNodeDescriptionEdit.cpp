#include "graph_editor/HVNodeDescriptionEdit.h"

#include <QDesktopServices>
#include <QMouseEvent>

HVNodeDescriptionEdit::HVNodeDescriptionEdit(QWidget* parent)
    : QTextEdit(parent)
{
    setReadOnly(true);
    setAccessibleName(tr("Description"));
    document()->setDefaultStyleSheet(
        "a:link { text-decoration: underline; color: rgb(150,150,150); }");
    viewport()->setMouseTracking(true);
}

void HVNodeDescriptionEdit::showHelp(const HVUtils::HelpItem* item)
{
    if (!item) return;
    QStringList links;
    for (const HVUtils::HelpLink& link : item->links)
        links.append("<a href='" + link.url.toString() + "'>" + link.caption + "</a>");
    QString html = "<h3>" + item->title + "</h3>" + item->text;
    if (!links.isEmpty()) html += "<h4>Links<p>" + links.join(", ") + "</p></h4>";
    setHtml(html);
}

void HVNodeDescriptionEdit::mousePressEvent(QMouseEvent* event)
{
    const QString link = anchorAt(event->position().toPoint());
    if (!link.isEmpty()) QDesktopServices::openUrl(QUrl(link));
}

void HVNodeDescriptionEdit::mouseMoveEvent(QMouseEvent* event)
{
    if (anchorAt(event->position().toPoint()).isEmpty())
        viewport()->unsetCursor();
    else
        viewport()->setCursor(Qt::PointingHandCursor);
}
