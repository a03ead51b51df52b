#pragma once

#include "documents/GroupLook.h"
#include "documents/LayerCommand.h"
#include "documents/StepPixels.h"

#include <QPointer>

#include <vector>

// The steps that change what an item holds: pixels, text, overlay.

/// Replaces the pixels of a rectangle. It holds them once: those that the layer lacks.
class DrawLayerCommand : public LayerCommand
{
public:
    DrawLayerCommand(int documentId, int index, const QImage& image, const QRect& rect,
                     const QString& label);
    /// Lets go of what the layer shows already: a long stroke changes only a little of its
    /// rectangle. For steps that are to run at once.
    void keepChanges();
    void revert() override;
    void perform() override;

private:
    struct Part
    {
        StepPixels pixels;
        QRect rect;
    };
    std::vector<Part> m_parts;
    QRect m_rect;
    QRect m_oldRealRect;
};

class ClearLayerCommand : public LayerCommand
{
public:
    ClearLayerCommand(int documentId, int index);
    void revert() override;
    void perform() override;

private:
    StepContent m_content;
};

/// Gives every layer of an item other pixels, texts and overlays; a group stays one.
class ReplaceContentsCommand : public LayerCommand
{
public:
    ReplaceContentsCommand(int documentId, int index, const QList<LayerContent>& contents,
                           const QList<QByteArray>& overlays);
    void revert() override;
    void perform() override { exchange(); }

private:
    void exchange();

    /// What a layer lacks.
    struct Part
    {
        StepContent content;
        /// Empty when the layer has no shapes.
        QByteArray overlay;
        /// Its pixels are only in another place: the layer has them.
        bool isMoved = false;
    };
    /// Bottom first.
    std::vector<Part> m_parts;
};

class DrawLayerVectorCommand : public LayerCommand
{
public:
    DrawLayerVectorCommand(int documentId, int index, const QByteArray& before,
                           const QByteArray& after, const QRectF& rect, const QString& label);
    void revert() override;
    void perform() override;

private:
    void show(const QByteArray& overlay);

    QByteArray m_before;
    QByteArray m_after;
    QRectF m_rect;
};

/// Gives an item a text, which makes a text layer of it.
class SetTextCommand : public LayerCommand
{
public:
    SetTextCommand(int documentId, int index, const Text& text);
    void revert() override;
    void perform() override;

private:
    Text m_text;
    Text m_oldText;
    bool m_wasTextLayer = false;
    QRect m_oldRealRect;
};

/// Makes ordinary pixels of a text.
class RasterizeCommand : public LayerCommand
{
public:
    RasterizeCommand(int documentId, int index);
    void revert() override;
    void perform() override;

private:
    bool m_wasTextLayer = false;
    Text m_text;
    StepPixels m_underText;
    QRect m_realRect;
};

/// Makes one layer of a group: its top layer takes the whole picture and the group's opacity and
/// visibility. While done, the other layers belong to this step.
class RasterizeGroupCommand : public LayerCommand
{
public:
    RasterizeGroupCommand(int documentId, int index);
    ~RasterizeGroupCommand() override;
    void revert() override;
    void perform() override;

private:
    QList<QPointer<NormalLayer>> m_detached;
    /// What they hold, in the same order.
    std::vector<StepContent> m_detachedContents;
    StepContent m_topContent;
    double m_topOpacity = 1.0;
    bool m_topVisible = true;
    GroupLook m_look;
};
