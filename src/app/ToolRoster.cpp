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
#include "tools/Command.h"
#include "tools/guides/GuidesTool.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"
#include "tools/paint/EraserTool.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/PenTool.h"
#include "tools/paint/RedEyeTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/select/EllipticSelector.h"
#include "tools/select/FreeSelector.h"
#include "tools/select/MagicWand.h"
#include "tools/select/RectSelector.h"
#include "tools/select/SelectionTool.h"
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

// Every tool of the program. This is their order in the tool box, in the event chain and in the
// paint chains. A line is all that a tool needs that registers its roles in its setup(); what it
// needs of the host or of other tools stands right behind its creation. The host's signals
// imageImported(), paintingFinished() and updateKyxTemplates() are there to be connected here.
void PaintTool::createTools()
{
    m_globalSettings = createTool<ToolGlobalSettings>();
    // Before all that look at the pointer: it takes it from them while a key is held.
    m_scaleTool = createTool<Scale>();
    connect(m_scaleTool, &Scale::pointerLent, this, &PaintTool::onPointerLent);
    m_coreMouseFilter = createTool<CoreMouseEventFilter>();
    m_layerMgr = createTool<LayerMgr>();
    m_layerGeneratorSubsystem.setLayerManager(m_layerMgr);
    m_canvasModifySubsystem.setMutableCanvas(m_layerMgr->mutableCanvas());
    connectDocuments();
    createTool<HistogramTool>()->setPicture([this] { return viewport()->canvas()->input(); });
    createTool<FiltersPackTool>();
    connectSelection(createTool<SelectionTool>());
    createTool<PenTool>();
    createTool<CurveTool>();
    createTool<ShapeTool>();
    m_firstToolUuid = createTool<BrushTool>()->uuid();
    createTool<CloneTool>();
    connectText(createTool<TextTool>());
    createTool<EraserTool>();
    connectTransform(createTool<MoveTransformTool>());
    auto* transform = createTool<TransformToolGroup>();
    connectTransform(transform);
    // The tool in use comes back once the picture is placed.
    connect(this, &PaintTool::imageImported, transform, &Tool::activateInStack);
    connectTransform(createTool<FlipTransformTool>());
    connectTransform(createTool<RotateTransformTool>());
    createTool<MagicWand>()->setSelectionTool(tool<SelectionTool>());
    createTool<CropTool>();
    createTool<GradientTool>();
    createTool<MonochromeFilter>();
    createTool<ShadingTool>();
    createTool<InverseFilter>();
    createTool<RGBControllerTool>();
    createTool<HSVControllerTool>();
    connectImport(createTool<ImportTool>());
    auto* exporting = createTool<ExportTool>();
    exporting->setLayerMgr(m_layerMgr);
    connect(exporting, &ExportTool::aboutToExport, this, &PaintTool::finishEdits);
    createTool<ColorPicker>()->setupToolGlobalSettings(m_globalSettings);
    createTool<ArrowTool>();
    connectGuides(createTool<GuidesTool>());
    createTool<LevelsFilter>();
    createTool<CurvesFilter>();
    createTool<ImageSizeTool>();
    listFilters(createTool<SimpleGFLFilters>());
    listFilters(createTool<Int32GFLFilters>());
    connectGraphFilters(createTool<KyxFilterTool>());
    createTool<PasteResolverTool>();
    createTool<RedEyeTool>();
}

QStringList PaintTool::leftToolBar()
{
    return {MoveTransformTool::UUID, CropTool::UUID,   RectSelector::UUID, EllipticSelector::UUID,
            FreeSelector::UUID,      MagicWand::UUID,  ShadingTool::UUID,  GradientTool::UUID,
            BrushTool::UUID,         PenTool::UUID,    EraserTool::UUID,   CloneTool::UUID,
            RedEyeTool::UUID,        TextTool::UUID,   ArrowTool::UUID,    CurveTool::UUID,
            ShapeTool::UUID,         ColorPicker::UUID};
}

QStringList PaintTool::firstInMenus()
{
    return {TransformToolGroup::UUID,  ImageSizeTool::UUID,     FlipTransformTool::UUID,
            RotateTransformTool::UUID, SelectionTool::UUID,     MonochromeFilter::UUID,
            InverseFilter::UUID,       RGBControllerTool::UUID, HSVControllerTool::UUID,
            LevelsFilter::UUID,        CurvesFilter::UUID};
}

void PaintTool::connectSelection(SelectionTool* tool)
{
    tool->setLayerManager(m_layerMgr);
    connect(m_layerMgr, &LayerMgr::sizeChanged, tool, &SelectionTool::resize);
    connect(this, &PaintTool::imageImported, tool, &SelectionTool::removeSelection);
    connect(this, &PaintTool::toolChanged, tool, &SelectionTool::onToolChanged);
    connect(UndoStack::instance(), &UndoStack::aboutToChangeLayers, tool, &Tool::finishEdit);
    // Transforms take what is selected, or the layer.
    connect(tool, &SelectionTool::groundChanged, this,
            [this] { m_transformInteractor.activateTool(m_currentUuid); });
}

void PaintTool::connectText(TextTool* text)
{
    m_dragTools.insert(text->uuid());
    tool<SelectionTool>()->showWhole(text);
    connect(text, &TextTool::writingChanged, this,
            [this](bool writes) { m_shortcutBlockSubsystem.setBlocked(writes); });
    connect(m_viewport->canvas(), &InnerPaintCanvas::composed, text, &TextTool::compose);
    connect(text, &TextTool::caretMoved, m_viewport->canvas(), &InnerPaintCanvas::setCaret);
    connect(text, &TextTool::lettersSelected, m_viewport->canvas(),
            &InnerPaintCanvas::setLettersSelected);
    connect(UndoStack::instance(), &UndoStack::aboutToChangeLayers, text, &TextTool::land);
}

/// What a transform holds in the air is seen there, whatever is selected, and lands before its
/// ground changes.
void PaintTool::connectTransform(Tool* transform)
{
    tool<SelectionTool>()->showWhole(transform);
    connect(tool<SelectionTool>(), &SelectionTool::aboutToChange, transform, &Tool::finishEdit);
    connect(UndoStack::instance(), &UndoStack::aboutToChangeLayers, transform, &Tool::finishEdit);
}

void PaintTool::connectImport(ImportTool* tool)
{
    connect(tool, &ImportTool::importRequest, this,
            [this](const QString& fileName) { processDrops({fileName}); });
    // Queued: the picture is shown first.
    connect(tool, &ImportTool::importedInPart, this, &PaintTool::showImportedPart,
            Qt::QueuedConnection);
    const auto import = [this, tool](const QString& fileName, bool newDocument) {
        if (newDocument) setDpi(tool->checkDpi(fileName));
        return tool->processDrop(fileName, newDocument ? ImportTool::SizeByDocumentDpi
                                                       : ImportTool::SizeByDocument);
    };
    const auto size = [tool](const QString& file) { return tool->checkSize(file); };
    setImageImporter({size, import}, tool->supportSufixes());
}

void PaintTool::connectGuides(GuidesTool* tool)
{
    ScrollCanvas* view = m_viewport->scrollArea();
    view->setRulers(tool->horizontalRuler(), tool->verticalRuler(), tool->pos0Changer());
    tool->updateRulersVisibility();
    connect(view, &ScrollCanvas::showRulersMenu, tool, &GuidesTool::showMenu);
    connect(view, &ScrollCanvas::addingGuide, tool, &GuidesTool::processAddingGuide);
    connect(view, &ScrollCanvas::endAddingGuide, tool, &GuidesTool::endCreatingGuide);
    connect(m_layerMgr, &LayerMgr::sizeChanged, tool, &GuidesTool::resize);
    connect(m_layerMgr, &LayerMgr::dpiChanged, tool, &GuidesTool::setDPI);
}

/// Shows the filters of a tool in the filters browser.
void PaintTool::listFilters(CanvasTool* filters)
{
    tool<FiltersPackTool>()->loadFilters(filters);
    tool<FiltersPackTool>()->reloadFilters();
}

void PaintTool::connectGraphFilters(KyxFilterTool* filters)
{
    listFilters(filters);
    auto* browser = tool<FiltersPackTool>();
    connect(filters, &KyxFilterTool::filtersListChanged, browser, &FiltersPackTool::reloadFilters);
    connect(browser, &FiltersPackTool::requestUpdateFilters, filters, [filters] {
        queueCommand(filters, [filters] { filters->showUpdateFiltersDialog(); });
    });
    // Later, when the new picture is there to be seen.
    connect(this, &PaintTool::updateKyxTemplates, filters, &KyxFilterTool::offerFilters,
            Qt::QueuedConnection);
}
