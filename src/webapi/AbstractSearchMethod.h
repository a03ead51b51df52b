#pragma once

#include "webapi/AbstractApiMethod.h"

/// Searches for items by a word. A cursor walks through those found: call first() after each
/// answer.
class AbstractSearchMethod : public AbstractApiMethod
{
public:
    using AbstractApiMethod::AbstractApiMethod;

    void setKeyWord(const QString& word) { setParam("keyword", word); }

    void first() { m_cursor = 0; }
    void next() { ++m_cursor; }
    bool atEnd() const { return m_cursor == elements(result()).size(); }

    QString version() const { return field("version"); }
    QString uuid() const { return field("uuid"); }
    QString name() const { return field("name"); }

private:
    QString field(const QString& name) const
    {
        return elements(result()).value(m_cursor).toMap().value(name).toString();
    }

    int m_cursor = 0;
};
