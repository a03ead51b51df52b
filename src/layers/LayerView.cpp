#include "layers/LayerView.h"

#include "documents/NormalLayer.h"
#include "documents/UndoStack.h"
#include "layers/FlatButton.h"
#include "layers/LayerPreviewSlider.h"
#include "layers/LayerThumbnail.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "widgets/LimitedSpinBox.h"

#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QSignalBlocker>

static constexpr QSize INDICATOR_SIZE(18, 18);

static QPixmap faded(const QPixmap& pixmap)
{
    QPixmap result(pixmap.size());
    result.setDevicePixelRatio(pixmap.devicePixelRatio());
    result.fill(Qt::transparent);
    QPainter painter(&result);
    painter.setOpacity(0.2);
    painter.drawPixmap(0, 0, pixmap);
    return result;
}

static void describe(QWidget* widget, const QString& objectName, const QString& text)
{
    widget->setObjectName(objectName);
    widget->setToolTip(text);
    widget->setStatusTip(text);
    widget->setAccessibleName(text);
}

LayerView::LayerView(const LayerAdapter& layer, const QList<Material>& materials, QWidget* parent)
    : QWidget(parent)
    , m_layer(layer)
    , m_lock(new QLabel(this))
    , m_visibility(new FlatButton(this))
    , m_vector(new QLabel(this))
    , m_thumbnail(new QLabel(this))
    , m_name(new QLineEdit(this))
    , m_opacitySlider(new LayerPreviewSlider(this))
    , m_opacity(new LimitedSpinBox<QSpinBox>(this))
    , m_material(new QComboBox(this))
{
    describe(this, "AbstractLayerView", tr("Layer"));
    describe(m_visibility, "btnVisiblility", tr("Show/Hide Layer"));
    describe(m_thumbnail, "lblThumbnail", tr("Layer Preview"));
    describe(m_name, "txtName", tr("Layer Name"));
    describe(m_opacitySlider, "hsOpacity", tr("Opacity"));
    describe(m_opacity, "sbOpacity", tr("Opacity"));
    describe(m_material, "cbMaterial", tr("Material"));
    m_lock->setObjectName("lblLock");
    m_vector->setObjectName("lblVectorVisibility");

    arrange();
    materialListChanged(materials);
    update();
    connectControls();
}

void LayerView::arrange()
{
    for (QWidget* indicator : std::initializer_list<QWidget*>{m_lock, m_visibility, m_vector})
        indicator->setFixedSize(INDICATOR_SIZE);
    for (QLabel* label : {m_lock, m_vector, m_thumbnail}) label->setAlignment(Qt::AlignCenter);
    m_visibility->setCheckable(true);
    m_visibility->setIconSize({16, 16});
    m_name->setFrame(false);
    // The first click on a name chooses the layer, and a drag moves it: see nameMouseEvent().
    m_name->setFocusPolicy(Qt::TabFocus);
    m_opacitySlider->setRange(0, 100);
    m_opacity->setRange(0, 100);
    m_opacity->setButtonSymbols(QSpinBox::NoButtons);
    m_opacity->setAlignment(Qt::AlignRight);
    m_opacity->setFixedWidth(34);
    m_opacity->setFocusPolicy(Qt::StrongFocus);

    auto* indicators = new QVBoxLayout;
    indicators->setSpacing(3);
    indicators->addWidget(m_lock);
    indicators->addWidget(m_visibility);
    indicators->addWidget(m_vector);

    auto* opacity = new QHBoxLayout;
    opacity->setSpacing(6);
    opacity->addWidget(m_opacitySlider);
    opacity->addWidget(m_opacity);

    auto* values = new QVBoxLayout;
    values->setSpacing(2);
    values->addStretch();
    values->addWidget(m_name);
    values->addLayout(opacity);
    values->addWidget(m_material);
    values->addStretch();

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(6, 0, 6, 0);
    row->setSpacing(4);
    row->addLayout(indicators);
    row->addWidget(m_thumbnail);
    row->addLayout(values, 1);
    resize(283, HEIGHT);
}

void LayerView::connectControls()
{
    connect(m_opacitySlider, &QSlider::valueChanged, m_opacity, &QSpinBox::setValue);
    connect(m_opacity, &QSpinBox::valueChanged, m_opacitySlider, &QSlider::setValue);
    connect(m_name, &QLineEdit::editingFinished, this, &LayerView::renameLayer);
    connect(m_opacity, &QSpinBox::editingFinished, this, &LayerView::changeOpacity);
    connect(m_opacitySlider, &LayerPreviewSlider::endChange, this, &LayerView::changeOpacity);
    connect(m_opacitySlider, &QSlider::valueChanged, this, [this] {
        // The keyboard and assistive tools set a value at once, without an end to wait for.
        if (!m_opacitySlider->isHeld() && !m_opacity->hasFocus()) changeOpacity();
    });
    connect(m_visibility, &FlatButton::toggled, this, &LayerView::changeVisibility);
    connect(m_material, &QComboBox::currentIndexChanged, this, &LayerView::changeMaterial);
    m_name->installEventFilter(this);
    m_opacity->installEventFilter(this);
}

void LayerView::update()
{
    // Setting the same text would move the caret of somebody who is typing.
    const bool isTyping = m_name->hasFocus() && m_name->isModified();
    if (!isTyping && m_name->text() != m_layer.name()) {
        m_name->setText(m_layer.name());
        m_name->setCursorPosition(0);
        setAccessibleName(m_layer.name());
    }
    if (!m_opacitySlider->isHeld()) {
        const int percent = NormalLayer::toPercent(m_layer.opacity());
        m_opacitySlider->setValue(percent);
        m_opacity->setValue(percent);
    }
    showPictures();
    m_material->setVisible(m_layer.type() != 0);
    selectMaterial();
    for (QWidget* control : std::initializer_list<QWidget*>{
             m_thumbnail, m_name, m_opacitySlider, m_opacity, m_visibility, m_vector, m_material})
        control->setEnabled(!m_layer.isLocked());
    showChecked();
}

void LayerView::showChecked()
{
    // The style would replace the colour when the field is first shown.
    m_name->ensurePolished();
    QPalette colors = m_name->palette();
    const QColor text =
        palette().color(m_layer.isChecked() ? QPalette::HighlightedText : QPalette::WindowText);
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        colors.setColor(group, QPalette::Text, text);
    m_name->setPalette(colors);
    m_opacitySlider->setProperty("onAccent", m_layer.isChecked());
    QWidget::update();
}

void LayerView::showPictures()
{
    m_lock->setPixmap(m_layer.isLocked() ? HVStyleValues::pixmap("lock_hover") : QPixmap());
    m_visibility->setIcon(
        HVStyleValues::pixmap(m_layer.isVisible() ? "visibility_lm" : "invisible"));
    m_visibility->setChecked(m_layer.isVisible());

    const QPixmap overlay =
        m_layer.hasVector() ? HVStyleValues::pixmap("vector_visible") : QPixmap();
    m_vector->setPixmap(overlay.isNull() || m_layer.isVisibleVector() ? overlay : faded(overlay));

    const QImage thumbnail = layerThumbnail(m_layer);
    if (thumbnail.isNull()) return;
    m_thumbnail->setFixedSize(thumbnail.deviceIndependentSize().toSize() + QSize(4, 4));
    m_thumbnail->setPixmap(QPixmap::fromImage(thumbnail));
}

void LayerView::materialListChanged(const QList<Material>& materials)
{
    const QSignalBlocker quiet(m_material);
    m_materials = materials;
    m_material->clear();
    for (const Material& material : materials)
        m_material->addItem(QPixmap::fromImage(material.preview), material.name, material.uuid);
    selectMaterial();
}

void LayerView::selectMaterial()
{
    const int entry = m_material->findData(m_layer.materialUuid());
    const QSignalBlocker quiet(m_material);
    if (entry >= 0) m_material->setCurrentIndex(entry);
}

void LayerView::setId(int id)
{
    if (id != layerId()) m_name->setModified(false);
    m_layer.setIndex(id);
}

// What the user changes

void LayerView::renameLayer()
{
    m_name->setModified(false);
    m_name->setCursorPosition(0);
    if (m_layer.isValid() && m_name->text() != m_layer.name())
        UndoStack::instance()->changeLayerName(m_layer, m_name->text());
}

void LayerView::changeOpacity()
{
    const int percent = m_opacitySlider->value();
    if (m_layer.isValid() && percent != NormalLayer::toPercent(m_layer.opacity()))
        UndoStack::instance()->changeLayerOpacity(m_layer, percent / 100.0);
}

void LayerView::changeVisibility(bool visible)
{
    if (visible == m_layer.isVisible()) return;
    if (!mayStartCommand()) return m_visibility->setChecked(!visible);
    if (visible) {
        UndoStack::instance()->onLayer(m_layer);
    } else {
        UndoStack::instance()->offLayer(m_layer);
    }
}

void LayerView::changeMaterial(int entry)
{
    if (entry >= 0 && entry < m_materials.size()) m_layer.setMaterial(m_materials[entry]);
}

// The row as a whole: ground, choice and drag

void LayerView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const auto key = m_layer.isChecked() ? "LayerView.backgroundGradient"
                                         : "LayerView.backgroundGradientUnChecked";
    painter.fillRect(rect(), HVStyleValues::gradient(key, 0, height() - 1));
    painter.fillRect(0, height() - 1, width(), 1, QColor(0, 0, 0, 28));

    static constexpr QColor MARK(254, 162, 22);
    static constexpr int THICKNESS = 2;
    if (m_marked == Edge::Top) painter.fillRect(0, 0, width(), THICKNESS, MARK);
    if (m_marked == Edge::Bottom)
        painter.fillRect(0, height() - THICKNESS, width(), THICKNESS, MARK);
}

void LayerView::dragEnter(int sourceLayerId)
{
    m_marked = layerId() < sourceLayerId ? Edge::Bottom : Edge::Top;
    QWidget::update();
}

void LayerView::dragLeave()
{
    m_marked = Edge::None;
    QWidget::update();
}

/// The list takes no focus, so a name or number that somebody types would stay open.
void LayerView::endTyping()
{
    QWidget* field = QApplication::focusWidget();
    if (field && parentWidget()->isAncestorOf(field)) field->clearFocus();
}

// The list around the row needs the mouse events as well.

void LayerView::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton) {
        m_drag = Drag::Armed;
        m_pressPoint = event->position().toPoint();
        endTyping();
        emit checked(event->buttons(), event->modifiers());
    } else if (event->button() == Qt::RightButton && !m_layer.isChecked()) {
        // The menu that opens is about this layer.
        endTyping();
        emit checked(event->buttons(), Qt::NoModifier);
    }
    event->ignore();
}

void LayerView::mouseMoveEvent(QMouseEvent* event)
{
    const QPoint way = event->position().toPoint() - m_pressPoint;
    if (m_drag == Drag::Armed && way.manhattanLength() >= QApplication::startDragDistance()) {
        m_drag = Drag::Running;
        emit startDraggin(layerId(), m_pressPoint);
    }
    event->ignore();
}

void LayerView::mouseReleaseEvent(QMouseEvent* event)
{
    if (std::exchange(m_drag, Drag::None) == Drag::Running) emit stopDraggin();
    event->ignore();
}

/// A name that nobody edits belongs to the row: it chooses and drags the layer. A click on the name
/// of a checked layer begins to edit it, a double click selects all of it. True when the field
/// itself must not see the event.
bool LayerView::nameMouseEvent(QMouseEvent* event)
{
    const bool isLeft = event->button() == Qt::LeftButton;
    if (event->type() == QEvent::MouseButtonDblClick && isLeft) {
        m_name->setFocus(Qt::MouseFocusReason);
        m_name->selectAll();
        return true;
    }
    if (m_name->hasFocus()) return false;
    if (event->type() == QEvent::MouseButtonPress)
        m_editsOnClick = isLeft && m_layer.isChecked() && !event->modifiers();
    if (event->type() == QEvent::MouseButtonRelease && m_editsOnClick && m_drag == Drag::Armed) {
        m_name->setFocus(Qt::MouseFocusReason);
        m_name->setCursorPosition(m_name->cursorPositionAt(event->position().toPoint()));
    }
    event->ignore();
    return true;
}

bool LayerView::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == m_name && event->type() >= QEvent::MouseButtonPress &&
        event->type() <= QEvent::MouseMove)
        return nameMouseEvent(static_cast<QMouseEvent*>(event));
    // The menu of the layers opens instead, when the button is released.
    if (watched == m_name && event->type() == QEvent::ContextMenu && !m_name->hasFocus())
        return true;
    if (watched == m_name && event->type() == QEvent::KeyPress &&
        static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape)
        m_name->setText(m_layer.name());
    // Whatever is chosen from a menu may move this row to another layer.
    if (watched == m_name && event->type() == QEvent::FocusOut && m_name->isModified() &&
        static_cast<QFocusEvent*>(event)->reason() == Qt::PopupFocusReason)
        renameLayer();
    // Who scrolls the list must not change the opacities that pass under the pointer.
    if (watched == m_opacity && event->type() == QEvent::Wheel && !m_opacity->hasFocus()) {
        event->ignore();
        return true;
    }
    return QWidget::eventFilter(watched, event);
}
