#include "tools/guides/PositioningOption.h"

#include "options/GroupBoxOption.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"

#include <QDataStream>

PositioningOption::PositioningOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_grid(new GridOption("Grid", this))
    , m_snapping(new SnappingOption(QString(), this))
    , m_rulers(new RulersOption("Units", this))
    , m_guides(new GuidesOption("Guides", this))
{
    addSuboption(new GroupBoxOption(m_grid, "Grid", this));
    addSuboption(new GroupBoxOption(m_guides, "Guides", this));
    addSuboption(new GroupBoxOption(m_snapping, "Snapping", this));
    addSuboption(new GroupBoxOption(m_rulers, "Rulers", this));
    createMenu();
    connectOptions();
}

QAction* PositioningOption::addAction(const QString& text, const QString& tip)
{
    QAction* action = m_menu.addAction(text);
    action->setToolTip(tip);
    action->setStatusTip(tip);
    return action;
}

void PositioningOption::createMenu()
{
    connectCommand(addAction(tr("New Guide..."), tr("New Guide...")), this,
                   &PositioningOption::showDialogNewGuide, Qt::QueuedConnection);

    // What is shown attracts, and only that.
    m_guidesAction = addAction("Show/Hide Guides", tr("Show/Hide Guides"));
    m_guidesAction->setIcon(HVStyleValues::pixmap("guides_on"));
    m_guidesAction->setCheckable(true);
    m_guidesAction->setChecked(true);
    connect(m_guidesAction, &QAction::toggled, this, &PositioningOption::showGuides);
    connect(m_guidesAction, &QAction::toggled, m_snapping, &SnappingOption::setSnapToGuides);

    connectCommand(addAction(tr("Clear Guides"), tr("Clear Guides")), this,
                   &PositioningOption::clearGuides);

    QAction* grid = addAction(tr("Show/Hide Grid"), tr("Show/hide Grid"));
    grid->setCheckable(true);
    connect(grid, &QAction::toggled, this, &PositioningOption::showGrid);
    connect(grid, &QAction::toggled, m_snapping, &SnappingOption::setSnapToGrid);

    const QString settings = tr("Rulers/Grid/Guides Settings...");
    connectCommand(addAction(settings, settings), this, &PositioningOption::showSettings);
    m_menu.addMenu(m_rulers->menu());
    m_menu.addMenu(m_snapping->menu());
}

void PositioningOption::connectOptions()
{
    connect(m_grid, &GridOption::colorChanged, this, &PositioningOption::gridColorChanged);
    connect(m_grid, &GridOption::distanceChanged, this, &PositioningOption::gridGeometryChanged);
    connect(m_grid, &GridOption::subdivisionsChanged, this,
            &PositioningOption::gridGeometryChanged);
    connect(m_grid, &GridOption::unitsChanged, this, &PositioningOption::gridGeometryChanged);
    connect(m_grid, &GridOption::offsetSnappingChanged, this,
            &PositioningOption::gridOffsetSnappingChanged);
    connect(m_snapping, &SnappingOption::snapToGrid, this, &PositioningOption::snapToGrid);
    connect(m_snapping, &SnappingOption::snapToGuides, this, &PositioningOption::snapToGuides);
    connect(m_snapping, &SnappingOption::snapToBoundaries, this,
            &PositioningOption::snapToBoundaries);
    connect(m_guides, &GuidesOption::colorChanged, this, &PositioningOption::guidesColorChanged);
    connect(m_guides, &GuidesOption::offsetSnappingChanged, this,
            &PositioningOption::guidesOffsetSnappingChanged);
    connect(m_rulers, &RulersOption::unitsChanged, this, &PositioningOption::rulersUnitsChanged);
}

void PositioningOption::serialize(QDataStream* stream) const
{
    Option::serialize(stream);
    *stream << m_rulerH << m_rulerV << m_guidesState << m_gridState;
    for (const QAction* action : actions()) *stream << action->isChecked();
}

void PositioningOption::deserialize(QDataStream* stream)
{
    Option::deserialize(stream);
    QByteArray rulerH, rulerV, guidesState, gridState;
    *stream >> rulerH >> rulerV >> guidesState >> gridState;
    QList<bool> checked(actions().size());
    for (bool& state : checked) *stream >> state;
    if (stream->status() != QDataStream::Ok) return;

    // Showing and hiding switches snapping along, which has a state of its own here.
    const bool snapsToGuides = m_snapping->isSnapToGuides();
    const bool snapsToGrid = m_snapping->isSnapToGrid();
    for (qsizetype i = 0; i < checked.size(); ++i) actions().at(i)->setChecked(checked.at(i));
    m_snapping->setSnapToGuides(snapsToGuides);
    m_snapping->setSnapToGrid(snapsToGrid);
    restore(rulerH, rulerV, guidesState, gridState);
}

/// Until all are restored, whatever changes on the way announces states of the document before.
void PositioningOption::restore(const QByteArray& rulerH, const QByteArray& rulerV,
                                const QByteArray& guides, const QByteArray& grid)
{
    emit gridColorChanged(m_grid->color());
    emit gridGeometryChanged();
    emit guidesColorChanged(m_guides->color());
    emit snapToGrid(m_snapping->isSnapToGrid());
    emit snapToGuides(m_snapping->isSnapToGuides());
    emit snapToBoundaries(m_snapping->isSnapToBoundaries());
    emit guidesOffsetSnappingChanged(m_guides->offsetSnapping());
    emit gridOffsetSnappingChanged(m_grid->offsetSnapping());
    emit deserializeRulerH(rulerH);
    emit deserializeRulerV(rulerV);
    emit deserializeGuides(guides);
    emit deserializeGrid(grid);
    m_rulerH = rulerH;
    m_rulerV = rulerV;
    m_guidesState = guides;
    m_gridState = grid;
}

void PositioningOption::setOffsetSnapping(int offset)
{
    m_grid->setOffsetSnapping(offset);
    m_guides->setOffsetSnapping(offset);
}
