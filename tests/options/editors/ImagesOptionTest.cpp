#include "TestCase.h"

#include "OptionStreams.h"
#include "hv_utils/hvu_resources.h"
#include "options/editors/PopupImages.h"
#include "options/editors/ResourceManager.h"
#include "options/editors/TexturesOption.h"

#include <QLabel>
#include <QSignalSpy>
#include <QTableWidget>

namespace {

QList<QImage> pictures(int count)
{
    QList<QImage> images;
    for (int i = 0; i < count; ++i) {
        images.append(QImage(64, 32, QImage::Format_RGB32));
        images.last().fill(QColor(i, 0, 0));
    }
    return images;
}

} // namespace

class ImagesOptionTest : public QObject
{
    Q_OBJECT

private slots:
    void picturesFillTheGridRowByRow()
    {
        ImagesOption option(4, "Pictures");
        option.setImages({});
        QCOMPARE(option.currentIndex(), -1);
        option.setImages(pictures(5));
        QCOMPARE(option.rowCount(), 2);
        QCOMPARE(option.getCellWidget(1, 0)->pixmap().size(), QSize(28, 14));
        QVERIFY(!option.getCellWidget(1, 1));
        QCOMPARE(option.currentIndex(), 0);

        QSignalSpy indices(&option, &ImagesOption::currentIndexChanged);
        option.setCurrentCell(1, 0);
        QCOMPARE(option.currentIndex(), 4);
        // An empty place leaves the selection where it was.
        option.setCurrentCell(1, 2);
        QCOMPARE(option.currentIndex(), 4);
        QCOMPARE(option.widget()->findChild<QTableWidget*>()->currentColumn(), 0);
        for (const QList<QVariant>& index : indices) QCOMPARE(index.first().toInt(), 4);
    }

    void popUpsShowWhatTheirCellsHaveRoomFor()
    {
        PopupImages option(4, pictures(4));
        option.widget()->show();
        const QLabel* label = option.getCellWidget(0, 3);
        QCOMPARE(label->pixmap().size(), label->size());
    }

    void clicksTakeThePictureThatIsSeen()
    {
        ImagesOption option(4, "Pictures");
        option.setImages(pictures(8));
        const auto* grid = option.widget()->findChild<QTableWidget*>();
        for (const int width : {160, 320}) {
            option.widget()->resize(width, 120);
            option.widget()->show();
            for (int i = 0; i < 8; ++i) {
                const QRect cell = grid->cellWidget(i / 4, i % 4)->geometry();
                QVERIFY(grid->viewport()->rect().contains(cell));
                QCOMPARE(grid->indexAt(cell.center()), grid->model()->index(i / 4, i % 4));
            }
        }
    }

    void tabPassesByWithoutChoosing()
    {
        ImagesOption option(4, "Pictures");
        option.setImages(pictures(5));
        QTest::keyClick(option.widget()->findChild<QTableWidget*>(), Qt::Key_Tab);
        QCOMPARE(option.currentIndex(), 0);
    }

    void modelsAndStreamsHoldTheIndex()
    {
        Model<int> model(3);
        ImagesOption option(4, "Pictures");
        option.setImages(pictures(6));
        QSignalSpy images(&option, &ImagesOption::imageChanged);
        model.addItem(&option);
        QCOMPARE(option.currentIndex(), 3);
        QCOMPARE(images.last().first().value<QImage>().pixelColor(0, 0).red(), 3);

        ImagesOption copy(4, "Copy");
        copy.setImages(pictures(6));
        read(copy, bytesOf(option));
        QCOMPARE(copy.currentIndex(), 3);

        // The folder may have shrunk since.
        ImagesOption small(4, "Small");
        small.setImages(pictures(2));
        images.clear();
        read(small, bytesOf(option));
        QCOMPARE(small.currentIndex(), -1);
        QVERIFY(small.getImage(3).isNull());
        model.setValue(40);
        QCOMPARE(option.currentIndex(), -1);
        QCOMPARE(images.size(), 0);
    }

    void folderPicturesComeByName()
    {
        const QDir folder(HVUtils::resourcesFolder());
        const QString name = "images-option-test";
        QVERIFY(folder.mkpath(name));
        int i = 0;
        for (const char* file : {"b.png", "A.png", "01-dry-brush.png"})
            pictures(3).at(i++).save(folder.filePath(name + "/" + file));
        ImagesOption option(4, "Pictures");
        option.loadImages("no such folder");
        QCOMPARE(option.imagesCount(), 0);
        option.loadImages(name);
        QCOMPARE(option.imagesCount(), 3);
        for (int i = 0; i < 3; ++i) QCOMPARE(option.getImage(i).pixelColor(0, 0).red(), 2 - i);
        const auto* grid = option.widget()->findChild<QTableWidget*>();
        QCOMPARE(grid->item(0, 0)->data(Qt::AccessibleTextRole).toString(), "Dry brush");
        QVERIFY(option.getCellWidget(0, 2)->pixmap().isNull());
        option.widget()->show();
        QCOMPARE(option.getCellWidget(0, 2)->pixmap().size(), QSize(28, 14));
        QDir(folder.filePath(name)).removeRecursively();
        // Read once, they stay for a while.
        QVERIFY(!option.getImage(0).isNull());
    }

    void texturesBecomeBrushes()
    {
        TexturesOption option("Textures");
        auto* textures = option.findChild<ImagesOption*>();
        QVERIFY(textures->imagesCount() > 0);
        QVERIFY(!option.brush().textureImage().isNull());

        QImage texture(200, 100, QImage::Format_RGB32);
        texture.fill(Qt::white);
        emit textures->imageChanged(texture);
        option.findChildren<IntOption*>().at(1)->setValue(40);
        const QImage tile = option.brush().textureImage();
        QCOMPARE(tile.size(), QSize(50, 25));
        QVERIFY(std::abs(tile.pixelColor(3, 3).alpha() - 102) <= 1);
        QCOMPARE(option.opacity(), 0.4);

        option.setEnabled(true);
        QVERIFY(!textures->widget()->isEnabled());
        option.findChild<BoolOption*>()->setValue(true);
        QVERIFY(textures->widget()->isEnabled());
    }
};

static const TestCase<ImagesOptionTest> imagesOptionTest("ImagesOptionTest");
#include "ImagesOptionTest.moc"
