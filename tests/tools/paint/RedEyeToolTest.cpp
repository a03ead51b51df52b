#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/RedEyeTool.h"

#include <QPainter>

namespace {

constexpr QRgb GREY = qRgb(128, 128, 128);

QImage plain(QRgb color)
{
    QImage image(200, 150, QImage::Format_ARGB32_Premultiplied);
    image.fill(color);
    return image;
}

} // namespace

class RedEyeToolTest : public QObject
{
    Q_OBJECT

private slots:
    void tellsRed_data();
    void tellsRed();
    void correctsTheEyeUnderThePointer();
    void keepsTransparency();
    void leavesALockedLayerAlone();
};

void RedEyeToolTest::tellsRed_data()
{
    QTest::addColumn<QRgb>("color");
    QTest::addColumn<int>("sensitivity");
    QTest::addColumn<bool>("isRed");
    QTest::newRow("red") << qRgb(255, 0, 0) << 50 << true;
    QTest::newRow("white") << qRgb(255, 255, 255) << 50 << false;
    QTest::newRow("skin") << qRgb(220, 160, 130) << 73 << false;
    QTest::newRow("skin, too sensitive") << qRgb(220, 160, 130) << 74 << true;
    QTest::newRow("transparent") << qRgba(0, 0, 0, 0) << 100 << false;
}

void RedEyeToolTest::tellsRed()
{
    QFETCH(const QRgb, color);
    QFETCH(const int, sensitivity);
    QTEST(IsRed{sensitivity}(color), "isRed");
}

void RedEyeToolTest::correctsTheEyeUnderThePointer()
{
    PaintHost host;
    QImage image = plain(GREY);
    image.setPixel(50, 50, qRgb(255, 0, 0));
    image.setPixel(52, 50, qRgb(250, 255, 255)); // shines beside the eye
    image.setPixel(51, 50, qRgb(250, 255, 255));
    host.document()->update(image, image.rect());
    host->tool<RedEyeTool>()->activate();
    const int before = host.steps()->count();

    host.click({48, 50});
    host.drag({{50, 50}, {100, 100}}); // let go elsewhere
    QCOMPARE(host.steps()->count(), before);
    QCOMPARE(host.document()->input(), image);

    host.drag({{100, 100}, {50, 50}, {51, 50}});
    QCOMPARE(host.steps()->count(), before + 1);
    QCOMPARE(host.steps()->undoText(), QString("Red Eye Tool"));
    const QImage result = host.document()->input();
    QCOMPARE(result.pixel(50, 50), qRgb(0, 0, 0));
    QCOMPARE(result.pixel(49, 49), qRgb(148, 128, 128));
    QCOMPARE(result.pixel(51, 50), qRgb(255, 255, 255));
    QCOMPARE(result.pixel(52, 50), image.pixel(52, 50));
    QCOMPARE(result.pixel(48, 50), GREY);
    host.steps()->undo();
    QCOMPARE(host.document()->input(), image);
}

void RedEyeToolTest::keepsTransparency()
{
    PaintHost host;
    QImage image = plain(0);
    image.setPixelColor(50, 50, QColor(255, 0, 0, 51));
    host.document()->update(image, image.rect());
    host->tool<RedEyeTool>()->activate();
    const int before = host.steps()->count();
    host.click({100, 100});
    QCOMPARE(host.steps()->count(), before);
    host.click({50, 50});
    QCOMPARE(host.document()->input().pixel(50, 50), qRgba(0, 0, 0, 51));
    QCOMPARE(host.document()->input().pixel(49, 50), qRgba(0, 0, 0, 0));
}

void RedEyeToolTest::leavesALockedLayerAlone()
{
    PaintHost host;
    const QImage image = plain(qRgb(200, 0, 0));
    host.document()->update(image, image.rect());
    host.document()->selectedLayer().setLocked(true);
    host->tool<RedEyeTool>()->activate();
    const int before = host.steps()->count();
    DialogAnswers answers({QMessageBox::Ok, QMessageBox::Ok});
    host.click({50, 50});
    QCOMPARE(answers.texts.size(), 1);
    host.drag({{50, 50}, {500, 500}}); // also where there is no eye
    QCOMPARE(answers.texts.size(), 2);
    QCOMPARE(host.steps()->count(), before);
    QCOMPARE(host.document()->input(), image);
}

static const TestCase<RedEyeToolTest> redEyeToolTest("RedEyeToolTest");

#include "RedEyeToolTest.moc"
