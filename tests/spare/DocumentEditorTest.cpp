#include "TestCase.h"

#include "spare/HVDocumentEditor.h"
#include "spare/HVGLScene.h"
#include "spare/HVGLWidget.h"

#include <QtWidgets>

class DocumentEditorTest : public QObject
{
    Q_OBJECT

private slots:
    void pictureFillsThePage();
    void kindFollowsThePage();
    void pageFollowsTheEditor();
    void pageMayGoFirst();
    void titleBarOnlyAsks();
    void anglesStayWithinATurn_data();
    void anglesStayWithinATurn();
    void mouseTurnsTheScene();
};

void DocumentEditorTest::pictureFillsThePage()
{
    HVDocument document;
    QPixmap picture(100, 50);
    picture.fill(Qt::red);
    document.setPixmap(picture);
    QImage canvas(250, 250, QImage::Format_RGB32);
    canvas.fill(Qt::black);
    QPainter painter(&canvas);
    document.render(&painter, QRect(QPoint(2, 29), QPoint(201, 228)));
    painter.end();
    QCOMPARE(canvas.pixelColor(1, 78), QColor(Qt::red));
    QCOMPARE(canvas.pixelColor(200, 177), QColor(Qt::red));
    QCOMPARE(canvas.pixelColor(0, 78), QColor(Qt::black));
    QCOMPARE(canvas.pixelColor(201, 78), QColor(Qt::black));
    QCOMPARE(canvas.pixelColor(1, 178), QColor(Qt::black));
}

void DocumentEditorTest::kindFollowsThePage()
{
    HVDocumentEditor editor;
    HVDocument* document = editor.document();
    const QSignalSpy spy(document, &HVDocument::typeChanged);
    auto* page = new QWidget;
    document->setWidget(page);
    document->setWidget(page);
    QCOMPARE(spy.size(), 1);
    QCOMPARE(document->type(), HVDocument::Widget);
    QCOMPARE(page->parentWidget(), &editor);
    document->setPixmap(QPixmap(10, 10));
    QCOMPARE(spy.size(), 2);
    QVERIFY(!document->widget());
    QVERIFY(!page->isHidden());
}

void DocumentEditorTest::pageFollowsTheEditor()
{
    HVDocumentEditor editor;
    auto* page = new QWidget;
    editor.document()->setWidget(page);
    editor.resize(300, 200);
    editor.show();
    QVERIFY(QTest::qWaitForWindowExposed(&editor));
    QTRY_COMPARE(page->geometry(), QRect(QPoint(2, 29), QPoint(297, 197)));
    editor.resize(400, 250);
    QTRY_COMPARE(page->geometry(), QRect(QPoint(2, 29), QPoint(397, 247)));
}

void DocumentEditorTest::pageMayGoFirst()
{
    HVDocumentEditor editor;
    auto* page = new QWidget;
    editor.document()->setWidget(page);
    delete page;
    editor.resize(300, 200);
    editor.grab();
    QVERIFY(!editor.document()->widget());
}

void DocumentEditorTest::titleBarOnlyAsks()
{
    HVDocumentEditor editor;
    editor.resize(300, 200);
    editor.show();
    const QSignalSpy asked(&editor, &HVDocumentEditor::typeChangeRequested);
    const QSignalSpy maximize(&editor, &HVDocumentEditor::maximizeRequested);
    auto* kinds = editor.findChild<QComboBox*>();
    emit kinds->activated(0);
    QCOMPARE(asked.size(), 1);
    QCOMPARE(asked[0][0].value<HVDocument::Type>(), HVDocument::Widget);
    QCOMPARE(editor.document()->type(), HVDocument::Pixmap);
    for (auto* button : editor.findChildren<QPushButton*>())
        if (button->accessibleName() == "Maximize") button->click();
    QCOMPARE(maximize.size(), 1);
}

void DocumentEditorTest::anglesStayWithinATurn_data()
{
    QTest::addColumn<int>("angle");
    QTest::addColumn<int>("stored");
    for (const auto& [angle, stored] : {std::pair(-1, 5759),
                                        {5760, 5760},
                                        {5761, 1},
                                        {-5760, 0},
                                        {-5761, 5759},
                                        {11520, 5760},
                                        {80, 80}})
        QTest::addRow("%d", angle) << angle << stored;
}

void DocumentEditorTest::anglesStayWithinATurn()
{
    QFETCH(int, angle);
    HVGLWidget view(nullptr);
    view.setXRotation(angle);
    QTEST(view.xRotation(), "stored");
}

void DocumentEditorTest::mouseTurnsTheScene()
{
    HVGLWidget view(nullptr);
    view.setMouseTracking(true);
    const QSignalSpy spy(&view, &HVGLWidget::yRotationChanged);
    const auto send = [&](QEvent::Type type, QPointF position, Qt::MouseButtons buttons) {
        QMouseEvent event(type, position, view.mapToGlobal(position), Qt::NoButton, buttons,
                          Qt::NoModifier);
        QCoreApplication::sendEvent(&view, &event);
    };
    send(QEvent::MouseButtonPress, {10, 10}, Qt::LeftButton);
    send(QEvent::MouseMove, {20, 10}, Qt::LeftButton);
    send(QEvent::MouseMove, {90, 90}, Qt::NoButton);
    QCOMPARE(spy.size(), 1);
    QCOMPARE(view.yRotation(), 80);
    QCOMPARE(view.xRotation(), 0);
    send(QEvent::MouseMove, {93, 92}, Qt::RightButton);
    QCOMPARE(view.zRotation(), 24);
    QCOMPARE(view.xRotation(), 16);
    QCOMPARE(view.yRotation(), 80);
}

static const TestCase<DocumentEditorTest> test("DocumentEditorTest");

#include "DocumentEditorTest.moc"
