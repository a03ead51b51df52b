#pragma once

#include "webapi/AbstractApiMethod.h"

/// Gets the record of a language extension.
class AbstractNLPDownloadMethod : public AbstractApiMethod
{
    Q_OBJECT

public:
    using AbstractApiMethod::AbstractApiMethod;

    bool isSuccess() const { return hasMember(RECORD); }
    QString nlpType() const { return member(RECORD, "nlp_type").toString(); }
    QString supportedLanguage() const { return member(RECORD, "supported_language").toString(); }
    QString version() const { return member(RECORD, "version").toString(); }
    QString userId() const { return member(RECORD, "user_id").toString(); }
    QString id() const { return member(RECORD, "id").toString(); }
    QString uuid() const { return member(RECORD, "uuid").toString(); }
    QString name() const { return member(RECORD, "name").toString(); }
    QDateTime createdAt() const { return member(RECORD, "created_at").toDateTime(); }

private:
    static constexpr char RECORD[] = "nlp_extension";
};
