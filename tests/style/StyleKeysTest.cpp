#include "TestCase.h"

#include "style/HVStyleConfig.h"

#include <QFont>
#include <QLinearGradient>
#include <QPen>
#include <QPixmap>

/// The shipped style file has every value that the program asks for.
class StyleKeysTest : public QObject
{
    Q_OBJECT

    struct Key
    {
        QString name;
        QString type;
        QString size;
    };

    static QList<Key> keys()
    {
        QFile file(testData("style-keys.tsv"));
        if (!file.open(QIODevice::ReadOnly)) return {};
        QList<Key> result;
        QStringList lines = QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts);
        lines.removeFirst();
        for (const QString& line : lines) {
            const QStringList columns = line.split('\t');
            result.append({columns[0], columns[1], columns[2]});
        }
        return result;
    }

    static int metaType(const QString& type)
    {
        static const QHash<QString, QMetaType> types{
            {"bool", QMetaType::fromType<bool>()},
            {"color", QMetaType::fromType<QColor>()},
            {"font", QMetaType::fromType<QFont>()},
            {"image", QMetaType::fromType<QPixmap>()},
            {"linear_gradient", QMetaType::fromType<QLinearGradient>()},
            {"pen", QMetaType::fromType<QPen>()},
            {"prefix", QMetaType::fromType<QString>()},
            {"size", QMetaType::fromType<QSize>()},
        };
        return types.value(type).id();
    }

private slots:
    void everyKeyHasAValueOfItsType()
    {
        QVERIFY(keys().size() > 400);
        const HVStyleConfig& config = *HVStyleConfig::instance();
        QStringList wrong;
        for (const Key& key : keys()) {
            const QVariant value = config.value<QVariant>(key.name);
            if (value.typeId() != metaType(key.type))
                wrong.append(key.name + " is no " + key.type);
            else if (key.type == "color" && !value.value<QColor>().isValid())
                wrong.append(key.name + " is no colour");
            else if (key.type == "linear_gradient" &&
                     value.value<QLinearGradient>().stops().size() < 2)
                wrong.append(key.name + " has too few colours");
        }
        QCOMPARE(wrong, QStringList());
    }

    /// Layouts measure one picture of a family and paint another.
    void picturesHaveTheirSize()
    {
        QStringList wrong;
        for (const Key& key : keys()) {
            if (key.type != "image") continue;
            const QSize size = HVStyleConfig::instance()->value<QPixmap>(key.name).size();
            const QString text = QString("%1x%2").arg(size.width()).arg(size.height());
            if (text != key.size) wrong.append(key.name + " is " + text + ", not " + key.size);
        }
        QCOMPARE(wrong, QStringList());
    }

    void programCarriesItsOwnPictures()
    {
        for (const char* name : {":/Tessaro", ":/backward", ":/forward"})
            QVERIFY2(!QPixmap(name).isNull(), name);
    }

    void tiedColoursAreEqual()
    {
        const auto colour = [](const char* key) {
            return HVStyleConfig::instance()->value<QColor>(key);
        };
        QCOMPARE(colour("Dialog.borderColor2"), colour("AppPalette.active.windowColor"));
        QCOMPARE(colour("MenuItem.paletteButton"), colour("MenuItem.backgroundColor"));
        QCOMPARE(colour("MenuItem.paletteHighlight"), colour("MenuItem.selected.backgroundColor"));
    }
};

static const TestCase<StyleKeysTest> styleKeysTest("StyleKeysTest");
#include "StyleKeysTest.moc"
