#include "TestCase.h"

#include "DialogAnswers.h"
#include "PaintHost.h"
#include "filters/FiltersBrowser.h"
#include "filters/FiltersPackTool.h"
#include "filters/Int32GFLFilters.h"
#include "filters/SimpleGFLFilters.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QTextEdit>

namespace {

/// Stripes in the left half, a plain colour in the right one.
QImage picture()
{
    QImage image(400, 300, QImage::Format_ARGB32_Premultiplied);
    image.fill(QColor(200, 120, 60));
    QPainter painter(&image);
    for (int x = 0; x < 200; x += 20) painter.fillRect(x, 0, 10, 300, QColor(40, 60, 80));
    return image;
}

} // namespace

class FiltersPackTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup() { m_host.reset(); }

    void listsAllFilters();
    void makesOneStepOfItsName();
    void leavesALockedLayerAlone();
    void previewsWithoutATrace();
    void waitsWhileTheFilterWorks();
    void rendersOnlyWhatIsSeen();
    void showsUprightPicturesWhole();
    void findsActionsMadeAnew();
    void writesWhatItsDialogShows();
    void forgetsACancelledDialog();

private:
    QAction* action(const QString& text);
    void run(const QString& text)
    {
        action(text)->trigger();
        QApplication::processEvents();
    }
    template <class T>
    T* part(const char* name)
    {
        return m_browser->findChild<T*>(name);
    }
    void choose(const QString& filter) { part<QComboBox>("filtersList")->setCurrentText(filter); }
    QImage shown() { return part<QLabel>("label_Preview")->pixmap(Qt::ReturnByValue).toImage(); }
    static QPushButton* applyButton(const FiltersBrowser* browser)
    {
        return browser->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Apply);
    }

    std::unique_ptr<PaintHost> m_host;
    FiltersBrowser* m_browser = nullptr;
};

void FiltersPackTest::init()
{
    m_host = std::make_unique<PaintHost>(QSize(400, 300));
    m_browser = qobject_cast<FiltersBrowser*>(
        (*m_host)->tool<FiltersPackTool>()->toolWidgets().first().second);
    m_browser->show();
    m_host->document()->update(picture(), picture().rect());
    QApplication::processEvents();
}

QAction* FiltersPackTest::action(const QString& text)
{
    for (Tool* tool : (*m_host)->toolPlainList())
        for (QAction* action : tool->toolActions().actions())
            if (action->text() == text) return action;
    qFatal("no action %s", qPrintable(text));
}

void FiltersPackTest::listsAllFilters()
{
    const auto* filters = part<QComboBox>("filtersList");
    QCOMPARE(part<QComboBox>("groupsList")->currentText(), QString("Basic Filters"));
    QCOMPARE(filters->count(), 17);
    QCOMPARE(filters->currentText(), QString("Auto Contrast"));
    QCOMPARE(filters->itemText(13), QString("Reduce Noise"));
    QCOMPARE(filters->itemText(16), QString("Gaussian Blur..."));
    QVERIFY(applyButton(m_browser)->isEnabled());
    QCOMPARE(part<QTextEdit>("textEdit")->toPlainText(), action("Auto Contrast")->statusTip());
}

void FiltersPackTest::makesOneStepOfItsName()
{
    const int before = m_host->steps()->count();
    const QImage layer = m_host->document()->input();
    run("Equalize");
    QCOMPARE(m_host->steps()->count(), before + 1);
    QCOMPARE(m_host->steps()->undoText(), QString("Equalize"));
    QVERIFY(m_host->document()->input() != layer);
    m_host->steps()->undo();
    QCOMPARE(m_host->document()->input(), layer);
}

void FiltersPackTest::leavesALockedLayerAlone()
{
    m_host->document()->selectedLayer().setLocked(true);
    const int before = m_host->steps()->count();
    DialogAnswers answers({QMessageBox::Ok, QMessageBox::Ok});
    run("Equalize");
    run("Blur...");
    QCOMPARE(answers.texts.size(), 2);
    QCOMPARE(m_host->steps()->count(), before);
    QVERIFY(m_browser->isEnabled());
}

void FiltersPackTest::previewsWithoutATrace()
{
    const int before = m_host->steps()->count();
    choose("Emboss");
    const QImage embossed = shown();
    QCOMPARE(embossed.size(), QSize(128, 96));
    QVERIFY(embossed.allGray());
    choose("Gaussian Blur...");
    QVERIFY(!shown().allGray());
    QCOMPARE(m_host->steps()->count(), before);
    QVERIFY(m_browser->isEnabled());

    // The preview follows the canvas, with the same filter.
    choose("Emboss");
    m_host->document()->selectedLayer().clear();
    (*m_host)->layerManager()->updateChain();
    QApplication::processEvents();
    QVERIFY(shown() != embossed);
}

void FiltersPackTest::waitsWhileTheFilterWorks()
{
    choose("Blur...");
    bool wasEnabled = true;
    bool isGrey = true;
    DialogAnswers answers({[&](QWidget* dialog) {
        wasEnabled = m_browser->isEnabled();
        // Its colours are the filter's.
        isGrey = part<QLabel>("label_Preview")->grab().toImage().allGray();
        dialog->close();
    }});
    applyButton(m_browser)->click();
    QApplication::processEvents();
    QVERIFY(!wasEnabled && !isGrey);
    QVERIFY(m_browser->isEnabled());

    choose("Emboss");
    applyButton(m_browser)->click();
    QApplication::processEvents();
    QCOMPARE(m_host->steps()->undoText(), QString("Emboss"));
    QVERIFY(m_browser->isEnabled());
}

void FiltersPackTest::rendersOnlyWhatIsSeen()
{
    choose("Emboss");
    m_browser->hide();
    const QImage before = shown();
    run("Invert Image");
    run("Emboss More");
    QCOMPARE(shown(), before);
    m_browser->show();
    QApplication::processEvents();
    QVERIFY(shown() != before);
}

void FiltersPackTest::showsUprightPicturesWhole()
{
    FiltersBrowser browser;
    browser.resize(browser.minimumSizeHint());
    QImage image(96, 128, QImage::Format_RGB32);
    image.fill(Qt::red);
    QPainter(&image).fillRect(0, 20, 96, 88, Qt::blue);
    browser.setPreviewImage(image);
    const QImage shown = browser.findChild<QLabel*>("label_Preview")->grab().toImage();
    const int middle = shown.width() / 2;
    QCOMPARE(shown.pixelColor(middle, 2), QColor(Qt::red));
    QCOMPARE(shown.pixelColor(middle, shown.height() - 3), QColor(Qt::red));
}

void FiltersPackTest::findsActionsMadeAnew()
{
    FiltersBrowser browser;
    QSignalSpy selected(&browser, &FiltersBrowser::filterSelected);
    auto old = std::make_unique<QAction>("Clouds");
    browser.addFilter("Effects", old.get());
    old.reset();
    QVERIFY(!browser.currentAction());
    browser.clearAll();
    QVERIFY(!applyButton(&browser)->isEnabled());

    QAction clouds("Clouds");
    QAction twin("Clouds");
    QAction rain("Rain");
    for (QAction* action : {&clouds, &twin, &rain}) browser.addFilter("Effects", action);
    QCOMPARE(browser.currentAction(), &clouds);
    QCOMPARE(selected.count(), 0);
    browser.findChild<QComboBox*>("filtersList")->setCurrentIndex(2);
    QCOMPARE(browser.currentAction(), &rain);
    QCOMPARE(selected.count(), 1);
}

void FiltersPackTest::writesWhatItsDialogShows()
{
    QImage preview;
    DialogAnswers answers({[&](QWidget* dialog) {
        auto* buttons = dialog->findChild<QDialogButtonBox*>();
        auto* value = dialog->findChild<QSpinBox*>();
        value->setValue(80);
        buttons->button(QDialogButtonBox::Reset)->click();
        QCOMPARE(value->value(), 50);
        value->setValue(90);
        for (const QLabel* label : dialog->findChildren<QLabel*>())
            if (!label->pixmap(Qt::ReturnByValue).isNull())
                preview = label->pixmap(Qt::ReturnByValue).toImage();
        buttons->button(QDialogButtonBox::Ok)->click();
    }});
    run("Blur...");
    QCOMPARE(m_host->steps()->undoText(), QString("Blur"));
    QCOMPARE(preview.size(), QSize(320, 300));
    const QImage written = m_host->document()->input().copy(40, 0, 320, 300);
    QCOMPARE(preview.convertToFormat(QImage::Format_RGB32),
             written.convertToFormat(QImage::Format_RGB32));
}

void FiltersPackTest::forgetsACancelledDialog()
{
    const int before = m_host->steps()->count();
    const QImage layer = m_host->document()->input();
    DialogAnswers answers({[](QWidget* dialog) {
        dialog->findChild<QSpinBox*>()->setValue(15);
        dialog->close();
    }});
    run("Average...");
    QVERIFY(answers.isDone());
    QCOMPARE(m_host->steps()->count(), before);
    QCOMPARE(m_host->document()->input(), layer);
}

static const TestCase<FiltersPackTest> filtersPackTest("FiltersPackTest");

#include "FiltersPackTest.moc"
