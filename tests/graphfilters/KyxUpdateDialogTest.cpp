#include "TestCase.h"

#include "ApiServer.h"
#include "DialogAnswers.h"
#include "FileContent.h"
#include "graphfilters/KyxFilterTool.h"
#include "graphfilters/KyxUpdateDialog.h"

#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>

namespace {

QPushButton* button(QWidget* dialog, const QString& text)
{
    for (QPushButton* button : dialog->findChildren<QPushButton*>())
        if (button->text() == text) return button;
    qFatal("no button %s", qPrintable(text));
}

QString status(QWidget* dialog)
{
    return dialog->findChild<QLabel*>()->text();
}

ApiServer::Answer json(const QVariantMap& answer)
{
    return {QJsonDocument::fromVariant(answer).toJson()};
}

QVariantMap offer(const char* uuid)
{
    return {{"version", "1.0"}, {"id", "7"}, {"uuid", uuid}};
}

ApiServer::Answer filterFile(const QByteArray& content)
{
    return json({{"live_kyxen", QVariantMap{{"xml_content", content}}}});
}

/// The names with their local versions.
QStringList rows(const QWidget* dialog)
{
    QStringList rows;
    const auto* list = dialog->findChild<QTreeWidget*>();
    for (int i = 0; i < list->topLevelItemCount(); ++i)
        rows.append(list->topLevelItem(i)->text(0) + ' ' + list->topLevelItem(i)->text(2));
    return rows;
}

} // namespace

class KyxUpdateDialogTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_server = std::make_unique<ApiServer>();
        m_server->serveTheProgram();
    }
    void cleanup() { QDir(HVTemplate::getStorageLocation()).removeRecursively(); }

    void installsWhatIsMissing()
    {
        installOld("test-invert", contentOf(testData("../catalogue/test-invert")));
        m_server->answers["get_available_kyxen"] =
            json({{"Test invert", offer("test-invert")}, {"Another", offer("another")}});
        const QByteArray content =
            contentOf(testData("../catalogue/test-invert")) + "<!-- \xc3\xa9 -->\n";
        m_server->answers["download_kyxen_xml_content"] = filterFile(content);
        KyxUpdateDialog dialog(loaded(), nullptr);
        waitForList(&dialog);
        QCOMPARE(rows(&dialog), QStringList({"Another -", "Test script -"}));
        button(&dialog, "Install")->click();
        QTRY_COMPARE(dialog.result(), int(QDialog::Accepted));
        QCOMPARE(contentOf(KyxLibrary::templatesLocation() + "/another"), content);
        QCOMPARE(contentOf(KyxLibrary::scriptsLocation() + "/test-script"),
                 contentOf(testData("../catalogue/test-script")));
        QVERIFY(m_library.load());
        QCOMPARE(m_library.findScriptByUuid("test-script")->name, "Test script");
    }

    void keepsTheOldFilterWhenItFails_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<int>("status");
        QTest::newRow("refused") << json({{"errors", "no"}}).body << 200;
        QTest::newRow("empty") << QByteArray() << 200;
        QTest::newRow("server error") << QByteArray() << 500;
        QTest::newRow("no XML") << filterFile("<graph").body << 200;
        QTest::newRow("no filter") << filterFile("<html><body/></html>").body << 200;
    }
    void keepsTheOldFilterWhenItFails()
    {
        QFETCH(QByteArray, answer);
        QFETCH(int, status);
        const QByteArray old =
            contentOf(testData("../catalogue/test-invert")).replace("version=\"//4wADEA", "v=\"");
        installOld("test-invert", old);
        m_server->answers["download_kyxen_xml_content"] = {answer, status};
        KyxUpdateDialog dialog(loaded(), nullptr);
        waitForList(&dialog);
        dialog.findChild<QTreeWidget*>()->topLevelItem(1)->setCheckState(3, Qt::Unchecked);
        QString warning;
        DialogAnswers answers({[&](QWidget* box) {
            warning = qobject_cast<QMessageBox*>(box)->text();
            box->close();
        }});
        button(&dialog, "Install")->click();
        QTRY_COMPARE(dialog.result(), int(QDialog::Accepted));
        QVERIFY(warning.contains("Test invert"));
        QCOMPARE(contentOf(KyxLibrary::templatesLocation() + "/test-invert"), old);
    }

    void writesOnlyIntoItsFolder()
    {
        m_server->answers["get_available_kyxen"] =
            json({{"Bad", offer("../escaped")}, {"Worse", offer("..")}});
        m_server->answers["download_kyxen_xml_content"] =
            filterFile(contentOf(testData("../catalogue/test-invert")));
        KyxUpdateDialog dialog(loaded(), nullptr);
        waitForList(&dialog);
        DialogAnswers answers({[](QWidget* box) { box->close(); }});
        button(&dialog, "Install")->click();
        QTRY_COMPARE(dialog.result(), int(QDialog::Accepted));
        const QDir home(HVTemplate::getStorageLocation());
        QCOMPARE(home.entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList("scripts"));
    }

    void saysThatTheListIsMissing()
    {
        m_server->stop();
        KyxUpdateDialog dialog(loaded(), nullptr);
        waitForList(&dialog);
        QCOMPARE(status(&dialog), "The list could not be loaded");
        QVERIFY(!button(&dialog, "Install")->isEnabled());
    }

    void refusalsAreNoFilters()
    {
        m_server->answers["get_available_kyxen"] = {
            R"({"message": "try later", "errors": {"code": 7}})"};
        KyxUpdateDialog dialog(loaded(), nullptr);
        waitForList(&dialog);
        QCOMPARE(status(&dialog), "The list could not be loaded");
        QCOMPARE(rows(&dialog), QStringList("Test script -"));
    }

    void closesAtOnceWhileListing()
    {
        m_server->isHolding = true;
        KyxUpdateDialog dialog(loaded(), nullptr);
        dialog.show();
        QTRY_COMPARE(m_server->requests.size(), 1);
        button(&dialog, "Close")->click();
        QVERIFY(!dialog.isVisible());
    }

    void closingEndsTheInstallation()
    {
        KyxUpdateDialog dialog(loaded(), nullptr);
        dialog.show();
        waitForList(&dialog);
        m_server->isHolding = true;
        button(&dialog, "Install")->click();
        QTRY_COMPARE(m_server->requests.size(), 3);
        button(&dialog, "Close")->click();
        QVERIFY(dialog.isVisible());
        m_server->release();
        QTRY_VERIFY(!dialog.isVisible());
        QVERIFY(QFile::exists(KyxLibrary::templatesLocation() + "/test-invert"));
        QVERIFY(!QFile::exists(KyxLibrary::scriptsLocation() + "/test-script"));
    }

    /// Without a server the program's own catalogue answers, and is offered as long as it has news.
    void offersTheShippedFiltersOnce()
    {
        for (const char* variable : {"TESSARO_CONTENT_SERVER", "TESSARO_TEXT_TO_3D_SERVER"})
            qunsetenv(variable);
        qputenv("TESSARO_CATALOGUE", testData("../catalogue").toUtf8());
        KyxFilterTool tool(nullptr);
        QSignalSpy changes(&tool, &KyxFilterTool::filtersListChanged);
        {
            // Nobody is asked while he is at something else.
            QDialog other;
            other.setModal(true);
            other.show();
            tool.offerFilters();
        }
        DialogAnswers answers({[](QWidget* dialog) { button(dialog, "Install")->click(); }});
        tool.offerFilters();
        QVERIFY(answers.isDone());
        QCOMPARE(changes.size(), 1);
        QCOMPARE(tool.toolActions().last().second->text(), "Test invert");
        tool.offerFilters();
        QCOMPARE(answers.texts.size(), 1);
        QCOMPARE(m_server->requests.size(), 0);
    }

private:
    static void installOld(const QString& uuid, const QByteArray& content)
    {
        QDir().mkpath(KyxLibrary::templatesLocation());
        QFile file(KyxLibrary::templatesLocation() + '/' + uuid);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
    }
    const KyxLibrary& loaded()
    {
        m_library = KyxLibrary();
        m_library.load();
        return m_library;
    }
    static void waitForList(KyxUpdateDialog* dialog)
    {
        QSignalSpy listed(dialog, &KyxUpdateDialog::listed);
        QVERIFY(listed.wait());
    }

    std::unique_ptr<ApiServer> m_server;
    KyxLibrary m_library;
};

static const TestCase<KyxUpdateDialogTest> registration("KyxUpdateDialogTest");

#include "KyxUpdateDialogTest.moc"
