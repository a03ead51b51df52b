#pragma once

#include <QNetworkAccessManager>

/// For developers: writes a debug line for every request.
class TestAccessManager : public QNetworkAccessManager
{
    Q_OBJECT

public:
    using QNetworkAccessManager::QNetworkAccessManager;

public slots:
    QNetworkReply* createRequest(Operation operation, const QNetworkRequest& request,
                                 QIODevice* outgoingData) override
    {
        qDebug("request created");
        return QNetworkAccessManager::createRequest(operation, request, outgoingData);
    }
};
