#pragma once

#include "documents/LayerCommand.h"
#include "documents/StepPixels.h"

#include "imaging/PictureLayer.h"
#include <vector>

// The steps that change which items a document has, their order, and its size.

/// The chosen items of a document by their places, to be chosen again.
class CheckedItems
{
public:
    explicit CheckedItems(const TEDocument* document = nullptr);
    void restore(const TEDocument* document) const;

private:
    QList<int> m_indices;
};

/// The snapshot of one whole item, from which it can be inserted again.
class ManagedLayerCommand : public LayerCommand
{
protected:
    ManagedLayerCommand(int documentId, int index, const QImage& image, const QString& materialUuid,
                        const QString& label);

    void add();
    /// Takes a fresh snapshot, then removes the item.
    void remove();
    /// For steps that bring a new item: taking it back chooses what was chosen before.
    void addNew();
    void removeNew();

private:
    CheckedItems m_checkedBefore;
    StepContent m_content;
    QString m_materialUuid;
    QString m_name = "New Layer";
    double m_opacity = 1.0;
    bool m_visible = true;
    QPainter::CompositionMode m_mode = QPainter::CompositionMode_SourceOver;
    QByteArray m_overlay;
    bool m_visibleOverlay = true;
};

class AddLayerCommand : public ManagedLayerCommand
{
public:
    /// The image lies at the document's corner.
    AddLayerCommand(int documentId, int index, const QImage& image, const QString& materialUuid);
    void revert() override { removeNew(); }
    void perform() override { addNew(); }
};

class RemoveLayerCommand : public ManagedLayerCommand
{
public:
    RemoveLayerCommand(int documentId, int index);
    void revert() override { add(); }
    void perform() override { remove(); }
};

class CloneCommand : public ManagedLayerCommand
{
public:
    /// Both places are counted with the copy inserted.
    CloneCommand(int documentId, int source, int copy);
    void revert() override { removeNew(); }
    void perform() override;

private:
    int m_source;
};

class SwapLayersCommand : public LayerCommand
{
public:
    SwapLayersCommand(int documentId, int first, int second);
    void revert() override;
    void perform() override;

private:
    int m_second;
};

/// What a group has of its own; its item object loses it when it is made anew.
struct GroupLook
{
    QString name;
    double opacity = 1.0;
    bool visible = true;

    static GroupLook of(const LayerAdapter& group);
    void giveTo(LayerAdapter group) const;
};

class GroupLayers : public LayerCommand
{
public:
    /// The places are neighbours in ascending order.
    GroupLayers(int documentId, const QList<int>& indices);
    void revert() override;
    void perform() override;

private:
    QList<int> m_indices;
    std::optional<GroupLook> m_look;
    CheckedItems m_checkedBefore;
};

class UngroupLayers : public LayerCommand
{
public:
    UngroupLayers(int documentId, int index);
    void revert() override;
    void perform() override;

private:
    QList<int> m_indices;
    GroupLook m_look;
};

/// Adds pictures as layers on top.
class ImportCommand : public LayerCommand
{
public:
    ImportCommand(int documentId, const QList<imaging::PictureLayer>& layers,
                  const QRect& placement);
    void revert() override;
    void perform() override;

private:
    struct Picture
    {
        QRect rect;
        StepPixels pixels;
        imaging::LayerTraits traits;
    };
    std::vector<Picture> m_layers;
    QPoint m_corner;
    QList<int> m_inserted;
    CheckedItems m_checkedBefore;
};

/// Gives the document a part of its old canvas; the layers keep what lies inside.
class ResizeCommand : public LayerCommand
{
public:
    ResizeCommand(int documentId, const QRect& oldRect, const QRect& newRect);
    void revert() override;
    void perform() override;

private:
    QList<NormalLayer*> layers() const;

    QRect m_oldRect;
    QRect m_newRect;
    std::vector<StepContent> m_contents;
};
