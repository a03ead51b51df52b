#include "TestCase.h"

#include "FileContent.h"
#include "NodeRig.h"
#include "graphfilters/KyxLibrary.h"
#include "graphui/HVParamAtom.h"
#include "graphui/HVParamCrucial.h"
#include "kyx_nodes/hvkn_scriptnodehandler.h"
#include "webapi/ApiSettings.h"

namespace {

QList<QFileInfo> catalogue()
{
    return QDir(ApiSettings::catalogueFolder()).entryInfoList(QDir::Files, QDir::Name);
}

QString helpPage(const QString& name)
{
    return contentOf(testData("../../resources/help/pages/" + name));
}

/// What connects the nodes of a graph, each connection once.
int connectionsIn(const HVNodes::NodeGraph* graph)
{
    int ends = 0;
    for (const HVNodes::Node* node : graph->nodes())
        for (const HVNodes::Terminal* terminal : node->terminals()) ends += terminal->numPeers();
    return ends / 2;
}

QList<HVUtils::Parameter*> shownParameters(const HVNodes::NodeGraph* graph)
{
    QList<HVUtils::Parameter*> shown;
    for (HVNodes::Node* node : graph->nodes())
        for (const HVUtils::ParameterList& list : node->paramContainer()->paramLists())
            for (HVUtils::Parameter* parameter : list.parameters)
                if (parameter->displayFlags() & HVUtils::ParamImportant) shown.append(parameter);
    return shown;
}

QImage filtered(const GraphFilter& filter, const QImage& picture)
{
    HVKYXNodes::KYXNodeGraph* graph = filter.graph();
    return graph->setUp(picture) < 0 || graph->filter(nullptr) < 0 ? QImage()
                                                                   : graph->resultImage();
}

} // namespace

/// The filters that ship with the program, and those that its help tells people to write.
class CatalogueTest : public QObject
{
    Q_OBJECT

private slots:
    void offersFilters_data()
    {
        QTest::addColumn<QString>("path");
        QVERIFY(!catalogue().isEmpty());
        for (const QFileInfo& file : catalogue())
            QTest::newRow(qPrintable(file.fileName())) << file.filePath();
    }
    void offersFilters()
    {
        QFETCH(QString, path);
        const GraphFilterPtr filter = GraphFilter::fromTemplate(path);
        QVERIFY(filter);
        const HVTemplate& info = filter->info();
        QVERIFY(info.type == KyxLibrary::FILTER || info.type == KyxLibrary::EFFECT);
        QCOMPARE(info.uuid, QFileInfo(path).fileName());
        QVERIFY(!info.version.isEmpty() && !info.description.isEmpty());
        QCOMPARE(connectionsIn(filter->graph()), contentOf(path).count("<connection "));
        QVERIFY(helpPage("tools/graph-filter-list.html").contains("<th>" + info.name + "</th>"));

        const QImage photo = NodeRig::varied(90, 60);
        const QImage result = filtered(*filter, photo);
        QCOMPARE(result.size(), photo.size());
        QVERIFY(result != photo);
        QVERIFY(result.convertToFormat(QImage::Format_Alpha8) ==
                photo.convertToFormat(QImage::Format_Alpha8));

        // The panel leaves out settings of all but one node of a type.
        HVParamCrucial panel(filter->object(), nullptr, false);
        const QList<HVUtils::Parameter*> shown = shownParameters(filter->graph());
        QVERIFY(!shown.isEmpty());
        QCOMPARE(panel.atoms().size(), shown.size());
        for (const HVUtils::Parameter* parameter : shown)
            QVERIFY2(!parameter->userDescription().isEmpty(), qPrintable(parameter->name()));
        panel.setInDestruction();
    }

    void hasNoTwoOfAName()
    {
        QStringList names;
        for (const QFileInfo& file : catalogue())
            names.append(GraphFilter::fromTemplate(file.filePath())->info().name);
        QCOMPARE(names.removeDuplicates(), 0);
    }

    void helpShowsAFilterThatWorks()
    {
        const QString path = written("warm-light", examples().at(0));
        const GraphFilterPtr filter = GraphFilter::fromTemplate(path);
        QVERIFY(filter);
        QCOMPARE(filter->info().name, "Warm Light");
        QCOMPARE(filter->info().uuid, "warm-light");
        QCOMPARE(shownParameters(filter->graph()).size(), 2);
        const QRgb warm = filtered(*filter, NodeRig::flat(4, 4, 0x808080)).pixel(1, 1);
        QVERIFY(qRed(warm) > 140 && qBlue(warm) < 128);
    }

    void helpShowsAScriptThatWorks()
    {
        const QStringList texts = examples();
        const GraphFilterPtr project =
            GraphFilter::fromProject(written("waves.kyxog", texts.at(4)));
        QVERIFY(project);
        HVNodes::Node* node = project->graph()->findNode(3, false);
        QCOMPARE(node->paramContainer()->auxData().value("KYXScriptNodeUuid").toString(), "waves");
        HVKYXNodes::KYXScriptNode script("waves");
        script.code = texts.at(2);
        HVKYXNodes::KYXScriptNodeHandler::bind(this, node, &script);

        const QImage photo = NodeRig::varied(90, 60);
        const QImage result = filtered(*project, photo);
        QCOMPARE(result.pixel(30, 0), photo.pixel(30, 0));
        QCOMPARE(result.pixel(30, 20) & 0xFFFFFF, photo.pixel(39, 20) & 0xFFFFFF);
    }

signals:
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();

private:
    /// The examples of the help page, in their order.
    static QStringList examples()
    {
        static const QRegularExpression example("<pre>\n(.*?)</pre>",
                                                QRegularExpression::DotMatchesEverythingOption);
        QStringList texts;
        for (const auto& match : example.globalMatch(helpPage("own-filters.html")))
            texts.append(
                match.captured(1).replace("&lt;", "<").replace("&gt;", ">").replace("&amp;", "&"));
        return texts;
    }
    QString written(const QString& name, const QString& text)
    {
        QFile file(m_folder.filePath(name));
        if (!file.open(QIODevice::WriteOnly) || file.write(text.toUtf8()) < 0) return {};
        return file.fileName();
    }

    QTemporaryDir m_folder;
};

static const TestCase<CatalogueTest> registration("CatalogueTest");

#include "CatalogueTest.moc"
