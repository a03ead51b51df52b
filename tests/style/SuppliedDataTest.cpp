#include "TestCase.h"

#include "hv_utils/hvu_resources.h"
#include "style/HVStyleConfig.h"

#include <QXmlStreamReader>

/// What the tools find in the resources folder: masks, brush shapes, textures, document sizes.
class SuppliedDataTest : public QObject
{
    Q_OBJECT

    static QList<QImage> pictures(const char* key)
    {
        QDir folder(HVUtils::resourcesFolder() + HVStyleConfig::instance()->value<QString>(key));
        QList<QImage> images;
        for (const QString& name : folder.entryList({"*.png"}, QDir::Files, QDir::Name))
            images.append(QImage(folder.filePath(name)));
        return images;
    }

private slots:
    /// The ground's colour is read at (0, 0); a soft or clear pixel would count as an edge.
    void falloffMasksAreBlackAndWhite()
    {
        const QList<QImage> masks = pictures("brushes_shapemask_folder");
        QVERIFY(masks.size() >= 8);
        for (const QImage& mask : masks) {
            QVERIFY(mask.width() >= 256 && mask.height() >= 256);
            QCOMPARE(mask.pixel(0, 0), qRgb(0, 0, 0));
            QCOMPARE(mask.pixel(mask.rect().center()), qRgb(255, 255, 255));
            for (int y = 0; y < mask.height(); ++y) {
                for (int x = 0; x < mask.width(); ++x) {
                    const QRgb pixel = mask.pixel(x, y);
                    const bool edge =
                        x == 0 || y == 0 || x == mask.width() - 1 || y == mask.height() - 1;
                    QVERIFY(pixel == qRgb(0, 0, 0) || (!edge && pixel == qRgb(255, 255, 255)));
                }
            }
        }
    }

    void firstBrushShapeIsPlain()
    {
        const QList<QImage> shapes = pictures("brushes_shapes_folder");
        QVERIFY(shapes.size() >= 8);
        const QImage alpha = shapes.first().convertToFormat(QImage::Format_Alpha8);
        QImage opaque(alpha.size(), QImage::Format_Alpha8);
        opaque.fill(255);
        QCOMPARE(alpha, opaque);
    }

    void texturesFitTogether()
    {
        const QList<QImage> textures = pictures("brushes_images_folder");
        QVERIFY(textures.size() >= 12);
        for (const QImage& texture : textures) {
            QVERIFY(texture.width() <= 512 && texture.height() <= 512);
            // Across the seam colours differ no more than between the columns beside it.
            const auto difference = [&](int left, int right) {
                qint64 sum = 0;
                for (int y = 0; y < texture.height(); ++y)
                    sum += std::abs(qGray(texture.pixel(left, y)) - qGray(texture.pixel(right, y)));
                return sum;
            };
            const int last = texture.width() - 1;
            qint64 usual = 0;
            for (int x = 0; x < last; ++x) usual = std::max(usual, difference(x, x + 1));
            QVERIFY(difference(last, 0) <= usual);
        }
    }

    void documentSizesAreDistinct()
    {
        QFile file(HVUtils::resourcesFolder() + "document_presets.xml");
        QVERIFY(file.open(QIODevice::ReadOnly));
        QXmlStreamReader xml(&file);
        QSet<QString> names, sizes;
        int count = 0;
        while (!xml.atEnd()) {
            if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"size") continue;
            const auto text = [&](const char* name) {
                return xml.attributes().value(QLatin1String(name)).toString();
            };
            ++count;
            QVERIFY(text("width").toInt() > 0 && text("height").toInt() > 0);
            names.insert(text("menu_name"));
            sizes.insert(text("width") + 'x' + text("height") + text("units"));
        }
        QVERIFY(!xml.hasError());
        QCOMPARE(names.size(), count);
        QCOMPARE(sizes.size(), count);
        QVERIFY(!names.contains("Custom"));
    }
};

static const TestCase<SuppliedDataTest> suppliedDataTest("SuppliedDataTest");
#include "SuppliedDataTest.moc"
