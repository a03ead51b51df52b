#include "app/Help.h"
#include "TestCase.h"
#include "app/HelpBrowser.h"
#include "app/PaintTool.h"
#include "hv_utils/hvu_resources.h"
#include "tools/Tool.h"

#include <QHelpContentWidget>
#include <QHelpEngine>
#include <QHelpLink>
#include <QToolButton>

namespace {

QString collection()
{
    return HVUtils::resourcesFolder() + "tessaro_en.qhc";
}

} // namespace

class HelpTest : public QObject
{
    Q_OBJECT

private:
    QHelpEngine m_engine{collection()};

    QList<QUrl> pages() { return m_engine.files("halvorn.tessaro", QString(), "html"); }

private slots:
    void initTestCase()
    {
        m_engine.setReadOnly(true);
        QVERIFY2(m_engine.setupData(), qPrintable(m_engine.error()));
        QVERIFY(pages().size() > 5);
    }

    void everyToolHasAPage()
    {
        PaintTool host(nullptr);
        QStringList missing;
        for (const Tool* tool : host.toolPlainList())
            if (m_engine.documentsForIdentifier(tool->toolName()).isEmpty())
                missing.append(tool->toolName());
        QVERIFY2(missing.isEmpty(),
                 qPrintable("Write a page in resources/help/pages/tools, or name them among the "
                            "keywords of another page: " +
                            missing.join(", ")));
    }

    void linksAndPicturesLeadSomewhere()
    {
        static const QRegularExpression reference("(?:href|src)=\"([^\"]+)\"");
        for (const QUrl& page : pages()) {
            const QString text = m_engine.fileData(page);
            for (auto match = reference.globalMatch(text); match.hasNext();) {
                const QUrl target = page.resolved(match.next().captured(1));
                QVERIFY2(!m_engine.fileData(target.adjusted(QUrl::RemoveFragment)).isEmpty(),
                         qPrintable(page.path() + " refers to " + target.toString()));
            }
        }
    }

    void opensAtTheIntroduction()
    {
        Help help(nullptr, "Introduction");
        auto* browser = help.findChild<HelpBrowser*>();
        QCOMPARE(browser->source().fileName(), "first-steps.html");
        QVERIFY(browser->toPlainText().contains("–"));
        const QVariant picture = browser->document()->resource(QTextDocument::ImageResource,
                                                               QUrl("pictures/window.png"));
        QVERIFY(!picture.value<QPixmap>().isNull());
        auto* contents = help.findChild<QHelpContentWidget*>();
        const auto tools = [&] {
            return contents->indexOf(browser->source().resolved(QUrl("tools.html")));
        };
        QTRY_VERIFY(contents->isExpanded(tools()));
    }

    void backAndForwardFollowTheLinks()
    {
        Help help(nullptr, "Introduction");
        auto* browser = help.findChild<HelpBrowser*>();
        auto* back = help.findChild<QToolButton*>("backButton");
        auto* forward = help.findChild<QToolButton*>("forwardButton");
        const QList<QUrl> urls = pages();
        const auto follow = [&](int page) { emit browser->anchorClicked(urls[page]); };

        const QUrl start = browser->source();
        QVERIFY(!back->isEnabled());
        follow(0);
        follow(1);
        follow(2);
        for (int i = 0; i < 3; ++i) back->click();
        QCOMPARE(browser->source(), start);
        QVERIFY(!back->isEnabled() && forward->isEnabled());
        forward->click();
        forward->click();
        QCOMPARE(browser->source(), urls[1]);
        follow(3);
        QVERIFY(!forward->isEnabled());
        back->click();
        QCOMPARE(browser->source(), urls[2]);

        for (int i = 0; i < 25; ++i) follow(i % 2);
        int steps = 0;
        for (; back->isEnabled(); ++steps) back->click();
        QCOMPARE(steps, 19);
    }

    void contentsAndPageGoTogether()
    {
        Help help(nullptr, "Introduction");
        auto* browser = help.findChild<HelpBrowser*>();
        auto* contents = help.findChild<QHelpContentWidget*>();
        const auto marked = [&] { return contents->indexOf(browser->source()); };
        QTRY_VERIFY(contents->currentIndex().isValid());
        QCOMPARE(contents->currentIndex(), marked());
        emit browser->anchorClicked(browser->source().resolved(QUrl("tools.html")));
        QCOMPARE(contents->currentIndex(), marked());

        const QUrl before = browser->source();
        QTest::keyClick(contents, Qt::Key_Down);
        QVERIFY(browser->source() != before);
        QCOMPARE(contents->currentIndex(), marked());
        help.findChild<QToolButton*>("backButton")->click();
        QCOMPARE(browser->source(), before);
        QCOMPARE(contents->currentIndex(), marked());
        QVERIFY(help.findChild<QToolButton*>("forwardButton")->isEnabled());
    }
};

static const TestCase<HelpTest> helpTest("HelpTest");
#include "HelpTest.moc"
