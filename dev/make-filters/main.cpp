// Turns the texts of resources/catalogue into the files that the program reads:
// make_filters TARGET FILE...
// resources/catalogue/README.md explains how they are written.

#include "hv_utils/hvu_base64.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QColor>
#include <QDomDocument>
#include <QFileInfo>
#include <QHashSeed>
#include <QRegularExpression>
#include <QSaveFile>

#include <cstdio>

using HVKYXNodes::KYXNodeGraph;
using HVNodes::Node;

namespace {

struct Mistake
{
    QString text;
};

/// A word, or words in quotes, that may be followed by "=" and a value.
struct Item
{
    QString key;
    QString value;
    bool isQuoted = false;
};

QString unquoted(const QString& text)
{
    return text.startsWith('"') ? text.mid(1, text.size() - 2) : text;
}

QList<Item> itemsOf(const QString& line)
{
    static const QRegularExpression item(R"re(("[^"]*"|[^\s="]+)(?:=("[^"]*"|\S+))?)re");
    QList<Item> items;
    for (const QRegularExpressionMatch& match : item.globalMatch(line))
        items.append({unquoted(match.captured(1)), unquoted(match.captured(2)),
                      match.captured(1).startsWith('"')});
    return items;
}

HVUtils::Color colourOf(const QString& text)
{
    const QColor colour(text);
    if (!colour.isValid()) throw Mistake{text + " is no colour"};
    return HVKYXNodes::linearColor(colour.rgb());
}

template <class T>
int setNumbers(HVUtils::NumGroupParameter<T>* parameter, const QString& text)
{
    const QStringList numbers = text.split(',');
    for (int i = 0; i < numbers.size(); ++i) {
        bool isNumber = false;
        const auto value = T(numbers[i].toDouble(&isNumber));
        if (!isNumber || i >= parameter->numValues() || parameter->setValue(value, i) < 0)
            return -1;
    }
    return 0;
}

int setChoice(HVUtils::ListParameter* parameter, const QString& text)
{
    const auto plain = [](QString name) { return name.remove(' ').remove('_').toLower(); };
    for (const HVUtils::ListItem& item : parameter->items())
        if (plain(item.name) == plain(text)) return parameter->setValue(item.id);
    return -1;
}

int setParameter(HVUtils::Parameter* parameter, const QString& text)
{
    if (HVUtils::ColorParameter* colour = *parameter) return colour->setValue(colourOf(text));
    if (HVUtils::ListParameter* list = *parameter) return setChoice(list, text);
    if (HVUtils::NumGroupParameter<int>* number = *parameter) return setNumbers(number, text);
    if (HVUtils::NumGroupParameter<float>* number = *parameter) return setNumbers(number, text);
    return -1;
}

/// One filter, read line by line.
class Filter
{
public:
    Filter()
        : m_graph(new KYXNodeGraph(&m_outer))
    {
        m_outer.addNode(m_graph);
        add("photo", "orgimage");
        add("result", "filtimage");
        connect("alpha", "photo.alpha", m_nodes["result"]);
    }

    void readLine(const QString& line)
    {
        static const QRegularExpression fact(R"(^(\w+): +(.*)$)");
        static const QRegularExpression statement(R"(^(\w+) = (\S+)(.*)$)");
        if (line.trimmed().isEmpty() || line.startsWith('#')) return;
        if (line.startsWith(' ')) return showParameter(itemsOf(line));
        if (const auto match = fact.match(line); match.hasMatch()) {
            m_facts[match.captured(1)] = match.captured(2);
            return;
        }
        const auto match = statement.match(line);
        if (!match.hasMatch()) throw Mistake{"This is neither a fact nor a node"};
        if (match.captured(1) == "result")
            return connect("rgb", match.captured(2), m_nodes["result"]);
        m_last = add(match.captured(1), match.captured(2));
        for (const Item& item : itemsOf(match.captured(3))) {
            if (item.isQuoted && item.value.isEmpty())
                m_last->setName(item.key);
            else
                set(item);
        }
    }

    QByteArray content(const QString& uuid)
    {
        m_graph->setName(m_facts["name"]);
        const std::unique_ptr<QDomDocument> document(
            m_outer.store(m_outer.nodes(), false, false, true));
        QDomElement element = document->createElement("template");
        m_facts["uuid"] = uuid;
        for (const char* key : {"name", "type", "version", "description", "uuid"}) {
            if (m_facts[key].isEmpty()) throw Mistake{QString("It has no ") + key};
            element.setAttribute(key, HVUtils::toBase64(m_facts[key]));
        }
        document->documentElement().appendChild(element);
        return document->toByteArray(1);
    }

private:
    Node* add(const QString& id, const QString& type)
    {
        for (const char* family : {"operator.", "generator.", ""}) {
            Node* node = m_graph->addNode(family + type);
            if (!node) continue;
            for (const HVUtils::ParameterList& list : node->paramContainer()->paramLists())
                for (HVUtils::Parameter* parameter : list.parameters)
                    parameter->setDisplayFlagZero(HVUtils::ParamImportant);
            return m_nodes[id] = node;
        }
        throw Mistake{"There is no type " + type};
    }

    /// Connects an input or sets a parameter: they often share a name.
    HVUtils::Parameter* set(const Item& item)
    {
        if (m_last->getTerminal(item.key) && m_nodes.contains(item.value.section('.', 0, 0))) {
            connect(item.key, item.value, m_last);
            return nullptr;
        }
        HVUtils::Parameter* parameter = m_last->paramContainer()->getParamByName(item.key);
        if (!parameter) throw Mistake{"There is no parameter " + item.key};
        if (setParameter(parameter, item.value) < 0)
            throw Mistake{item.key + " cannot be " + item.value};
        return parameter;
    }

    void connect(const QString& input, const QString& source, Node* target)
    {
        Node* from = m_nodes.value(source.section('.', 0, 0));
        if (!from) throw Mistake{"There is no node " + source};
        QString output = source.section('.', 1);
        for (const HVNodes::Terminal* terminal : from->terminals())
            if (output.isEmpty() && terminal->isOutput()) output = terminal->name();
        const HVNodes::Terminal* terminal = from->getTerminal(output);
        if (terminal && !terminal->holdsMany() && terminal->numPeers() > 0)
            throw Mistake{source + " can feed one input only"};
        if (target->connect(input, from, output) < 0)
            throw Mistake{source + " does not fit " + input};
    }

    void showParameter(const QList<Item>& items)
    {
        if (items.size() != 2 || !items[0].isQuoted || !m_last)
            throw Mistake{"A label and a parameter are expected"};
        HVUtils::Parameter* parameter = set(items[1]);
        if (!parameter) throw Mistake{items[1].key + " is connected"};
        parameter->setUserDescription(items[0].key);
        parameter->setDisplayFlagOne(HVUtils::ParamImportant);
    }

    KYXNodeGraph m_outer;
    KYXNodeGraph* m_graph;
    QMap<QString, QString> m_facts;
    QMap<QString, Node*> m_nodes;
    Node* m_last = nullptr;
};

void make(const QString& path, const QString& folder)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw Mistake{path + ": cannot be read"};
    const QStringList lines = QString::fromUtf8(file.readAll()).split('\n');
    const QString uuid = QFileInfo(path).completeBaseName();
    Filter filter;
    for (int i = 0; i < lines.size(); ++i) {
        try {
            filter.readLine(lines[i]);
        } catch (const Mistake& mistake) {
            throw Mistake{QString("%1:%2: %3").arg(path).arg(i + 1).arg(mistake.text)};
        }
    }
    QSaveFile target(folder + '/' + uuid);
    const QByteArray content = filter.content(uuid);
    if (!target.open(QIODevice::WriteOnly) || target.write(content) < 0 || !target.commit())
        throw Mistake{target.fileName() + ": cannot be written"};
}

} // namespace

int main(int argc, char** argv)
{
    // The same files each time: the order of attributes depends on it.
    QHashSeed::setDeterministicGlobalSeed();
    try {
        for (int i = 2; i < argc; ++i) make(QFile::decodeName(argv[i]), QFile::decodeName(argv[1]));
    } catch (const Mistake& mistake) {
        std::fprintf(stderr, "%s\n", qPrintable(mistake.text));
        return 1;
    }
    return 0;
}
