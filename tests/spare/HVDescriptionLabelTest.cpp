#include "TestCase.h"

#include "graph_editor/HVNodeDescriptionEdit.h"
#include "spare/HVDescriptionLabel.h"

#include <QLabel>

class HVDescriptionLabelTest : public QObject
{
    Q_OBJECT

private slots:
    void clearingLeavesThePicture()
    {
        const HVUtils::HelpItem item{"Noise", "Has octaves.", {}};
        HVDescriptionLabel label;
        const QImage image(200, 100, QImage::Format_RGB32);
        label.setImage(&image);
        label.displayHelpItem(&item);
        const auto* text = label.findChild<HVNodeDescriptionEdit*>();
        QCOMPARE(text->toPlainText(), "Noise\nHas octaves.");
        label.clear();
        QCOMPARE(text->toPlainText(), "");
        QVERIFY(!label.findChild<QLabel*>()->pixmap().isNull());
    }
};

static const TestCase<HVDescriptionLabelTest> registration("HVDescriptionLabelTest");
#include "HVDescriptionLabelTest.moc"
