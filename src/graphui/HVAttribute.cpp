/*
 * Stores an attribute as a map of named values plus a shared Editor, which answers for two further
 * keys. The editor starts with a bare parameter and turns it into a widget when that is first
 * asked for; from then on the parameter is reached through the widget. Plain copies see each
 * other's edits through the shared editor, but not each other's changes to the map.
 */
#include "graphui/HVAttribute.h"

#include "graphui/HVParamAtom.h"
#include "hv_utils/hvu_params.h"

#include <QPointer>
#include <QUuid>

static constexpr char ATOM[] = "atom";
static constexpr char ATOM_PARAMETER[] = "atom_parameter";

/// A parameter until somebody asks for its editor, which owns it from then on. The editor may go
/// with a widget that has taken it.
class HVAttribute::Editor
{
public:
    explicit Editor(std::unique_ptr<HVUtils::Parameter> parameter)
        : m_unedited(std::move(parameter))
    {
    }
    // If a parent widget has already deleted the atom, the QPointer is null and this does nothing.
    ~Editor() { delete m_atom; }
    Editor(const Editor&) = delete;
    Editor& operator=(const Editor&) = delete;

    HVUtils::Parameter* parameter() const
    {
        // Null once the widget has gone, as it took the parameter with it.
        return m_atom ? m_atom->parameter() : m_unedited.get();
    }
    HVParamAtom* atom()
    {
        // True only before the first call, so the widget is built once. If it is deleted
        // elsewhere, later calls return null and build no other.
        if (m_unedited) {
            m_atom = new HVParamAtom(m_unedited.release());
            m_atom->createUI();
        }
        return m_atom;
    }

private:
    std::unique_ptr<HVUtils::Parameter> m_unedited;
    QPointer<HVParamAtom> m_atom;
};

HVAttribute::HVAttribute(Type type)
{
    // Has to precede the uuid: setType() rebuilds the map and carries over the uuid found there,
    // which is still empty.
    setType(type);
    setValue("uuid", QUuid::createUuid().toString());
}

HVAttribute::Type HVAttribute::type() const
{
    return Type(value("type").toInt());
}

QString HVAttribute::uuid() const
{
    return value("uuid").toString();
}

void HVAttribute::setType(Type type)
{
    const QString names[] = {QObject::tr("Node Parameter"), QObject::tr("Disconnect Nodes"),
                             QObject::tr("Delete Node"),    QObject::tr("Transform Script"),
                             QObject::tr("Variable"),       QObject::tr("Connect Nodes"),
                             QObject::tr("Add Node")};
    // The old uuid and index are read before the assignment replaces the map; a missing index
    // becomes 0.
    m_values = {{"uuid", uuid()}, {"index", value("index").toInt()}, {"type", int(type)}};
    m_editor.reset();
    // The names stand in the order of the enum, so that TransformScript, 3, finds the fourth. A
    // type outside the range gets no name.
    if (type >= NodeParameter && type <= AddNode) setName(names[type]);
}

bool HVAttribute::contains(const QString& key) const
{
    return m_values.contains(key) || (m_editor && (key == ATOM || key == ATOM_PARAMETER));
}

QVariant HVAttribute::value(const QString& key, const QVariant& fallback) const
{
    // Although const, this may create a widget, so it belongs in the GUI thread.
    if (m_editor && key == ATOM) return QVariant::fromValue<void*>(m_editor->atom());
    if (m_editor && key == ATOM_PARAMETER) return QVariant::fromValue<void*>(m_editor->parameter());
    return m_values.value(key, fallback);
}

void HVAttribute::setValue(const QString& key, const QVariant& value)
{
    if (key != ATOM && key != ATOM_PARAMETER) m_values.insert(key, value);
}

HVUtils::Parameter* HVAttribute::parameter() const
{
    return m_editor ? m_editor->parameter() : nullptr;
}

void HVAttribute::setParameter(std::unique_ptr<HVUtils::Parameter> parameter)
{
    // Makes a new editor instead of changing the shared one, so other copies keep theirs. Null
    // leaves this attribute without an editor.
    m_editor = parameter ? std::make_shared<Editor>(std::move(parameter)) : nullptr;
}

HVAttribute HVAttribute::clone() const
{
    HVAttribute copy = *this;
    const HVUtils::Parameter* own = parameter();
    copy.setParameter(std::unique_ptr<HVUtils::Parameter>(own ? own->clone() : nullptr));
    return copy;
}
