#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"
#include "style/TEStyle.h"

#include <QApplication>
#include <QDir>
#include <QIcon>
#include <QMessageBox>
#include <QPixmap>
#include <QWidget>

namespace {

/// The style table holds pictures and fonts, which must go before the application object.
struct StyleTableCleaner
{
    ~StyleTableCleaner() { HVStyleConfig::instance()->clear(); }
};

} // namespace

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    application.setApplicationName("Tessaro");
    application.setOrganizationName("Halvorn");
    application.setOrganizationDomain("halvorn.example");
    application.addLibraryPath(
        QDir(application.applicationDirPath()).absoluteFilePath("../plugins"));

    const StyleTableCleaner cleaner;
    HVStyleParser parser;
    if (!HVStyleConfig::instance()->initialize("styles.xml", &parser, false)) {
        QMessageBox::warning(nullptr, "Tessaro",
                             QApplication::tr("GUI styles have been initialized not correctly.") +
                                 "<br/>" + parser.errorString().toHtmlEscaped(),
                             QMessageBox::Ok);
        return 0;
    }
    TEStyle::install();
    application.setWindowIcon(HVStyleConfig::instance()->value<QPixmap>("tessaroMenubar"));

    QWidget window;
    window.setWindowTitle("Tessaro v1.5");
    window.resize(1200, 800);
    window.show();
    return application.exec();
}
