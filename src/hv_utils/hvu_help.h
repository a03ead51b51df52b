#pragma once

#include <QList>
#include <QString>
#include <QUrl>

namespace HVUtils {

/// A caption that leads to a web page.
struct HelpLink
{
    HelpLink(const QString& caption, const QUrl& url)
        : caption(caption)
        , url(url)
    {
    }

    QString caption;
    QUrl url;

    bool operator==(const HelpLink&) const = default;
};

/// What the help panels show about a node, a terminal or a parameter: a heading, a text that may be
/// HTML, and links. An item without any of them stands for "no help".
struct HelpItem
{
    QString title;
    QString text;
    QList<HelpLink> links;

    bool isEmpty() const { return title.isEmpty() && text.isEmpty() && links.isEmpty(); }
    bool operator==(const HelpItem&) const = default;
};

} // namespace HVUtils
