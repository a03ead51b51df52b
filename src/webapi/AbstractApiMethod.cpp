/*
 * Builds the body of a web API request, watches the reply, and turns it into a result or a reason
 * for failure. Parameters are encoded by data() in the form that switchMultiPart() has chosen.
 * setReply() then follows the network reply, while setAnswer() stands in with a ready result. Both
 * lead to finish() through the event loop, and a post number keeps outdated calls from having any
 * effect.
 */
#include "webapi/AbstractApiMethod.h"

#include "hv_utils/hvu_variant.h"
#include "webapi/ApiSettings.h"
#include "webapi/Json.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QUrl>

namespace {

/// In bytes. One without end would fill the memory.
constexpr qsizetype LONGEST_ANSWER = 256 << 20;

/// Why a reply is no answer; empty when it is one.
QString failureOf(const QNetworkReply& reply, bool isReadable)
{
    // Is 0 when no HTTP answer came at all; the network error further down then tells why.
    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    const QString reason = reply.attribute(QNetworkRequest::HttpReasonPhraseAttribute).toString();
    // Redirects are not followed: tokens would travel to the new address.
    if (status != 0 && status / 100 != 2)
        return AbstractApiMethod::tr("The server answers: %1")
            .arg(QString::number(status) + ' ' + reason);
    // This comes from readPart() giving up. A reply that is replaced is aborted too, but
    // setReply() disconnects it first.
    if (reply.error() == QNetworkReply::OperationCanceledError)
        return AbstractApiMethod::tr("The server's answer is too long.");
    if (reply.error() != QNetworkReply::NoError) return reply.errorString();
    return isReadable ? QString() : AbstractApiMethod::tr("The server's answer cannot be read.");
}

} // namespace

AbstractApiMethod::AbstractApiMethod(QObject* parent)
    : QObject(parent)
{
    // Set as ordinary parameters, so both body forms carry them.
    setParam("secret_token", ApiSettings::secretToken());
    setParam("app_token", ApiSettings::appToken());
    switchMultiPart(false);
}

QByteArray AbstractApiMethod::data() const
{
    return m_multiPart ? prepareMultipartFormData() : prepareFormUrlEncoded();
}

QIODevice* AbstractApiMethod::dataDevice()
{
    // QBuffer refuses new data while it is open. The device belongs to this object and is filled
    // anew at each call, so an earlier upload must be done with it.
    m_buffer.close();
    m_buffer.setData(data());
    m_buffer.open(QIODevice::ReadOnly);
    return &m_buffer;
}

QByteArray AbstractApiMethod::prepareFormUrlEncoded() const
{
    QByteArray body;
    for (const auto& [name, param] : m_params.asKeyValueRange()) {
        if (!body.isEmpty()) body += '&';
        // Servers expect each byte as a character of its own, and nothing after a zero.
        const QString text = QString::fromLatin1(param.value.constData());
        // The value's bytes are encoded twice: an é held as the bytes C3 A9 turns into two
        // characters and is sent as %C3%83%C2%A9. Names are not escaped and must need no escaping.
        body += name.toUtf8() + '=' + text.toUtf8().toPercentEncoding();
    }
    return body;
}

QByteArray AbstractApiMethod::prepareMultipartFormData() const
{
    // In the body each boundary has two more hyphens in front than in the header, and the last one
    // has two behind it as well.
    const QByteArray boundary = "--" + m_boundary.toLatin1();
    QByteArray body;
    for (const auto& [key, param] : m_params.asKeyValueRange()) {
        const QByteArray name = '"' + key.toLatin1() + '"';
        body += boundary + "\r\nContent-Disposition: form-data; name=" + name;
        if (param.contentType != ApiParam::PLAIN_TEXT)
            body += "; filename=" + name + "\r\nContent-Type: " + param.contentType.toLatin1();
        // Unlike in the other form, the value goes in unchanged, zero bytes included.
        body += "\r\n\r\n" + param.value + "\r\n";
    }
    return body + boundary + "--\r\n";
}

// Keeps the flag that data() follows and the content type in step; the server could not read the
// body if they differed.
void AbstractApiMethod::switchMultiPart(bool on)
{
    m_multiPart = on;
    QString type = "application/x-www-form-urlencoded";
    if (on) {
        const QByteArray now = QDateTime::currentDateTime().toString(Qt::ISODate).toUtf8();
        const QByteArray digest = QCryptographicHash::hash(now, QCryptographicHash::Md5).toHex();
        // 27 hyphens and the 32 hex digits of the digest, 59 characters in all.
        m_boundary = QString(27, '-') + digest;
        type = "multipart/form-data; boundary=" + m_boundary;
    }
    m_networkRequest.setHeader(QNetworkRequest::ContentTypeHeader, type);
}

void AbstractApiMethod::setReply(QNetworkReply* reply)
{
    if (m_reply && m_reply != reply) {
        // Before abort(), which sends finished() at once and would otherwise report the old reply
        // as this one's end.
        m_reply->disconnect(this);
        m_reply->abort();
        m_reply->deleteLater();
    }
    m_reply = reply;
    m_answer.clear();
    // Counted up even for a null reply. If the end of post 3 is still queued when this makes it 4,
    // the number it captured no longer fits and it does nothing.
    ++m_post;
    if (!reply) return;
    connect(reply, &QNetworkReply::uploadProgress, this, &AbstractApiMethod::uploadProgress);
    connect(reply, &QNetworkReply::downloadProgress, this, &AbstractApiMethod::downloadProgress);
    connect(reply, &QNetworkReply::readyRead, this, &AbstractApiMethod::readPart);
    // Later, as whoever hears finished() may post again or destroy the interactor with its replies.
    connect(
        reply, &QNetworkReply::finished, this,
        [this, post = m_post] {
            if (post == m_post && m_reply) finish();
        },
        Qt::QueuedConnection);
}

void AbstractApiMethod::setAnswer(const QVariant& answer)
{
    // Drops a reply still under way and takes a new number, which the call queued below captures.
    setReply(nullptr);
    m_result = answer;
    m_failure.clear();
    const auto finishThis = [this, post = m_post] {
        if (post == m_post) finish();
    };
    // Queued, so that finished() comes after the caller has returned, just as with a network
    // reply.
    QMetaObject::invokeMethod(this, finishThis, Qt::QueuedConnection);
}

void AbstractApiMethod::finish()
{
    if (m_reply) readReply();
    // Has to stay last, as a listener may post again or destroy this object.
    emit finished();
}

/// Counts the answer as it comes: only reading shows how long a compressed one is.
void AbstractApiMethod::readPart()
{
    m_answer += m_reply->readAll();
    // Exactly 256 MiB still passes. Beyond that the part read so far is thrown away, and the abort
    // leads to finish() with a cancelled reply.
    if (m_answer.size() <= LONGEST_ANSWER) return;
    m_answer.clear();
    m_reply->abort();
}

void AbstractApiMethod::readReply()
{
    // Fetches what came after the last readyRead. An aborted reply is closed and has nothing more
    // to give.
    if (m_reply->isOpen()) readPart();
    const QString answer = QString::fromUtf8(std::exchange(m_answer, {}).constData());
    bool isReadable;
    // Parsed even if the request failed, as the server may explain the failure in the answer's own
    // errors.
    m_result = Json::parse(answer, isReadable);
    m_failure = failureOf(*m_reply, isReadable);
}

QString AbstractApiMethod::errorText() const
{
    const QVariant errors = member("errors");
    // The server's own text goes before the general reason. Errors given as a record have no text
    // form and fall back to m_failure; errorLines() lists those.
    return errors.toString().isEmpty() ? m_failure : errors.toString();
}

QString AbstractApiMethod::param(const QString& name) const
{
    return QString::fromUtf8(m_params.value(name).value.constData());
}

QVariant AbstractApiMethod::member(const QString& name) const
{
    // An answer that is no record counts as an empty one, so the result is an invalid variant, as
    // for a missing name.
    return m_result.toMap().value(name);
}

QVariant AbstractApiMethod::member(const QString& record, const QString& name) const
{
    return member(record).toMap().value(name);
}

bool AbstractApiMethod::hasMember(const QString& name) const
{
    return !HVUtils::isEmptyVariant(member(name));
}

QVariantList AbstractApiMethod::elements(const QVariant& value)
{
    // Left to itself, Qt would make a list of a text's characters.
    return value.typeId() == QMetaType::QVariantList ? value.toList() : QVariantList();
}

QStringList AbstractApiMethod::errorLines() const
{
    QStringList lines;
    const QVariantMap errors = member("errors").toMap();
    for (const auto& [field, messages] : errors.asKeyValueRange()) {
        // A field "name" with the messages "too long" and "taken" gives two lines, "name: too
        // long" and "name: taken". Messages that are not in a list are left out.
        for (const QVariant& message : elements(messages))
            lines.append(field + ": " + message.toString());
    }
    return lines;
}
