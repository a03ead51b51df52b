/*
 * Builds the label and the editing widgets of one parameter and carries values both ways. The
 * constructor picks a builder by the parameter's type; builders register widgets through
 * addControl, usually with a function that shows the present value, and send what the user sets to
 * change. There the parameter is written between two signals, and refresh runs the show functions,
 * so that the widgets follow what the parameter really holds. These functions keep plain pointers
 * to the parameter, so detach has to come before the parameter is destroyed.
 */
#include "graphui/ParamControls.h"

#include "graphui/HVFloatValidator.h"
#include "graphui/HVIntValidator.h"
#include "graphui/KDSynchronizedFormLayout.h"
#include "graphui/ValueField.h"
#include "hv_utils/SettingsKeys.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "widgets/HVColorField.h"

#include <QCheckBox>
#include <QComboBox>
#include <QEvent>
#include <QFileDialog>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QSettings>
#include <QSignalBlocker>
#include <QSlider>
#include <QStandardPaths>

#include <algorithm>
#include <cmath>

using namespace HVUtils;

namespace {

constexpr int NUMBER_WIDTH = 80;
constexpr int SLIDER_WIDTH = 100;

/// A group whose minimum lies above its maximum takes every number.
template <class T>
std::pair<T, T> rangeOf(const NumGroupParameter<T>* group)
{
    // Equal ends are still a range, of one number; a minimum of 1 with a maximum of 0 opens it to
    // all that T can hold.
    T minimum{}, maximum{};
    group->getRange(&minimum, &maximum, nullptr);
    if (minimum > maximum) return {std::numeric_limits<T>::lowest(), std::numeric_limits<T>::max()};
    return {minimum, maximum};
}

// The type of the pair selects the overload, which lets addNumbers stay one template. The parent
// matters because a line edit does not take ownership of its validator.
QValidator* validatorFor(std::pair<float, float> range, QObject* parent)
{
    return new HVFloatValidator(double(range.first), double(range.second), 3, parent);
}

QValidator* validatorFor(std::pair<int, int> range, QObject* parent)
{
    return new HVIntValidator(range.first, range.second, parent);
}

// The cast is unchecked: the validator must come from validatorFor with the same number type as
// `current`.
float perform(const QValidator* validator, float current, const QString& text)
{
    return static_cast<const HVFloatValidator*>(validator)->perform(current, text);
}

int perform(const QValidator* validator, int current, const QString& text)
{
    return static_cast<const HVIntValidator*>(validator)->perform(current, text);
}

/// Sliders have 100 ticks for one in numbers with fractions.
int toTicks(float value)
{
    // Converting a double beyond the range of int is undefined, and an open float range would get
    // there, so ticks end at a thousand million. Rounding is needed as well: 0.29f * 100 is
    // slightly below 29 and would be cut to 28.
    constexpr double MOST = 1e9;
    return int(std::clamp(std::round(double(value) * 100), -MOST, MOST));
}

int toTicks(int value)
{
    return value;
}

// Undoes toTicks up to its rounding: 150 ticks are 1.5 as float and 150 as int, while 0.126 comes
// back as 0.13.
template <class T>
T fromTicks(int ticks)
{
    return std::is_same_v<T, float> ? T(double(ticks) / 100) : T(ticks);
}

} // namespace

ParamControls::ParamControls(Parameter* parameter, QObject* parent)
    : QObject(parent)
    , m_parameter(parameter)
{
    const QString description = parameter->userDescription();
    m_label = new QLabel(description.isEmpty() ? parameter->uiText() : description);
    m_label->setTextFormat(Qt::PlainText); // descriptions come from files
    // The parameter converts itself to the pointer that the builder takes, so each case has to
    // name the builder for its kind.
    switch (parameter->type()) {
    case FloatGroupParamType:
        addNumbers<float>(*parameter);
        break;
    case IntGroupParamType:
        addNumbers<int>(*parameter);
        break;
    case BoolParamType:
        addCheckBox(*parameter);
        break;
    case ColorParamType:
        addColorField(*parameter);
        break;
    case ListParamType:
        addComboBox(*parameter);
        break;
    case StringParamType:
    case FileNameParamType:
        addTextField(*parameter);
        break;
    default:
        // Other kinds get an empty line edit that neither shows nor writes a value.
        addControl(new QLineEdit);
        break;
    }
    // Builders leave their widgets unfilled; this first refresh gives them value and enabled
    // state.
    refresh();
}

void ParamControls::addControl(QWidget* control, std::function<void()> show)
{
    // "Width: " is announced as "Width".
    QString name = m_label->text();
    while (name.endsWith(u':') || name.endsWith(u' ')) name.chop(1);
    control->setAccessibleName(name);
    control->installEventFilter(this);
    control->setToolTip(m_parameter->helpItem().text);
    m_controls.append({control, std::move(show)});
}

/// Who scrolls the panel must not change the values that pass under the pointer.
bool ParamControls::eventFilter(QObject* watched, QEvent* event)
{
    // Returning true keeps the event from the control, and ignoring it lets Qt pass it on to the
    // parent, which can scroll. With focus, the control handles the wheel itself.
    if (event->type() != QEvent::Wheel || static_cast<QWidget*>(watched)->hasFocus()) return false;
    event->ignore();
    return true;
}

/// Fields show the value again in any case: a refused one must not stay there.
void ParamControls::change(const std::function<void()>& write)
{
    // Listeners to the first signal can still read the old value, for instance to store it, so it
    // must stay ahead of the write.
    emit changing();
    write();
    refresh();
    emit changed();
}

template <class T>
void ParamControls::addNumbers(NumGroupParameter<T>* group)
{
    for (int i = 0; i < group->numValues(); ++i) {
        // Remembers where the controls of this number begin, so that the renaming below reaches
        // its field and its slider.
        const qsizetype first = m_controls.size();
        auto* field = new ValueField;
        field->setMaximumWidth(NUMBER_WIDTH);
        field->setValidator(validatorFor(rangeOf(group), field));
        addControl(field, [=] { field->showValue(ValueField::toText(group->value(i))); });
        connect(field, &QLineEdit::editingFinished, this, [=, this] {
            // Editing also finishes when focus leaves. After Return the field already shows the
            // stored value, so leaving it later does not write again.
            if (!field->isEdited()) return;
            const T current = group->value(i);
            const T value = perform(field->validator(), current, field->text());
            // The number is worked out first, since this replaces the text. It cannot be left to
            // refresh: showValue does nothing while the value is the same, and a refused or merely
            // differently written number would stay.
            field->revert();
            if (value != current) change([=] { group->setValue(value, i); });
        });
        if (group->showAsSlider()) addSlider(group, i, field);
        if (group->numValues() == 1) continue;
        // Numbers of a group are told apart by position, from 1: "Size 1", "Size 2".
        const QString name = field->accessibleName() + ' ' + QString::number(i + 1);
        for (const Control& control : m_controls.mid(first))
            control.widget->setAccessibleName(name);
    }
}

template <class T>
void ParamControls::addSlider(NumGroupParameter<T>* group, int index, ValueField* field)
{
    const auto [minimum, maximum] = rangeOf(group);
    auto* slider = new QSlider(Qt::Horizontal);
    slider->setMinimumWidth(SLIDER_WIDTH);
    // Without tracking, a drag changes the value once, on release, and not at every move.
    slider->setTracking(false);
    slider->setRange(toTicks(minimum), toTicks(maximum));
    addControl(slider, [=] {
        // Moving the slider to 0.126 sets tick 13; unblocked, that would write 0.13 back to the
        // parameter.
        const QSignalBlocker blocker(slider);
        slider->setValue(toTicks(group->value(index)));
    });
    // During a drag the field only previews the number; the parameter keeps its value.
    connect(slider, &QSlider::sliderMoved, field,
            [=](int ticks) { field->setText(ValueField::toText(fromTicks<T>(ticks))); });
    // Takes the preview back. A slider released where it started sends no valueChanged, so nothing
    // else would.
    connect(slider, &QSlider::sliderReleased, field, &ValueField::revert);
    connect(slider, &QSlider::valueChanged, this,
            [=, this](int ticks) { change([=] { group->setValue(fromTicks<T>(ticks), index); }); });
}

void ParamControls::addCheckBox(NumGroupParameter<int>* value)
{
    auto* box = new QCheckBox;
    addControl(box, [=] { box->setChecked(value->value(0) != 0); });
    // clicked comes from the user alone, not from setChecked, so showing the value needs no signal
    // blocker.
    connect(box, &QCheckBox::clicked, this,
            [=, this](bool isOn) { change([=] { value->setValue(isOn ? 1 : 0, 0); }); });
}

void ParamControls::addColorField(ColorParameter* color)
{
    constexpr float GAMMA = 2.2f;
    constexpr float INVERSE_GAMMA = 0.45454544f;
    auto* field = new HVColorField;
    addControl(field, [=, this] {
        const QSignalBlocker blocker(field);
        const Color value = color->value();
        QColor shown = QColor::fromRgb(HVKYXNodes::encodeColor(value));
        // fromRgb yields an opaque colour, so without this the next edit hands over an alpha of
        // 255. An alpha of 0.5 is shown as 128.
        if (m_showsAlpha) shown.setAlpha(qRound(std::clamp(value.alpha, 0.0f, 1.0f) * 255));
        field->setColor(shown);
    });
    connect(field, &HVColorField::colorChanged, this, [=, this](const QColor& chosen) {
        change([&] {
            color->setValue(uchar(chosen.red()), uchar(chosen.green()), uchar(chosen.blue()),
                            uchar(chosen.alpha()), GAMMA, INVERSE_GAMMA);
        });
    });
}

void ParamControls::addComboBox(ListParameter* list)
{
    auto* box = new QComboBox;
    box->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    box->setFocusPolicy(Qt::StrongFocus); // not by the wheel
    // Filled before the signal is connected, because the first item added becomes current and
    // would be written as a choice. The order has to stay that of the list, whose indices are used
    // directly.
    for (const ListItem& item : list->items()) box->addItem(item.name);
    addControl(box, [=] {
        const QSignalBlocker blocker(box);
        box->setCurrentIndex(list->currentIndex());
    });
    connect(box, &QComboBox::currentIndexChanged, this,
            [=, this](int index) { change([=] { list->setValueByIndex(index); }); });
}

void ParamControls::addTextField(StringParameter* text)
{
    auto* field = new ValueField;
    addControl(field, [=] { field->showValue(text->value()); });
    connect(field, &QLineEdit::editingFinished, this, [=, this] {
        // The text is read while writing, before refresh can replace it.
        if (field->isEdited()) change([=] { text->setValue(field->text()); });
    });
    if (!text->isFileName()) return;
    auto* button = new QPushButton(tr("Select..."));
    // In a dialog, Return in a field could otherwise press this button.
    button->setAutoDefault(false);
    addControl(button);
    connect(button, &QPushButton::clicked, this, &ParamControls::fileWanted);
}

QList<QWidget*> ParamControls::widgets() const
{
    // Widgets destroyed along with their form have become null and are left out.
    QList<QWidget*> result;
    if (m_label) result.append(m_label);
    for (const Control& control : m_controls)
        if (control.widget) result.append(control.widget);
    return result;
}

void ParamControls::setLabel(const QString& text)
{
    // Accessible names were taken from the first text and stay as they are.
    if (m_label) m_label->setText(text);
}

void ParamControls::setShowsAlpha(bool showsAlpha)
{
    m_showsAlpha = showsAlpha;
    refresh();
}

void ParamControls::addTo(KDSynchronizedFormLayout* form)
{
    // A single control is the field itself; several share a horizontal layout. Call this before
    // detach, which forgets them.
    if (m_controls.size() == 1) return form->addRow(m_label, m_controls.first().widget);
    auto* row = new QHBoxLayout;
    for (const Control& control : std::as_const(m_controls)) row->addWidget(control.widget);
    form->addRow(m_label, row);
}

void ParamControls::refresh()
{
    // Without a parameter everything counts as disabled.
    const bool isEnabled = m_parameter && m_parameter->displayFlags() & ParamEnabled;
    for (const Control& control : std::as_const(m_controls)) {
        if (!control.widget) continue;
        if (control.show) control.show();
        control.widget->setEnabled(isEnabled);
    }
    if (m_label) m_label->setEnabled(isEnabled);
}

void ParamControls::setVisible(bool isVisible)
{
    for (const Control& control : std::as_const(m_controls))
        if (control.widget) control.widget->setVisible(isVisible);
    // The label has to go too: the form drops the height of a row only when all its widgets are
    // hidden.
    if (m_label) m_label->setVisible(isVisible);
}

void ParamControls::detach()
{
    // Cuts the connections that write to the parameter. Those from slider to field remain, but
    // touch only the field.
    for (const Control& control : std::as_const(m_controls))
        if (control.widget) control.widget->disconnect(this);
    // Also drops the show functions with their pointers to the parameter. The widgets themselves
    // live on in the form.
    m_controls.clear();
    m_label = nullptr;
    m_parameter = nullptr;
}

QString ParamControls::chooseFile(QWidget* parent, const QString& title, const QString& filter)
{
    QSettings settings;
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const QString start = settings.value(SettingsKeys::TEXTURE_PATH, documents).toString();
    const QString path = QFileDialog::getOpenFileName(parent, title, start, filter);
    // Cancelling keeps the remembered path. It is that of the file, not its folder, and is shared
    // by all callers.
    if (!path.isEmpty()) settings.setValue(SettingsKeys::TEXTURE_PATH, path);
    return path;
}
