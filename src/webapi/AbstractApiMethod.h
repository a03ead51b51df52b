#pragma once

#include "webapi/ApiParam.h"

#include <QBuffer>
#include <QMap>
#include <QNetworkReply>
#include <QNetworkRequest>
#include <QPointer>
#include <QVariant>

/// A call of a server: its parameters, and the answer once finished() has come. A call can be
/// posted again and again, by any interactor. It keeps its parameters, and only its latest post
/// counts.
class AbstractApiMethod : public QObject
{
    Q_OBJECT

public:
    explicit AbstractApiMethod(QObject* parent = nullptr);

    /// The call's path below the server's address.
    virtual QString methodName() const = 0;

    const QMap<QString, ApiParam>& params() const { return m_params; }
    QNetworkRequest* request() { return &m_networkRequest; }
    /// The body as a form or as parts, by switchMultiPart().
    QByteArray data() const;
    QIODevice* dataDevice();
    QByteArray prepareFormUrlEncoded() const;
    QByteArray prepareMultipartFormData() const;
    void switchMultiPart(bool on);

    /// Waits for this reply instead of the last one, which ends.
    void setReply(QNetworkReply* reply);
    /// Takes an answer that needs no server; finished() comes from the event loop all the same.
    void setAnswer(const QVariant& answer);
    /// Reads the reply, if there is one, and emits finished().
    void finish();

    /// The latest answer: maps, lists and texts.
    const QVariant& result() const { return m_result; }
    /// True when the latest post brought no answer that can be used.
    bool failed() const { return !errorText().isEmpty(); }
    /// Why, for the user to read. It may be the server's own words: show it as plain text.
    QString errorText() const;

signals:
    void finished();
    void uploadProgress(qint64 bytesSent, qint64 bytesTotal);
    void downloadProgress(qint64 bytesReceived, qint64 bytesTotal);

protected:
    void setParam(const QString& name, const ApiParam& param) { m_params.insert(name, param); }
    void removeParam(const QString& name) { m_params.remove(name); }
    /// A parameter as text.
    QString param(const QString& name) const;

    /// A member of the answer, or of a record in it. It is invalid where there is none.
    QVariant member(const QString& name) const;
    QVariant member(const QString& record, const QString& name) const;
    /// True unless the member is missing, null or an empty text.
    bool hasMember(const QString& name) const;
    /// The elements of a list; a text has none.
    static QVariantList elements(const QVariant& value);
    /// The lines "field: message" of a refused upload.
    QStringList errorLines() const;

private:
    void readPart();
    void readReply();

    QMap<QString, ApiParam> m_params;
    QNetworkRequest m_networkRequest;
    QPointer<QNetworkReply> m_reply;
    /// What has come of it.
    QByteArray m_answer;
    QVariant m_result;
    QString m_failure;
    bool m_multiPart = false;
    QString m_boundary;
    QBuffer m_buffer;
    int m_post = 0;
};
