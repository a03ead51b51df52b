#include "app/Startup.h"

#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"

#include <QCoreApplication>
#include <QDebug>
#include <QImageReader>

void prepareApplication()
{
    QCoreApplication::setApplicationName("Tessaro");
    QCoreApplication::setOrganizationName("Halvorn");
    // Sizes are tested by those who read.
    QImageReader::setAllocationLimit(0);
    HVStyleParser parser;
    if (!HVStyleConfig::instance()->initialize("styles.xml", &parser, false))
        qWarning() << "The style file can't be read:" << parser.errorString();
}

void cleanUpApplication()
{
    HVStyleConfig::instance()->clear();
}
