#include "webapi/ApiInteractor.h"

#include "webapi/AbstractApiMethod.h"
#include "webapi/ApiSettings.h"
#include "webapi/ShippedCatalogue.h"

ApiInteractor::ApiInteractor(const QString& baseUrl, bool, QObject* parent)
    : QThread(parent)
    , m_baseUrl(baseUrl)
{
    // A redirect could send tokens and passwords to any address.
    m_manager.setRedirectPolicy(QNetworkRequest::ManualRedirectPolicy);
}

void ApiInteractor::executeMethod(AbstractApiMethod* method)
{
    if (m_baseUrl.isEmpty()) {
        const QVariant refusal = QVariantMap{{"errors", tr("No server is set that could answer.")}};
        const QVariant answer =
            ApiSettings::hasServer() ? QVariant() : ShippedCatalogue::instance().answer(*method);
        method->setAnswer(answer.isValid() ? answer : refusal);
        return;
    }
    const QByteArray body = method->data();
    QNetworkRequest* request = method->request();
    request->setUrl(QUrl(m_baseUrl + method->methodName()));
    request->setRawHeader("Connection", "keep-alive");
    // The header has no place in HTTP/2.
    request->setAttribute(QNetworkRequest::Http2AllowedAttribute, false);
    request->setHeader(QNetworkRequest::ContentLengthHeader, body.size());
    method->setReply(m_manager.post(*request, body));
}
