#pragma once

#include "webapi/AbstractApiMethod.h"

/// Signs a user in and gets what the server knows about them.
class LoginMethod : public AbstractApiMethod
{
    Q_OBJECT

public:
    using AbstractApiMethod::AbstractApiMethod;
    QString methodName() const override { return "get_user_session"; }

    void setLogin(const QString& login) { setParam("login", login); }
    void setPassword(const QString& password) { setParam("password", password); }

    /// True when the server has accepted the login.
    bool hasUser() const { return hasMember("user"); }
    QString email() const { return member("user", "email").toString(); }
    QString postalCode() const { return member("user", "postal_code").toString(); }
    QString country() const { return member("user", "country").toString(); }
    QString name() const { return member("user", "name").toString(); }
    QString city() const { return member("user", "city").toString(); }
    QDateTime lastLoginAt() const { return member("user", "last_login_at").toDateTime(); }
    QDateTime currentLoginAt() const { return member("user", "current_login_at").toDateTime(); }
    int loginCount() const { return member("user", "login_count").toInt(); }
    int userId() const { return member("user", "user_id").toInt(); }
    int failedLoginCount() const { return member("user", "failed_login_count").toInt(); }
};
