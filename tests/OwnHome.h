#pragma once

#include <QTemporaryDir>

/// An empty home for this process, gone with the object: tests and benchmarks never touch the
/// user's settings. Make it before the application; it also chooses the platform that needs no
/// display.
class OwnHome
{
public:
    OwnHome()
    {
        for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
            qputenv(name, m_folder.path().toUtf8());
        if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    }

private:
    QTemporaryDir m_folder;
};
