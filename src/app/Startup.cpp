#include "app/Startup.h"

#include "app/ToolButtonAccess.h"
#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"
#include "style/TEStyle.h"

#include <QApplication>
#include <QDir>
#include <QIcon>
#include <QImageReader>
#include <QMessageBox>
#include <QPixmap>

Startup::Startup()
{
    QApplication::setApplicationName("Tessaro");
    QApplication::setOrganizationName("Halvorn");
    QApplication::setOrganizationDomain("halvorn.example");
    QApplication::addLibraryPath(
        QDir(QApplication::applicationDirPath()).absoluteFilePath("../plugins"));
    // Whoever reads a picture tests its size.
    QImageReader::setAllocationLimit(0);

    HVStyleParser parser;
    m_ready = HVStyleConfig::instance()->initialize("styles.xml", &parser, false);
    if (!m_ready) {
        QMessageBox::warning(nullptr, "Tessaro",
                             QApplication::tr("GUI styles have been initialized not correctly.") +
                                 "<br/>" + parser.errorString().toHtmlEscaped(),
                             QMessageBox::Ok);
        return;
    }
    TEStyle::install();
    installToolButtonAccess();
    QApplication::setWindowIcon(HVStyleConfig::instance()->value<QPixmap>("tessaroMenubar"));
}

Startup::~Startup()
{
    HVStyleConfig::instance()->clear();
}
