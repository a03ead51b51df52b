#pragma once

#include <QNetworkAccessManager>
#include <QThread>

class AbstractApiMethod;

/// Posts calls to one server. Its calls belong to whoever made them, who may delete them at any
/// time. It is a thread by descent only and works on the one that made it.
class ApiInteractor : public QThread
{
    Q_OBJECT

public:
    /// The address is put before a call's path as it stands. Nothing depends on the flag.
    ApiInteractor(const QString& baseUrl, bool, QObject* parent = nullptr);

    /// The answer comes with the call's finished(). While the program knows no server at all, the
    /// catalogue that ships with it answers.
    void executeMethod(AbstractApiMethod* method);

private:
    QString m_baseUrl;
    QNetworkAccessManager m_manager;
};
