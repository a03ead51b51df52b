#pragma once

#include <QString>

#include <functional>

class AbstractEventListener;
class AbstractMouseEventLink;
class CanvasModificationListener;
class CanvasModifier;
class CanvasTool;
class CursorBuilder;
class LayerGenerator;
class Option;
class PaintTarget;
class PasteReceiver;
class PasteResolver;
class PathReceiver;
class PathSource;
class QImage;
class QObject;
class TextReciver;
class TextSource;
class Tool;
class TransformReceiver;
class Transformer;
class VectorHandler;
class VectorPaintTarget;
class ViewportGeometryListener;
class ViewportGeometryModifier;
class VisibleSizeVisualiser;
class Visualiser;
class VisualiserOnTop;

/// Where a tool registers, once, in its setup(): itself, the roles it plays and how it takes part
/// in activation. Every uuid is the registering tool's own; nothing registered is owned.
class ToolHandler
{
public:
    /// `toolbox` lists the tool under its category.
    virtual void registerTool(const QString& uuid, Tool* tool, bool toolbox) = 0;

    virtual void registerPaintTarget(const QString& uuid, PaintTarget* target, bool permanent) = 0;
    virtual void registerVectorTarget(const QString& uuid, VectorPaintTarget* target) = 0;
    virtual void registerVisualisationTarget(const QString& uuid, PaintTarget* target,
                                             bool permanent) = 0;
    virtual void registerTopVisualisationTarget(VectorPaintTarget* target) = 0;
    virtual void wantDraw(const QString& uuid, CanvasTool* tool) = 0;
    virtual void wantVector(const QString& uuid, VectorHandler* handler) = 0;
    virtual void wantVisualize(const QString& uuid, Visualiser* visualiser) = 0;
    virtual void wantVisualizeOnTop(const QString& uuid, VisualiserOnTop* visualiser) = 0;

    virtual void registerEventLink(const QString& uuid, AbstractMouseEventLink* link) = 0;
    virtual void registerEventEndPoint(const QString& uuid, AbstractEventListener* listener) = 0;

    /// Another tool's activation leaves this one connected.
    virtual void notAutoDeactivate(const QString& uuid) = 0;
    /// The tool never becomes the active one.
    virtual void noActivation(const QString& uuid) = 0;
    /// The tool is not brought back after an interruption or with its document.
    virtual void noAutoActivation(const QString& uuid) = 0;
    /// Shift has a meaning of its own in this tool: it draws no straight lines.
    virtual void keepsShift(const QString& uuid) = 0;

    virtual void registerLayerGenerator(const QString& uuid, LayerGenerator* generator) = 0;
    /// The option's value is kept for each document.
    virtual void registerOption(Option* option) = 0;
    virtual void registerPathSource(const QString& uuid, PathSource* source) = 0;
    virtual void registerPathReceiver(const QString& uuid, PathReceiver* receiver) = 0;
    virtual void registerTransformTool(const QString& uuid, Transformer* transformer) = 0;
    virtual void registerTransformReceiver(const QString& uuid, TransformReceiver* receiver,
                                           int priority) = 0;
    virtual void registerCursor(const QString& uuid, CursorBuilder* cursor) = 0;
    virtual void registerCanvasModifier(const QString& uuid, CanvasModifier* modifier) = 0;
    virtual void registerCanvasModificationListener(const QString& uuid,
                                                    CanvasModificationListener* listener) = 0;
    /// `slot` gets the whole picture after every update of the main chain, as long as `receiver`
    /// lives. Keep no copy of it: the next stroke would have to copy all its pixels.
    virtual void registerCanvasImageListener(QObject* receiver,
                                             std::function<void(const QImage&)> slot) = 0;
    virtual void registerTextSource(TextSource* source) = 0;
    virtual void registerTextReciver(const QString& uuid, TextReciver* receiver) = 0;
    virtual void registerPasteResolver(PasteResolver* resolver) = 0;
    /// `mime` is a MIME type or a pattern for several.
    virtual void registerPasteReceiver(const QString& uuid, const QString& mime,
                                       PasteReceiver* receiver) = 0;
    /// Plain keys belong to the tool while it is active, not to the menus' shortcuts.
    virtual void requireShortcutsBlocked(const QString& uuid) = 0;
    virtual void registerViewportModifier(const QString& uuid, ViewportGeometryModifier* modifier,
                                          bool permanent) = 0;
    virtual void registerViewportListener(ViewportGeometryListener* listener) = 0;
    virtual void registerVisibleSizeTarget(const QString& uuid, PaintTarget* target) = 0;
    virtual void registerVisibleSizeVisualiser(const QString& uuid,
                                               VisibleSizeVisualiser* visualiser) = 0;

protected:
    ~ToolHandler() = default;
};
