#include "TestCase.h"

#include "OwnHome.h"

#ifdef TEST_WITH_WIDGETS
#include "app/TEApplication.h"
#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"

using TestApplication = TEApplication;
#else
#include <QGuiApplication>
using TestApplication = QGuiApplication;
#endif

namespace {

QMap<QByteArray, TestCaseBase::Factory>& testCases()
{
    static QMap<QByteArray, TestCaseBase::Factory> cases;
    return cases;
}

} // namespace

TestCaseBase::TestCaseBase(const char* name, Factory factory)
{
    testCases().insert(name, factory);
}

int main(int argc, char** argv)
{
    const QByteArray name = argc > 1 ? argv[1] : "";
    if (!testCases().contains(name)) {
        qWarning("Usage: %s CLASS [TEST FUNCTION...]; classes: %s", argv[0],
                 testCases().keys().join(" ").constData());
        return 2;
    }
    const OwnHome home;
    TestApplication application(argc, argv);
    application.setApplicationName("Tessaro");
    application.setOrganizationName("Halvorn");
#ifdef TEST_WITH_WIDGETS
    application.takePendingFiles(); // its arguments are no files
    HVStyleParser parser;
    if (!HVStyleConfig::instance()->initialize("styles.xml", &parser, false))
        qWarning("The style file is not loaded: %s", qPrintable(parser.errorString()));
#endif
    std::vector<char*> arguments(argv, argv + argc);
    arguments.erase(arguments.begin() + 1);
    const std::unique_ptr<QObject> test = testCases().value(name)();
    return QTest::qExec(test.get(), int(arguments.size()), arguments.data());
}
