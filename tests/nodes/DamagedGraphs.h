/*
 * Builds one intact graph document, then for each seed damages a copy of it in one to six steps
 * and loads the result. The loaded graph goes through a few random edits whatever the loader
 * returned, and at times it is stored and loaded again or parameters are created straight from the
 * damaged elements. All choices come from one generator seeded at the start of test(), so the
 * order of the draws is part of what a seed means: an additional draw shifts the choices after it.
 */
#pragma once

#include "hv_utils/hvu_xml.h"
#include "nodes/TestNodes.h"

#include <QHashFunctions>

#include <random>

/// Makes damaged graph files and does with them what the program does with downloaded ones. Every
/// seed gives another file.
class DamagedGraphs
{
public:
    DamagedGraphs()
    {
        // Or attributes would come in another order in every run.
        QHashSeed::setDeterministicGlobalSeed();
        using namespace TestNodes;
        PortGraph graph;
        TestNode* source = addNode(graph);
        auto* inner = addGraph<PortGraph>(graph);
        TestNode* inside = addNode(*addGraph(*inner));
        TestNode* last = addNode(graph);
        source->connect("out", inner, "rgbIn");
        source->connect("out", inside, "in");
        last->connect("in", inner, "rgbOut");
        source->connect("out", last, "in2");
        for (int frame : {2, 9}) graph.paramContainer()->setKeyframeAt(frame);
        graph.paramContainer()->setCurrentFrame(2);
        m_original.reset(graph.store(graph.nodes(), false, true, true));
        // Reads the parameters of source, which dies with graph at the end of this constructor.
        addFreeParameters(*source);
    }

    /// Returns whether the loader took the file.
    bool test(unsigned int seed)
    {
        m_random.seed(seed);
        // A deep copy, so the damage of one seed never reaches the file of the next.
        QDomDocument document = m_original->cloneNode(true).toDocument();
        QList<QDomElement> all = elements(document);
        // below(6) gives 0 to 5 and the loop still runs at 0, which makes one to six changes.
        for (int damage = below(6); damage >= 0; --damage) change(document, &all);

        TestNodes::PortGraph graph;
        // Drawn in a statement of its own, because C++ leaves the order in which arguments are
        // evaluated open and the call below draws too.
        const auto flag = HVNodes::loadConnFlag(below(3));
        const bool isLoaded = graph.load(document.documentElement(), below(2), flag) == 0;
        use(graph);
        if (below(4) == 0) storeAndLoad(graph);
        if (below(4) == 0) createParameters(all);
        return isLoaded;
    }

private:
    // Gives 0 to end - 1; end must not be 0. The plain remainder is the same with every standard
    // library, which std::uniform_int_distribution does not promise.
    int below(int end) { return int(m_random() % unsigned(end)); }
    // The list must not be empty. The result is a copy, but a copied QDomElement still refers to
    // the same node, so changes made through it reach the document.
    template <class List>
    auto oneOf(const List& list)
    {
        return list[below(int(list.size()))];
    }

    void storeAndLoad(const HVNodes::NodeGraph& graph)
    {
        const std::unique_ptr<QDomDocument> document(
            graph.store(graph.nodes(), false, true, below(2)));
        TestNodes::TestGraph copy;
        copy.load(document->documentElement(), true, HVNodes::LoadAllConnections);
    }

    // Also gets elements that were cut out of the document, since the list still holds them.
    // createParameter() may return null, so only a real parameter is cloned.
    static void createParameters(const QList<QDomElement>& elements)
    {
        for (const QDomElement& element : elements) {
            if (element.tagName() != "parameter") continue;
            const std::unique_ptr<HVUtils::Parameter> parameter(HVUtils::createParameter(element));
            const std::unique_ptr<HVUtils::Parameter> clone(parameter ? parameter->clone()
                                                                      : nullptr);
        }
    }

    // Puts copies of the node's parameters directly below the root, each with a key at frame 4
    // that the node itself does not get. createParameters() can find them there by their tag.
    void addFreeParameters(TestNodes::TestNode& node)
    {
        QDomElement root = m_original->documentElement();
        for (HVUtils::Parameter* parameter :
             node.paramContainer()->paramLists().first().parameters) {
            const std::unique_ptr<HVUtils::Parameter> free(parameter->clone());
            free->setKeyframeAt(4);
            QDomElement element = m_original->createElement("parameter");
            free->store(element, *m_original);
            root.appendChild(element);
        }
    }

    static QList<QDomElement> elements(const QDomDocument& document)
    {
        QList<QDomElement> list{document.documentElement()};
        // The list grows while it is read, so this goes by index: a root with children a and b,
        // where a holds c, gives root, a, b, c.
        for (int i = 0; i < list.size(); ++i) {
            QDomElement child = list[i].firstChildElement();
            for (; !child.isNull(); child = child.nextSiblingElement()) list.append(child);
        }
        return list;
    }

    // Half of the draws, 4 to 7, change an attribute. Both picks may be the same element, or one
    // that an earlier change cut out; such a change leaves the file as it is.
    void change(QDomDocument& document, QList<QDomElement>* all)
    {
        QDomElement element = oneOf(*all);
        QDomElement other = oneOf(*all);
        switch (below(8)) {
        case 0:
            element.parentNode().removeChild(element);
            break;
        case 1: // into another place, even below itself
            // Cloning first keeps an element from becoming its own ancestor. Only the top of the
            // clone joins the list, not its children.
            all->append(other.appendChild(element.cloneNode(true)).toElement());
            break;
        case 2:
            element.setTagName(other.tagName());
            break;
        case 3:
            all->append(
                element.parentNode().insertAfter(element.cloneNode(true), element).toElement());
            break;
        default:
            changeAttribute(element, other);
        }
        // The root can be picked for removal too. An empty graph then takes its place, so that
        // there is still an element to load.
        if (document.documentElement().isNull())
            document.appendChild(document.createElement("graph"));
    }

    void changeAttribute(QDomElement& element, const QDomElement& other)
    {
        static const QStringList values = {"",           "-1",          "0",          "1",    "3",
                                           "2147483647", "-2147483648", "2147483645", "1e39", "nan",
                                           "inf",        "-0.5",        "99",         "300",  "x"};
        const QDomNamedNodeMap attributes = element.attributes();
        if (attributes.isEmpty()) return;
        const QString name = attributes.item(below(attributes.size())).nodeName();
        const QDomNamedNodeMap others = other.attributes();
        // If other has attributes, 3 of 24 draws remove the attribute, 7 copy a value from other
        // and 14 take one from the list.
        if (below(8) == 0)
            element.removeAttribute(name);
        else if (below(3) == 0 && !others.isEmpty())
            element.setAttribute(name, others.item(below(others.size())).nodeValue());
        else
            element.setAttribute(name, oneOf(values));
    }

    /// A short session with the graph.
    void use(HVNodes::NodeGraph& graph)
    {
        graph.sortNodes();
        HVUtils::IParameterContainer* keys = graph.paramContainer();
        keys->setCurrentFrame(below(12));
        keys->moveKeyframe(2, below(12));
        keys->setKeyframeAt(below(12));
        // Checked before each step, since a removal can empty the graph and oneOf() needs an
        // entry. Nodes are picked anew because the step before may have moved or deleted them.
        for (int step = 0; step < 4 && !graph.nodes().isEmpty(); ++step) {
            HVNodes::Node* node = oneOf(graph.nodes());
            HVNodes::Node* other = oneOf(graph.nodes());
            switch (below(6)) {
            case 0:
                graph.collapse(node);
                break;
            case 1:
                // A plain node has no graph to give, so expand() and attach() also get null here.
                graph.expand(node->toNodeGraph());
                break;
            case 2:
                graph.attach(node, other->toNodeGraph());
                break;
            case 3:
                graph.removeNode(node);
                break;
            default:
                node->connect(other);
            }
            graph.update();
            graph.numTerminals();
        }
    }

    std::unique_ptr<QDomDocument> m_original;
    std::mt19937 m_random;
};
