#pragma once

#include <QString>

/// What the client is told about its servers: the values of servers.ini in the resources folder. An
/// environment variable like TESSARO_CONTENT_SERVER takes the place of a value. The tokens and the
/// test account's password go to the servers and nowhere else, into no log either.
namespace ApiSettings {

/// The graph filters' files. Addresses end with "/".
QString contentServer();
/// The lists of graph filters and script nodes, and the script nodes' files.
QString textTo3DServer();
/// While there is none, the catalogue that ships with the program answers.
bool hasServer();

QString appToken();
QString secretToken();
QString cloudSecretToken();

/// The folder of the catalogue that ships with the program.
QString catalogueFolder();

/// What the developers' test of all calls sends.
QString sample(const QString& name);

} // namespace ApiSettings
