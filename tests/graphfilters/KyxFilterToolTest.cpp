#include "TestCase.h"

#include "DialogAnswers.h"
#include "FileContent.h"
#include "FullMemory.h"
#include "HelperProcesses.h"
#include "PaintHost.h"
#include "PressButton.h"
#include "SampleDocument.h"
#include "filters/FiltersBrowser.h"
#include "filters/FiltersPackTool.h"
#include "graphfilters/GraphPreview.h"
#include "graphfilters/KyxFilterTool.h"
#include "webapi/ApiSettings.h"
#include "widgets/WaitPanel.h"

#include <QLabel>
#include <QListWidget>
#include <QMainWindow>

namespace {

const QColor COLOUR(18, 52, 86);
const QColor INVERTED(237, 203, 169);

void install(const QString& path, const QString& folder, const QString& name = QString())
{
    QDir().mkpath(folder);
    const QString target = folder + '/' + (name.isEmpty() ? QFileInfo(path).fileName() : name);
    QFile::remove(target);
    QVERIFY(QFile::copy(path, target));
}

DialogAnswers::Work press(QDialogButtonBox::StandardButton button)
{
    return [button](QWidget* dialog) { pressButton(dialog, button); };
}

} // namespace

class KyxFilterToolTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        install(testData("../catalogue/test-invert"), KyxLibrary::templatesLocation());
        install(testData("../catalogue/test-script"), KyxLibrary::scriptsLocation());
    }
    void cleanup()
    {
        m_host.reset();
        QDir(HVTemplate::getStorageLocation()).removeRecursively();
    }

    void appliesAFilterAsOneStep()
    {
        open(COLOUR);
        const QString painting = activeTool();
        run("KYX Filters...", {press(QDialogButtonBox::Ok)});
        QCOMPARE(pixel(), INVERTED);
        QCOMPARE(m_host->steps()->count(), m_steps + 1);
        QCOMPARE(m_host->steps()->undoText(), "Test invert");
        QCOMPARE(activeTool(), painting);
        m_host->steps()->undo();
        QCOMPARE(pixel(), COLOUR);

        run("KYX Filters...", {press(QDialogButtonBox::Cancel)});
        QCOMPARE(pixel(), COLOUR);
        QCOMPARE(m_host->steps()->index(), m_steps);
        QCOMPARE(activeTool(), painting);
    }

    void showsTheFirstFilterAtOnce()
    {
        open(COLOUR);
        QImage shown;
        run("KYX Filters...", {[&](QWidget* dialog) {
                QCOMPARE(dialog->findChild<QListWidget*>()->selectedItems().size(), 1);
                shown = option<QLabel>(dialog, "Preview")->pixmap(Qt::ReturnByValue).toImage();
                dialog->close();
            }});
        QCOMPARE(shown.pixelColor(shown.rect().center()), INVERTED);
    }

    /// A blur of a few pixels covers much of a small copy and can't be seen in a large layer.
    void showsTheLayerAsItWillBe()
    {
        install(testData("blur"), KyxLibrary::templatesLocation());
        QFile::remove(KyxLibrary::templatesLocation() + "/test-invert");
        open(Qt::white, {3200, 2400});
        QImage halves(3200, 2400, QImage::Format_ARGB32_Premultiplied);
        halves.fill(Qt::white);
        QPainter(&halves).fillRect(0, 0, 1600, 2400, Qt::black);
        m_host->document()->update(halves, halves.rect());
        run("KYX Filters...", {[&](QWidget* dialog) {
                const auto besideTheEdge = [dialog] {
                    const QImage shown =
                        option<QLabel>(dialog, "Preview")->pixmap(Qt::ReturnByValue).toImage();
                    return shown.pixelColor(shown.width() / 2 - 3, 100).red();
                };
                QVERIFY(besideTheEdge() > 20);
                QTRY_VERIFY(besideTheEdge() < 5);
                dialog->close();
            }});
    }

    /// Clear pixels hold black, which a blur would bring in.
    void drawsNoRimAroundWhatIsCutOut()
    {
        install(testData("blur"), KyxLibrary::templatesLocation());
        QFile::remove(KyxLibrary::templatesLocation() + "/test-invert");
        open(Qt::transparent);
        QImage cutOut(200, 150, QImage::Format_ARGB32_Premultiplied);
        cutOut.fill(Qt::transparent);
        QPainter(&cutOut).fillRect(40, 30, 90, 80, COLOUR);
        QPainter(&cutOut).fillRect(60, 50, 20, 20, INVERTED);
        m_host->document()->update(cutOut, cutOut.rect());
        run("KYX Filters...", {press(QDialogButtonBox::Ok)});
        const QImage result = m_host->canvas()->input();
        QCOMPARE(result.pixelColor(40, 30), COLOUR);
        QCOMPARE(result.pixelColor(129, 70), COLOUR);
        QCOMPARE(result.pixelColor(39, 30).alpha(), 0);
        QVERIFY(result.pixelColor(60, 60) != INVERTED);
    }

    void worksOnThePictureAlone_data()
    {
        QTest::addColumn<QRect>("place");
        QTest::newRow("smaller than the canvas") << QRect(60, 50, 90, 60);
        QTest::newRow("sticking out of it") << QRect(150, -20, 90, 60);
        QTest::newRow("larger") << QRect(-10, -10, 240, 180);
    }
    /// Effects along the edges and in the corners are the same wherever a photo lies.
    void worksOnThePictureAlone()
    {
        QFETCH(const QRect, place);
        install(ApiSettings::catalogueFolder() + "/vignette", KyxLibrary::templatesLocation());
        const QImage photo = filled(place.size(), COLOUR);
        open(Qt::transparent, place.size());
        m_host->document()->update(photo, photo.rect());
        run("KYX Effects...", {press(QDialogButtonBox::Ok)});
        const QImage expected = layer()->realLayerData();
        QVERIFY(expected != photo);

        open(Qt::transparent);
        m_host->document()->update(photo, place);
        QImage shown;
        run("KYX Effects...", {[&](QWidget* dialog) {
                shown = option<QLabel>(dialog, "Preview")->pixmap(Qt::ReturnByValue).toImage();
                pressButton(dialog, QDialogButtonBox::Ok);
            }});
        QCOMPARE(layer()->dataForRect(place), expected);
        for (const QPointF& point : {QPointF(0.02, 0.02), QPointF(0.5, 0.5), QPointF(0.9, 0.3)}) {
            const auto at = [&](const QImage& image) {
                return image.pixelColor(int(point.x() * image.width()),
                                        int(point.y() * image.height()));
            };
            QVERIFY(qAbs(at(shown).blue() - at(expected).blue()) <= 2);
        }
    }

    /// Some make pixels where there are none: clouds, or a background.
    void fillsTheCanvasWhenTheFilterDoes()
    {
        static const QRegularExpression alpha("<connection [^>]*\"alpha\"/>");
        QString opaque = contentOf(testData("../catalogue/test-invert"));
        write("test-invert", opaque.remove(alpha).toUtf8());
        open(Qt::transparent);
        m_host->document()->update(filled({90, 60}, COLOUR), {60, 50, 90, 60});
        run("KYX Filters...", {[&](QWidget* dialog) {
                const auto shown = [dialog] {
                    return option<QLabel>(dialog, "Preview")->pixmap(Qt::ReturnByValue).toImage();
                };
                QCOMPARE(shown().size(), QSize(320, 240));
                QTRY_COMPARE(shown().pixelColor(5, 5), INVERTED);
                pressButton(dialog, QDialogButtonBox::Ok);
            }});
        QCOMPARE(pixel(), INVERTED);
    }

    void cancelForgetsTheSettings()
    {
        install(testData("blur"), KyxLibrary::templatesLocation());
        open(COLOUR);
        const auto radius = [](QWidget* dialog) {
            dialog->findChild<QListWidget*>()->setCurrentRow(0);
            return option<QSlider>(dialog, "Radius");
        };
        const auto answer = [&](int expected, int value, QDialogButtonBox::StandardButton button) {
            run("KYX Filters...", {[&](QWidget* dialog) {
                    QCOMPARE(radius(dialog)->value(), expected);
                    radius(dialog)->setValue(value);
                    radius(dialog)->setValue(value + 1);
                    pressButton(dialog, button);
                }});
        };
        answer(4, 9, QDialogButtonBox::Cancel);
        answer(4, 5, QDialogButtonBox::Ok);
        answer(6, 12, QDialogButtonBox::Cancel);
        answer(6, 12, QDialogButtonBox::Cancel);
    }

    void tabGoesFromTheFiltersToTheButtons()
    {
        install(testData("blur"), KyxLibrary::templatesLocation());
        open(COLOUR);
        QStringList places;
        run("KYX Filters...", {[&](QWidget* dialog) {
                dialog->findChild<QListWidget*>()->setFocus();
                for (int i = 0; i < 5; ++i) {
                    const QWidget* focus = dialog->focusWidget();
                    const auto* button = qobject_cast<const QPushButton*>(focus);
                    places.append(button ? button->text() : focus->accessibleName());
                    QTest::keyClick(dialog->focusWidget(), Qt::Key_Tab);
                }
                dialog->close();
            }});
        QCOMPARE(places, QStringList({"Filters", "Radius", "Radius", "OK", "Cancel"}));
    }

    void browserListsAndPreviewsFilters()
    {
        open(COLOUR);
        auto* browser = qobject_cast<FiltersBrowser*>(
            (*m_host)->tool<FiltersPackTool>()->toolWidgets().first().second);
        browser->show();
        browser->findChild<QComboBox*>("groupsList")->setCurrentText("KYX Filters");
        QCOMPARE(browser->findChild<QComboBox*>("filtersList")->currentText(), "Test invert");
        QApplication::processEvents();
        const QImage shown =
            browser->findChild<QLabel*>("label_Preview")->pixmap(Qt::ReturnByValue).toImage();
        QCOMPARE(shown.pixelColor(shown.rect().center()), INVERTED);
        QCOMPARE(m_host->steps()->count(), m_steps);
    }

    void damagedFilesDoNoHarm()
    {
        write("no-xml", "<graph");
        QByteArray unknown = contentOf(testData("../catalogue/test-invert"));
        write("unknown", unknown.replace("{2105", "{2106"));
        write("empty", "");
        KyxLibrary library;
        QVERIFY(library.load());
        QCOMPARE(library.filters(KyxLibrary::FILTER).size(), 1);
    }

    void readsOnlyWhatHasChanged()
    {
        KyxLibrary library;
        QVERIFY(library.load());
        const GraphFilterPtr invert = library.findTemplateByUuid("TEST-invert");
        QVERIFY(invert);
        QVERIFY(!library.load());
        install(testData("slow"), KyxLibrary::templatesLocation());
        QVERIFY(library.load());
        QCOMPARE(library.findTemplateByUuid("test-invert"), invert);
        QCOMPARE(library.filters(KyxLibrary::EFFECT).size(), 1);
        QFile::remove(KyxLibrary::templatesLocation() + "/test-invert");
        QVERIFY(library.load());
        QVERIFY(!library.findTemplateByUuid("test-invert"));
        QCOMPARE(invert->info().name, "Test invert"); // whoever uses it may go on
    }

    void slowFilterCanBeCancelled()
    {
        install(testData("slow"), KyxLibrary::templatesLocation());
        open(COLOUR, {3000, 2000});
        QMainWindow window;
        window.show();
        QElapsedTimer sinceOpening;
        QElapsedTimer sinceCancel;
        sinceOpening.start();
        QTimer user;
        connect(&user, &QTimer::timeout, this, [&] {
            const WaitPanel* panel = WaitPanel::current();
            auto* button = panel ? panel->findChild<QPushButton*>() : nullptr;
            if (!button || !button->isEnabled() || sinceCancel.isValid()) return;
            sinceCancel.start();
            button->click();
        });
        user.start(1);
        run("KYX Effects...", {[&](QWidget* dialog) {
                QVERIFY(sinceOpening.elapsed() < ENDLESS);
                pressButton(dialog, QDialogButtonBox::Ok);
            }});
        QVERIFY(sinceCancel.isValid());
        QVERIFY(sinceCancel.elapsed() < ENDLESS);
        QCOMPARE(pixel(), COLOUR);
        QCOMPARE(m_host->steps()->count(), m_steps);
    }

    void runsTheScriptOfAProject()
    {
        open(COLOUR);
        const QList<DialogAnswers::Answer> steps{DialogAnswers::chooseFile(testData("test.kyxog")),
                                                 press(QDialogButtonBox::Ok)};
        run("Load Local KYX Project...", steps);
        QCOMPARE(pixel(), QColor(44, 255, 128));
        QCOMPARE(m_host->steps()->undoText(), "test");
        m_host->steps()->undo();

        QFile::remove(KyxLibrary::scriptsLocation() + "/test-script");
        run("Load Local KYX Project...", steps);
        QCOMPARE(pixel(), COLOUR);
    }

    void saysWhatIsWrongWithAScript()
    {
        open(COLOUR);
        QFile file(KyxLibrary::scriptsLocation() + "/test-script");
        QVERIFY(file.open(QIODevice::WriteOnly));
        const QString code = "class KYXScript\n{\n    what\n}";
        file.write("<script code=\"" + HVTemplate::toBase64(code).toLatin1() + "\"/>");
        file.close();
        QString shown;
        QString told;
        run("Load Local KYX Project...", {DialogAnswers::chooseFile(testData("test.kyxog")),
                                          [&](QWidget* dialog) {
                                              shown = option<QLabel>(dialog, "Preview")->text();
                                              pressButton(dialog, QDialogButtonBox::Ok);
                                          },
                                          [&](QWidget* dialog) {
                                              told = qobject_cast<QMessageBox*>(dialog)->text();
                                              dialog->close();
                                          }});
        QCOMPARE(shown, "Script Error: Line 3, Expected method or property");
        QVERIFY2(told.endsWith(shown), qPrintable(told));
        QCOMPARE(pixel(), COLOUR);
        QCOMPARE(m_host->steps()->count(), m_steps);
    }

    /// Whether the system refuses memory for the first thread, for further ones or for pictures.
    void saysThatMemoryRanOut()
    {
        if (!FullMemory::isPossible()) QSKIP("The sanitizers need the memory");
        QImage picture(4000, 3000, QImage::Format_ARGB32_Premultiplied);
        picture.fill(COLOUR);
        const GraphSource source(picture);
        const GraphFilterPtr filter = GraphFilter::fromProject(testData("test.kyxog"));
        for (const int megabytes : {1, 12, 40}) {
            // One that has worked would give back the memory of its result.
            KYxFilterRenderer renderer;
            {
                const FullMemory memory(megabytes << 20);
                QVERIFY(GraphPreview::filtered(filter->graph(), source).isNull());
                renderer.render(&source, filter->graph());
                QVERIFY(renderer.result().isNull());
            }
            QVERIFY(filter->graph()->failure().contains("not enough memory"));
            renderer.render(&source, filter->graph());
            QCOMPARE(renderer.result().size(), picture.size());
            QCOMPARE(filter->graph()->failure(), QString());
        }
    }

    /// The window stands still while scripts declare their parameters.
    void waitsOnlyForOneEndlessScript()
    {
        open(COLOUR);
        QFile script(KyxLibrary::scriptsLocation() + "/test-script");
        QVERIFY(script.open(QIODevice::WriteOnly));
        const QString code = "class KYXScript { void onParameterContainer(ParameterContainer &c)"
                             "{ while (true) {} } }";
        script.write("<script code=\"" + HVTemplate::toBase64(code).toLatin1() + "\"/>");
        script.close();
        QByteArray project = contentOf(testData("test.kyxog"));
        const qsizetype node = project.indexOf("<operator.script");
        const QByteArray line = project.mid(node, project.indexOf('\n', node) + 1 - node);
        constexpr int NODES = 12;
        for (int i = 1; i < NODES; ++i)
            project.insert(node, QByteArray(line).replace(
                                     "uid=\"3\"", "uid=\"" + QByteArray::number(10 + i) + '"'));
        const QTemporaryDir folder;
        QFile file(folder.filePath("endless.kyxog"));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(project);
        file.close();

        // What it takes of the processor, as a busy machine lets everything wait.
        double seconds = 0;
        run("Load Local KYX Project...",
            {DialogAnswers::chooseFile(file.fileName()), [&](QWidget* dialog) {
                 for (const pid_t id : helperProcesses("scripts"))
                     seconds += ProcessUse(id).seconds;
                 dialog->close();
             }});
        QVERIFY2(seconds < NODES / 2, QByteArray::number(seconds));
    }

    void keepsTheNotesOfGraphEditors()
    {
        const GraphFilterPtr project = GraphFilter::fromProject(testData("test.kyxog"));
        const auto& notes = project->graph()->findNode(1, false)->paramContainer()->auxData();
        QCOMPARE(notes.value("posX"), QVariant("12"));
        QCOMPARE(notes.value("objectEditor_posX"), QVariant("14"));
    }

    void saysWhatIsNoProject()
    {
        open(COLOUR);
        QString text;
        run("Load Local KYX Project...",
            {DialogAnswers::chooseFile(testData("KyxFilterToolTest.cpp")), [&](QWidget* dialog) {
                 text = qobject_cast<QMessageBox*>(dialog)->text();
                 dialog->close();
             }});
        QVERIFY(text.contains("KyxFilterToolTest.cpp"));
    }

private:
    static void write(const QString& name, const QByteArray& content)
    {
        QFile file(KyxLibrary::templatesLocation() + '/' + name);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
    }
    const NormalLayer* layer() const
    {
        return m_host->document()->selectedLayer().item()->toLayer();
    }
    void open(const QColor& colour, const QSize& size = {200, 150})
    {
        m_host.reset();
        m_host = std::make_unique<PaintHost>(size);
        QImage picture(size, QImage::Format_ARGB32_Premultiplied);
        picture.fill(colour);
        m_host->document()->update(picture, picture.rect());
        QApplication::processEvents();
        m_steps = m_host->steps()->count();
    }
    QColor pixel() const { return m_host->canvas()->input().pixelColor(5, 5); }
    QString activeTool() const { return (*m_host)->currentToolUuid(); }

    void run(const QString& entry, const QList<DialogAnswers::Answer>& steps)
    {
        DialogAnswers answers(steps);
        for (QAction* action : (*m_host)->tool<KyxFilterTool>()->toolActions().actions())
            if (action->text() == entry) action->trigger();
        QApplication::processEvents();
        QVERIFY(answers.isDone());
        QCOMPARE(answers.texts.size(), steps.size());
    }

    std::unique_ptr<PaintHost> m_host;
    int m_steps = 0;
};

static const TestCase<KyxFilterToolTest> registration("KyxFilterToolTest");

#include "KyxFilterToolTest.moc"
