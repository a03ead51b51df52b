#pragma once

#include "webapi/AbstractDownloadMethod.h"

/// Gets the record of an item with what only a download tells.
class AbstractItemDownloadMethod : public AbstractDownloadMethod
{
public:
    using AbstractDownloadMethod::AbstractDownloadMethod;

    int userID() const { return field("user_id").toInt(); }
    int views() const { return field("views").toInt(); }
    QDateTime createdAt() const { return field("created_at").toDateTime(); }
    QString createdBy() const { return field("created_by").toString(); }
};
