#include "app/Startup.h"

#include "app/WidgetAccess.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_parallel.h"
#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"
#include "style/HVStyleValues.h"
#include "widget_style/TEStyle.h"

#include <QApplication>
#include <QDir>
#include <QIcon>
#include <QMessageBox>
#include <QPixmap>
#include <QWindow>

#include <csignal>

namespace {

/// Qt goes on listening to a dialog that is closed while it has the keyboard. When that is deleted
/// later, input methods would hear that nobody writes, until the user has been in another window.
void keepInputMethods()
{
    const auto correct = [](const QObject* told) {
        QWindow* window = QGuiApplication::focusWindow();
        QObject* writing = window ? window->focusObject() : nullptr;
        if (writing && writing != told) emit window->focusObjectChanged(writing);
    };
    QObject::connect(qApp, &QGuiApplication::focusObjectChanged, qApp, correct,
                     Qt::QueuedConnection);
}

} // namespace

Startup::Startup()
{
    QApplication::setApplicationName("Tessaro");
    QApplication::setOrganizationName("Halvorn");
    QApplication::setOrganizationDomain("halvorn.example");
    // By this name a Wayland desktop finds the window's icon.
    QApplication::setDesktopFileName("tessaro");
    QApplication::addLibraryPath(
        QDir(QApplication::applicationDirPath()).absoluteFilePath("../plugins"));
    // Beyond the user's limit for the size of files, writing fails as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    HVUtils::limitImageReaders();
    HVUtils::returnFreedMemory();
    HVUtils::startThreads();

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
    installWidgetAccess();
    keepInputMethods();
    QApplication::setWindowIcon(HVStyleValues::pixmap("tessaroMenubar"));
}

Startup::~Startup()
{
    HVStyleConfig::instance()->clear();
}
