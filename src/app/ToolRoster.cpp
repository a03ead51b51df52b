#include "adjustments/CurvesFilter.h"
#include "adjustments/HSVControllerTool.h"
#include "adjustments/HistogramTool.h"
#include "adjustments/LevelsFilter.h"
#include "adjustments/RGBControllerTool.h"
#include "app/PaintTool.h"
#include "canvas/HorizontalRulerBar.h"
#include "canvas/PaintCanvas.h"
#include "canvas/VerticalRulerBar.h"
#include "documents/UndoStack.h"
#include "files/ExportTool.h"
#include "files/ImageSizeTool.h"
#include "files/ImportTool.h"
#include "files/PasteResolverTool.h"
#include "filters/FiltersPackTool.h"
#include "filters/Int32GFLFilters.h"
#include "filters/InverseFilter.h"
#include "filters/MonochromeFilter.h"
#include "filters/SimpleGFLFilters.h"
#include "graphfilters/KyxFilterTool.h"
#include "layers/LayerMgr.h"
#include "subsystems/CoreMouseEventFilter.h"
#include "tools/guides/GuidesTool.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"
#include "tools/paint/EraserTool.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/PenTool.h"
#include "tools/paint/RedEyeTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/select/MagicWand.h"
#include "tools/select/SelectionTool.h"
#include "tools/select/Selector.h"
#include "tools/shapes/ArrowTool.h"
#include "tools/shapes/CurveTool.h"
#include "tools/shapes/ShapeTool.h"
#include "tools/text/TextTool.h"
#include "tools/transform/CropTool.h"
#include "tools/transform/FlipTransformTool.h"
#include "tools/transform/MoveTransformTool.h"
#include "tools/transform/RotateTransformTool.h"
#include "tools/transform/TransformToolGroup.h"
#include "tools/view/ColorPicker.h"
#include "tools/view/Scale.h"
#include "tools/view/ToolGlobalSettings.h"

// Every tool of the program. One line creates one tool, calls its setup() and then its wiring:
//
//     line<BrushTool>(11),
//     line<ColorPicker>(29, [this](ColorPicker* tool) { ... }),
//
// The number is the tool's place: tools are created by rising numbers, wherever their lines stand,
// and that is their order in the tool box, in the event chain and in the paint chains. Wiring is
// what a tool needs beyond the roles that it registers in its setup(). It runs right after the
// tool's creation and sees all of the host; tool<Other>() finds a tool of a lower place, or null
// while there is none. Its signals imageImported(), paintingFinished() and updateKyxTemplates() are
// there to be connected here.

struct PaintTool::RosterLine
{
    int place;
    std::function<void()> create;
};

template <class T, class Wiring>
PaintTool::RosterLine PaintTool::line(int place, Wiring wiring)
{
    return {place, [this, wiring] { wiring(createTool<T>()); }};
}

template <class T>
PaintTool::RosterLine PaintTool::line(int place)
{
    return {place, [this] { createTool<T>(); }};
}

void PaintTool::createTools()
{
    // The filters browser lists the filters of these tools.
    const auto joinFiltersPack = [this](CanvasTool* filters) {
        tool<FiltersPackTool>()->loadFilters(filters);
        tool<FiltersPackTool>()->reloadFilters();
    };
    // What is still in the air lands before its ground changes.
    const auto landInTime = [this](Tool* transform) {
        m_dragTools.insert(transform->uuid());
        connect(tool<SelectionTool>(), &SelectionTool::aboutToChange, transform, &Tool::finishEdit);
        connect(UndoStack::instance(), &UndoStack::aboutToChangeLayers, transform,
                &Tool::finishEdit);
    };
    QList<RosterLine> roster = {
        line<ToolGlobalSettings>(1, [this](auto* tool) { m_globalSettings = tool; }),
        line<CoreMouseEventFilter>(2, [this](auto* tool) { m_coreMouseFilter = tool; }),
        line<Scale>(3, [this](auto* tool) { m_scaleTool = tool; }),
        line<LayerMgr>(4,
                       [this](auto* tool) {
                           m_layerMgr = tool;
                           m_layerGeneratorSubsystem.setLayerManager(tool);
                           m_canvasModifySubsystem.setMutableCanvas(tool->mutableCanvas());
                           connectDocuments();
                       }),
        line<HistogramTool>(5,
                            [this](HistogramTool* tool) {
                                tool->setPicture([this] { return viewport()->canvas()->input(); });
                            }),
        line<FiltersPackTool>(6),
        line<SelectionTool>(
            7,
            [this](SelectionTool* tool) {
                tool->setLayerManager(m_layerMgr);
                connect(m_layerMgr, &LayerMgr::sizeChanged, tool, &SelectionTool::resize);
                connect(this, &PaintTool::imageImported, tool, &SelectionTool::removeSelection);
                // Transforms take what is selected, or the layer.
                connect(tool, &SelectionTool::selectionChanged, this,
                        [this] { m_transformInteractor.activateTool(m_currentUuid); });
                for (const QString& uuid : tool->selectors().keys()) m_shiftTools.insert(uuid);
            }),
        line<PenTool>(8),
        line<CurveTool>(9),
        line<ShapeTool>(10, [this](ShapeTool* tool) { m_shiftTools.insert(tool->uuid()); }),
        line<BrushTool>(11, [this](auto* tool) { m_firstToolUuid = tool->uuid(); }),
        line<CloneTool>(12),
        line<TextTool>(13,
                       [this](TextTool* text) {
                           m_textToolUuid = text->uuid();
                           tool<SelectionTool>()->showWhole(text);
                       }),
        line<EraserTool>(14),
        line<MoveTransformTool>(15, landInTime),
        line<TransformToolGroup>(16,
                                 [this, landInTime](TransformToolGroup* tool) {
                                     landInTime(tool);
                                     // The tool in use comes back once the picture is placed.
                                     connect(this, &PaintTool::imageImported, tool,
                                             &Tool::activateInStack);
                                 }),
        line<FlipTransformTool>(17, landInTime),
        line<RotateTransformTool>(18, landInTime),
        line<CropTool>(20),
        line<MagicWand>(19,
                        [this](MagicWand* wand) {
                            wand->setSelectionTool(tool<SelectionTool>());
                            m_shiftTools.insert(wand->uuid());
                        }),
        line<GradientTool>(21),
        line<MonochromeFilter>(22),
        line<ShadingTool>(23),
        line<InverseFilter>(24),
        line<RGBControllerTool>(25),
        line<HSVControllerTool>(26),
        line<ImportTool>(
            27,
            [this](ImportTool* tool) {
                connect(tool, &ImportTool::importRequest, this,
                        [this](const QString& fileName) { processDrops({fileName}); });
                const auto import = [this, tool](const QString& fileName, bool newDocument) {
                    if (newDocument) setDpi(tool->checkDpi(fileName));
                    return tool->processDrop(fileName, newDocument ? ImportTool::SizeByDocumentDpi
                                                                   : ImportTool::SizeByDocument);
                };
                const auto size = [tool](const QString& file) { return tool->checkSize(file); };
                setImageImporter({size, import}, tool->supportSufixes());
            }),
        line<ExportTool>(28,
                         [this](ExportTool* tool) {
                             tool->setLayerMgr(m_layerMgr);
                             connect(tool, &ExportTool::aboutToExport, this,
                                     &PaintTool::finishEdits);
                         }),
        line<ColorPicker>(29,
                          [this](auto* tool) { tool->setupToolGlobalSettings(m_globalSettings); }),
        line<ArrowTool>(30),
        line<GuidesTool>(
            31,
            [this](GuidesTool* tool) {
                ScrollCanvas* view = m_viewport->scrollArea();
                view->setRulers(tool->horizontalRuler(), tool->verticalRuler(),
                                tool->pos0Changer());
                tool->updateRulersVisibility();
                connect(view, &ScrollCanvas::showRulersMenu, tool, &GuidesTool::showMenu);
                connect(view, &ScrollCanvas::addingGuide, tool, &GuidesTool::processAddingGuide);
                connect(view, &ScrollCanvas::endAddingGuide, tool, &GuidesTool::endCreatingGuide);
                connect(m_layerMgr, &LayerMgr::sizeChanged, tool, &GuidesTool::resize);
                connect(m_layerMgr, &LayerMgr::dpiChanged, tool, &GuidesTool::setDPI);
            }),
        line<LevelsFilter>(32),
        line<CurvesFilter>(33),
        line<ImageSizeTool>(34),
        line<SimpleGFLFilters>(35, joinFiltersPack),
        line<Int32GFLFilters>(36, joinFiltersPack),
        line<KyxFilterTool>(37,
                            [this, joinFiltersPack](KyxFilterTool* filters) {
                                joinFiltersPack(filters);
                                auto* browser = tool<FiltersPackTool>();
                                connect(filters, &KyxFilterTool::filtersListChanged, browser,
                                        &FiltersPackTool::reloadFilters);
                                // Later, when the new picture is there to be seen.
                                connect(browser, &FiltersPackTool::requestUpdateFilters, filters,
                                        &KyxFilterTool::showUpdateFiltersDialog,
                                        Qt::QueuedConnection);
                                connect(this, &PaintTool::updateKyxTemplates, filters,
                                        &KyxFilterTool::offerFilters, Qt::QueuedConnection);
                            }),
        line<PasteResolverTool>(38),
        line<RedEyeTool>(39),
    };
    std::sort(roster.begin(), roster.end(),
              [](const RosterLine& a, const RosterLine& b) { return a.place < b.place; });
    for (const RosterLine& line : std::as_const(roster)) line.create();
}
