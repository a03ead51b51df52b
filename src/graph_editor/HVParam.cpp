#include "graph_editor/HVParam.h"

#include "graph_editor/HVNodeDescription.h"
#include "graph_editor/HVParamEditDialog.h"
#include "graphui/KDSynchronizedFormLayout.h"
#include "graphui/ParamControls.h"
#include "graphui/ParamState.h"
#include "graphui/ValueField.h"
#include "hv_utils/hvu_paramcontainer.h"
#include "style/HVStyleValues.h"
#include "widgets/HVToolBox.h"

#include <QApplication>
#include <QBuffer>
#include <QHelpEvent>
#include <QMetaMethod>
#include <QPointer>
#include <QToolButton>
#include <QVBoxLayout>

using namespace HVUtils;

HVParam::HVParam(IParameterContainer* container, int first, int end, bool noSettingsBar)
    : m_container(container)
    , m_first(first)
    , m_end(end)
    , m_noSettingsBar(noSettingsBar)
{
    container->paramCallbacks().append({paramChangeCallback<HVParam>, this});
    const UndoBlockCallback blocks{undoBlockBeginCallback<HVParam>, undoBlockEndCallback<HVParam>,
                                   this};
    container->setUndoBlockCallback(&blocks);
    setMouseTracking(true);
    setAttribute(Qt::WA_AlwaysShowToolTips);
}

HVParam::~HVParam()
{
    removeFromCallbacks();
    if (m_container->undoBlockCallback().userData == this)
        m_container->setUndoBlockCallback(nullptr);
    for (const Row& row : std::as_const(m_rows)) row.controls->detach();
}

void HVParam::removeFromCallbacks()
{
    m_container->paramCallbacks().removeOne({paramChangeCallback<HVParam>, this});
}

QString HVParam::name() const
{
    return m_container->paramLists().value(m_first).name;
}

QString HVParam::floatToString(float value)
{
    return ValueField::toText(value);
}

void HVParam::createUI()
{
    constexpr int LEAST_WIDTH = 300;
    m_toolBox = new HVToolBox;
    createSections();

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addStrut(LEAST_WIDTH); // long labels need more
    layout->addWidget(m_toolBox);
    if (!m_noSettingsBar) layout->addWidget(createSettingsBar());
    m_description = new HVNodeDescription;
    m_description->displayHelpItem(m_container->helpItem());
    layout->addWidget(m_description);
    setHideDescription(m_hidesDescription);
    rethinkUI();
}

/// A section lasts until the next group box, also in another list. What stands before the first
/// one joins its section.
void HVParam::createSections()
{
    const QList<ParameterList>& lists = m_container->paramLists();
    const int end = m_end < 0 ? int(lists.size()) : std::min(m_end, int(lists.size()));
    QList<QWidget*> pages{new QWidget};
    QList<KDSynchronizedFormLayout*> forms{new KDSynchronizedFormLayout(pages.last())};
    for (int i = m_first; i < end; ++i) {
        for (Parameter* parameter : lists[i].parameters) {
            if (parameter->type() != GroupBoxParamType) {
                addRow(forms.last(), parameter, i);
                continue;
            }
            if (!m_headers.isEmpty()) {
                pages.append(new QWidget);
                forms.append(new KDSynchronizedFormLayout(pages.last()));
            }
            m_headers.append(parameter->uiText());
        }
    }
    if (m_headers.isEmpty()) { // no group box, no section
        delete pages.takeFirst();
        return;
    }
    for (int i = 0; i < pages.size(); ++i) {
        forms[i]->setSynchronizedLayouts(forms);
        m_toolBox->addItem(pages[i], computeGroupBoxHeader(m_headers[i]));
        m_toolBox->setExpanded(i, true);
    }
}

void HVParam::addRow(KDSynchronizedFormLayout* form, Parameter* parameter, int list)
{
    if (parameter->type() == ImageParamType) return;
    auto* controls = new ParamControls(parameter, this);
    controls->setLabel(parameter->uiText());
    controls->setShowsAlpha(true);
    controls->addTo(form);
    // The description below the sections says it instead.
    for (QWidget* widget : controls->widgets()) widget->setToolTip({});
    connect(controls, &ParamControls::changing, this,
            [this] { m_before.reset(storeParamState()); });
    connect(controls, &ParamControls::changed, this, [this] { announce(std::move(m_before)); });
    connect(controls, &ParamControls::fileWanted, this,
            [this, parameter] { chooseFile(parameter); });
    m_rows.append({controls, list, std::max(0, int(m_headers.size()) - 1)});
}

QWidget* HVParam::createSettingsBar()
{
    auto* bar = new QWidget;
    bar->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    auto* layout = new QHBoxLayout(bar);
    layout->setContentsMargins(-1, 2, -1, 2);
    auto* button = new QToolButton;
    button->setAutoRaise(true);
    button->setToolTip(tr("Edit Parameter Settings"));
    button->setAccessibleName(button->toolTip());
    button->setIcon(HVStyleValues::pixmap("preferences"));
    button->setIconSize(QSize(20, 20));
    connect(button, &QToolButton::clicked, this, &HVParam::editSettings);
    layout->addWidget(button);
    layout->addItem(new QSpacerItem(10, 10, QSizePolicy::Expanding, QSizePolicy::Expanding));
    return bar;
}

void HVParam::setHideDescription(bool hide)
{
    m_hidesDescription = hide;
    if (m_description) m_description->setVisible(!hide);
}

void HVParam::editSettings()
{
    HVParamEditDialog(this, m_container).exec();
}

/// When several lists share a section, the last one decides.
void HVParam::rethinkUI()
{
    const QList<ParameterList>& lists = m_container->paramLists();
    for (const Row& row : std::as_const(m_rows))
        if (row.list < lists.size()) m_toolBox->setVisible(row.section, lists[row.list].active);
}

void HVParam::refresh()
{
    for (const Row& row : std::as_const(m_rows)) row.controls->refresh();
    updateGroupBoxHeaders();
}

void HVParam::applyParamStateToUI()
{
    refresh();
    emit parameterChanged(m_container);
}

void HVParam::paramChanged(Parameter*)
{
    rethinkUI();
    refresh();
    if (std::exchange(m_isChangeWaiting, true)) return;
    const auto tell = [this] {
        if (std::exchange(m_isChangeWaiting, false)) emit parameterChanged(m_container);
    };
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

void HVParam::announce(std::unique_ptr<QBuffer> before)
{
    m_isChangeWaiting = false;
    updateGroupBoxHeaders();
    const QPointer<HVParam> self = this;
    announceUndo(std::move(before));
    if (self) emit parameterChanged(m_container);
}

/// Where nobody listens, nobody would delete the buffer.
void HVParam::announceUndo(std::unique_ptr<QBuffer> before)
{
    if (isSignalConnected(QMetaMethod::fromSignal(&HVParam::addParamUndo)))
        emit addParamUndo(this, before.release());
}

void HVParam::chooseFile(Parameter* parameter)
{
    const QPointer<HVParam> self = this;
    const QString path = ParamControls::chooseFile(window(), tr("Open File"), tr("File (*.*)"));
    if (!self || path.isEmpty()) return;
    std::unique_ptr<QBuffer> before(storeParamState());
    static_cast<StringParameter*>(*parameter)->setValue(path);
    announce(std::move(before));
}

QBuffer* HVParam::storeParamState() const
{
    return ParamState::store(m_container);
}

void HVParam::loadParamState(QBuffer* state)
{
    ParamState::load(m_container, state);
}

void HVParam::undoBlockBegin(IParameterContainer*, const QString& name, int index)
{
    m_blockName = name;
    m_blockIndex = index;
    m_blockBefore.reset(index < 0 ? storeParamState() : nullptr);
}

void HVParam::undoBlockEnd(IParameterContainer*, bool accepted)
{
    std::unique_ptr<QBuffer> before = std::move(m_blockBefore);
    if (m_blockIndex >= 0 && accepted) emit addCommandUndo(this, m_blockName);
    if (!before) return;
    if (accepted)
        announceUndo(std::move(before));
    else
        loadParamState(before.get());
}

void HVParam::updateGroupBoxHeaders()
{
    if (!m_toolBox) return;
    for (int i = 0; i < m_headers.size(); ++i)
        m_toolBox->setItemText(i, computeGroupBoxHeader(m_headers[i]));
}

QString HVParam::computeGroupBoxHeader(const QString& text) const
{
    const auto takeUntil = [](QString* rest, QChar end) {
        const qsizetype at = rest->indexOf(end);
        const QString taken = at < 0 ? QString() : rest->left(at);
        if (at >= 0) rest->remove(0, at + 1);
        return taken;
    };
    QString result;
    QString rest = text;
    while (rest.contains(u'{')) {
        result += takeUntil(&rest, u'{');
        const QString name = takeUntil(&rest, u':');
        result += getTextForVariable(name, takeUntil(&rest, u'}').toInt());
    }
    return result + rest;
}

QString HVParam::getTextForVariable(const QString& name, int index) const
{
    for (Parameter* parameter : m_container->paramLists().value(0).parameters) {
        if (parameter->name() != name || parameter->type() != FloatGroupParamType) continue;
        const NumGroupParameter<float>* group = *parameter;
        const bool exists = index >= 0 && index < group->numValues();
        return exists ? QString::number(double(group->value(index))) : QString();
    }
    return {};
}

bool HVParam::event(QEvent* event)
{
    if (event->type() == QEvent::Polish && !m_toolBox) createUI();
    if (event->type() != QEvent::ToolTip) return QWidget::event(event);
    showHelpAt(static_cast<QHelpEvent*>(event)->globalPos());
    return false;
}

void HVParam::showHelpAt(const QPoint& globalPosition)
{
    const HelpItem* help = m_container->helpItem();
    const QWidget* pointed = QApplication::widgetAt(globalPosition);
    for (const Row& row : std::as_const(m_rows)) {
        const QList<QWidget*> widgets = row.controls->widgets();
        const bool isPointed = std::any_of(widgets.begin(), widgets.end(), [=](QWidget* widget) {
            return widget == pointed || widget->isAncestorOf(pointed);
        });
        const HelpItem& own = row.controls->parameter()->helpItem();
        if (isPointed && !own.text.isEmpty()) help = &own;
    }
    if (help)
        m_description->displayHelpItem(help);
    else
        m_description->clear();
}
