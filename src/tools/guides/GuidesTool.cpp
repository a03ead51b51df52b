#include "tools/guides/GuidesTool.h"

#include "documents/UndoStack.h"
#include "hv_utils/UnitsOperation.h"
#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_stream.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/MutableCanvas.h"
#include "tools/PaintMouseEvent.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/guides/GuideDialog.h"
#include "tools/guides/GuidesStep.h"
#include "tools/guides/PositioningOption.h"
#include "widgets/DialogOwner.h"

#include <QScreen>
#include <QWindow>

namespace {

constexpr int START_SUBDIVISIONS = 3;

} // namespace

GuidesTool::GuidesTool(QObject* parent)
    : Tool(parent)
    , m_option(new PositioningOption(QString(), this))
    , m_horizontalRuler(new HorizontalRulerBar)
    , m_verticalRuler(new VerticalRulerBar)
    , m_originButton(new QLabel)
    , m_settingsDialog(new DialogContainer)
{
    m_originButton->setFixedSize(RulerBar::SIZE, RulerBar::SIZE);
    m_originButton->setPixmap(HVStyleValues::pixmap("rulers_point"));
    m_originButton->setAccessibleName(tr("Origin of the rulers"));
    m_settingsDialog->setWindowTitle(tr("Rulers/Grid/Guides Settings"));
    m_settingsDialog->setInnerWidget(m_option->widget());

    m_option->setGridGeometry(Grid::DEFAULT_DISTANCE, START_SUBDIVISIONS);
    m_option->setOffsetSnapping(DEFAULT_OFFSET_SNAPPING);
    updateGrid();
    for (SnapFilter* filter : std::initializer_list<SnapFilter*>{&m_boundaries, &m_guides, &m_grid})
        filter->setOffsetSnapping(DEFAULT_OFFSET_SNAPPING);
    m_guides.setSceneTarget(&m_overlay);
    m_grid.setSceneTarget(&m_overlay);
    m_guides.setState(true);

    createActions();
    connectGuides();
    connectGrid();
    connectRulers();
    m_horizontalRuler->serialize();
    m_verticalRuler->serialize();
    finishEdit();
}

GuidesTool::~GuidesTool()
{
    delete m_settingsDialog;
    for (QWidget* widget : {static_cast<QWidget*>(m_horizontalRuler),
                            static_cast<QWidget*>(m_verticalRuler), pos0Changer()})
        if (widget && !widget->parent()) delete widget;
}

QString GuidesTool::toolName() const
{
    return tr("Edit Guides");
}

QString GuidesTool::category() const
{
    return "Transform tools";
}

QWidget* GuidesTool::pos0Changer() const
{
    return m_originButton;
}

void GuidesTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerEventLink(UUID, &m_grid);
    handler->registerEventLink(UUID, &m_guides);
    handler->registerEventLink(UUID, &m_boundaries);
    handler->registerEventEndPoint(UUID, this);
    handler->registerTopVisualisationTarget(&m_overlay);
    handler->registerOption(m_option);
    handler->registerCursor(UUID, &m_cursor);
    handler->registerViewportListener(this);
    handler->registerCanvasModificationListener(UUID, this);
}

// Actions

void GuidesTool::createActions()
{
    const auto add = [this](unsigned place, const QString& text, const QString& tip) {
        QAction* action = createTippedAction(text, tip, this);
        action->setCheckable(true);
        m_actions.append({place, action});
        return action;
    };
    constexpr unsigned onPicture = ToolActionFlags::ViewMenu | ToolActionFlags::NeedsPicture;
    m_editAction = add(onPicture, toolName(), toolName());
    connectCommand(m_editAction, this, [this] { setToolState(m_editAction->isChecked()); });

    constexpr unsigned menuAndBar = ToolActionFlags::ViewMenu | ToolActionFlags::TitleBarCenter;
    QAction* rulers = add(menuAndBar, "Show Rulers", tr("Show/Hide Rulers"));
    rulers->setIcon(HVStyleValues::pixmap("rulers_on"));
    rulers->setChecked(true);
    connect(rulers, &QAction::toggled, this, &GuidesTool::showRulers);

    const QHash<QString, unsigned> places{{"Show/Hide Guides", menuAndBar},
                                          {PositioningOption::tr("New Guide..."), onPicture},
                                          {PositioningOption::tr("Clear Guides"), onPicture}};
    for (QAction* action : m_option->actions())
        m_actions.append({places.value(action->text(), ToolActionFlags::ViewMenu), action});
}

ActionList GuidesTool::toolActions()
{
    return m_actions;
}

void GuidesTool::setToolState(bool active)
{
    active ? activate() : deactivate();
    if (!active) emit workDone(UUID);
}

void GuidesTool::onActivate()
{
    m_active = true;
    m_activeForPull = false;
    m_dragging = false;
    if (m_editAction) m_editAction->setChecked(true);
}

void GuidesTool::onDeactivate()
{
    m_active = false;
    if (m_editAction) m_editAction->setChecked(false);
}

/// Changes of the overlay are announced a moment later, which may be too late for the document that
/// they belong to.
void GuidesTool::finishEdit()
{
    m_guides.serialize();
    m_grid.serialize();
}

// What the option asks for, and what it keeps

void GuidesTool::connectGuides()
{
    connect(m_option, &PositioningOption::guidesColorChanged, &m_guides, &Guides::setColor);
    connect(m_option, &PositioningOption::guidesOffsetSnappingChanged, &m_guides,
            &Guides::setOffsetSnapping);
    connect(m_option, &PositioningOption::snapToGuides, &m_guides, &Guides::setState);
    connect(m_option, &PositioningOption::showGuides, &m_guides, &Guides::setVisible);
    connect(m_option, &PositioningOption::clearGuides, &m_guides, &Guides::clear);
    connect(m_option, &PositioningOption::deserializeGuides, &m_guides, &Guides::deserialize);
    connect(&m_guides, &Guides::serialized, m_option, &PositioningOption::saveGuides);
    connect(m_option, &PositioningOption::showDialogNewGuide, this,
            &GuidesTool::showDialogNewGuide);
    connect(m_option, &PositioningOption::showSettings, this, &GuidesTool::showSettings);
    connect(m_settingsDialog, &QDialog::rejected, this, &GuidesTool::takeSettingsBack);
    // Another document's settings are shown now.
    connect(m_option, &PositioningOption::deserializeGrid, this,
            [this] { m_settingsBefore.clear(); });
}

void GuidesTool::connectGrid()
{
    connect(m_option, &PositioningOption::gridColorChanged, &m_grid, &Grid::setColor);
    connect(m_option, &PositioningOption::gridGeometryChanged, this, &GuidesTool::updateGrid);
    connect(m_option, &PositioningOption::gridOffsetSnappingChanged, &m_grid,
            &Grid::setOffsetSnapping);
    connect(m_option, &PositioningOption::snapToGrid, &m_grid, &Grid::setState);
    connect(m_option, &PositioningOption::showGrid, &m_grid, &Grid::setVisible);
    connect(m_option, &PositioningOption::deserializeGrid, &m_grid, &Grid::deserialize);
    connect(&m_grid, &Grid::serialized, m_option, &PositioningOption::saveGrid);
    connect(m_option, &PositioningOption::snapToBoundaries, &m_boundaries,
            &SnapBoundariesFilter::setState);
}

void GuidesTool::connectRulers()
{
    for (RulerBar* ruler : std::initializer_list<RulerBar*>{m_horizontalRuler, m_verticalRuler})
        connect(m_option, &PositioningOption::rulersUnitsChanged, ruler, &RulerBar::setUnits);
    connect(m_option, &PositioningOption::deserializeRulerH, m_horizontalRuler,
            &RulerBar::deserialize);
    connect(m_option, &PositioningOption::deserializeRulerV, m_verticalRuler,
            &RulerBar::deserialize);
    connect(m_horizontalRuler, &RulerBar::serialized, m_option, &PositioningOption::saveRulerH);
    connect(m_verticalRuler, &RulerBar::serialized, m_option, &PositioningOption::saveRulerV);
}

void GuidesTool::updateGrid()
{
    double distance = UnitsOperation::convertValueToPixels(m_option->gridDistance(),
                                                           m_option->gridUnits(), m_dpi);
    int parts = m_option->gridSubdivisions();
    // A centimeter is seldom a whole number of pixels. Rounding the length of many gridlines at
    // once keeps them all beside the ruler's marks.
    if (distance != std::floor(distance)) {
        constexpr int many = 1000;
        distance = std::min<double>(distance * many, GridItem::LARGEST_DISTANCE);
        parts = std::max(1, parts) * many;
    }
    m_grid.setCountSubdivisions(parts);
    m_grid.setDistanceBetweenDivisions(HVUtils::roundHalfUp(distance));
}

// The document and its view

void GuidesTool::resize(QSize size)
{
    m_overlay.setSceneRect(QRectF(QPointF(0, 0), size));
    m_grid.resize(size);
    m_boundaries.setRectDocument(QRect(QPoint(0, 0), size));
    if (m_horizontalRuler) m_horizontalRuler->setDocumentSize(size);
    if (m_verticalRuler) m_verticalRuler->setDocumentSize(size);
}

void GuidesTool::onCanvasModifying(const QRect& rect, const QTransform& transform)
{
    m_canvasWay = transform * QTransform::fromTranslate(-rect.x(), -rect.y());
    m_nextCanvasSize = HVUtils::toRect4(transform.mapRect(QRectF(rect))).size();
}

void GuidesTool::onCanvasModified(MutableCanvas* canvas)
{
    if (m_guides.items().isEmpty() || m_canvasWay.isIdentity()) return;
    // A canvas that would be too large stays as it is.
    if (canvas->workingRect().size() == m_nextCanvasSize)
        UndoStack::instance()->stack()->push(new GuidesStep(&m_guides, m_canvasWay));
}

void GuidesTool::setDPI(int dpi)
{
    m_dpi = dpi;
    if (m_horizontalRuler) m_horizontalRuler->setDPI(dpi);
    if (m_verticalRuler) m_verticalRuler->setDPI(dpi);
    updateGrid();
}

void GuidesTool::scaleChanged(int percent)
{
    for (SnapFilter* filter : std::initializer_list<SnapFilter*>{&m_boundaries, &m_guides, &m_grid})
        filter->setViewScale(percent / 100.0);
}

void GuidesTool::showRulers(bool visible)
{
    for (QWidget* widget : {pos0Changer(), static_cast<QWidget*>(m_horizontalRuler),
                            static_cast<QWidget*>(m_verticalRuler)})
        if (widget) widget->setVisible(visible);
}

void GuidesTool::showMenu(QPoint pos)
{
    m_option->showMenu(pos);
}

// Dialogs

void GuidesTool::showSettings()
{
    m_settingsBefore.clear();
    HVUtils::OutStream stream(&m_settingsBefore);
    m_option->Option::serialize(&stream);

    const QWidget* window = dialogOwner();
    m_settingsDialog->winId();
    if (window) m_settingsDialog->windowHandle()->setTransientParent(window->windowHandle());
    QRect geometry = m_settingsDialog->geometry();
    geometry.moveCenter(m_settingsDialog->screen()->geometry().center());
    m_settingsDialog->setGeometry(geometry);
    m_settingsDialog->show();
}

void GuidesTool::takeSettingsBack()
{
    HVUtils::InStream stream(std::exchange(m_settingsBefore, {}));
    if (!stream.atEnd()) m_option->Option::deserialize(&stream);
}

void GuidesTool::showDialogNewGuide()
{
    const QSize document = m_overlay.sceneRect().size().toSize();
    if (document.isEmpty()) return;
    GuideDialog dialog(dialogOwner());
    dialog.setDpi(m_dpi);
    dialog.setMaxSpinBoxValues(document.height(), document.width());
    if (dialog.exec() != QDialog::Accepted) return;
    const int place = dialog.positionInPixels();
    const Qt::Orientation orientation = dialog.guideOrientation();
    m_option->switchGuidesOn();
    m_guides.addGuide(orientation == Qt::Horizontal ? QPoint(0, place) : QPoint(place, 0),
                      orientation);
    activate();
}

// Guides dragged out of a ruler

void GuidesTool::setRulersCursor(const QCursor& cursor)
{
    if (m_horizontalRuler) m_horizontalRuler->setCursor(cursor);
    if (m_verticalRuler) m_verticalRuler->setCursor(cursor);
}

void GuidesTool::processAddingGuide(QPoint pos, Qt::Orientation orientation)
{
    if (m_overlay.sceneRect().isEmpty()) return;
    if (!m_active) {
        activate();
        m_activeForPull = true;
    }
    m_dragging = true;
    m_cursor.setMode(GuidesCursor::MovingGuide);
    setRulersCursor(m_cursor.makeCursor(1.0, m_horizontalRuler));
    m_option->switchGuidesOn();
    m_guides.processCreating(pos, orientation);
}

/// However far the document goes on below the ruler, and whatever held the guide at the edge.
void GuidesTool::takeBackOnRuler()
{
    GuideItem* guide = m_guides.dragged();
    if (!guide || !m_horizontalRuler || !m_verticalRuler) return;
    const double beside =
        guide->isHorizontal() ? m_verticalRuler->currentPos() : m_horizontalRuler->currentPos();
    if (beside < 0) m_guides.remove(guide);
}

void GuidesTool::endCreatingGuide(QPoint pos)
{
    takeBackOnRuler();
    m_guides.endCreating(pos);
    m_dragging = false;
    m_cursor.setMode(GuidesCursor::OverGuide);
    setRulersCursor(Qt::ArrowCursor);
    if (std::exchange(m_activeForPull, false)) emit workDone(UUID);
}

// Guides moved on the canvas

void GuidesTool::passToGuides(PaintMouseEvent event)
{
    event.setPosF(event.overlayPos());
    m_overlay.event(&event);
}

bool GuidesTool::isOverGuide(const PaintMouseEvent& event) const
{
    return dynamic_cast<const GuideItem*>(m_overlay.itemAt(event.overlayPos()));
}

void GuidesTool::mousePressEvent(PaintMouseEvent& event)
{
    if (m_active) {
        passToGuides(event);
        if (isOverGuide(event)) {
            m_dragging = true;
            m_cursor.setMode(GuidesCursor::MovingGuide);
        }
    }
    event.accept();
}

void GuidesTool::mouseMoveEvent(PaintMouseEvent& event)
{
    if (!m_active) return;
    if (!m_dragging)
        m_cursor.setMode(isOverGuide(event) ? GuidesCursor::OverGuide : GuidesCursor::Normal);
    passToGuides(event);
    event.accept();
}

void GuidesTool::mouseMovedEvent(PaintMouseEvent& event)
{
    mouseMoveEvent(event);
}

void GuidesTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    if (!m_active) return;
    takeBackOnRuler();
    passToGuides(event);
    event.accept();
    m_guides.removeGuidesOffScene();
    m_dragging = false;
    m_cursor.setMode(isOverGuide(event) ? GuidesCursor::OverGuide : GuidesCursor::Normal);
}
