#pragma once

#include "documents/GroupLook.h"
#include "documents/LayerCommand.h"
#include "documents/StepPixels.h"

#include "imaging/PictureLayer.h"
#include <vector>

// The steps that change which items a document has, their order, and its size.

/// A step that changes which items there are. Taking it back checks what was checked before.
class ItemsCommand : public LayerCommand
{
public:
    void revert() final;

protected:
    ItemsCommand(int documentId, int index, const QString& label);
    virtual void takeBack() = 0;

private:
    QList<int> m_checkedBefore;
    /// The one of them that tools worked on.
    int m_selectedBefore = -1;
};

/// The snapshot of one whole item, from which it can be inserted again.
class ManagedLayerCommand : public ItemsCommand
{
protected:
    ManagedLayerCommand(int documentId, int index, const QImage& image, const QString& materialUuid,
                        const QString& label);

    void add();
    /// Takes a fresh snapshot, then removes the item.
    void remove();

private:
    StepContent m_content;
    QString m_materialUuid;
    QString m_name = "New Layer";
    double m_opacity = 1.0;
    bool m_visible = true;
    bool m_locked = false;
    QPainter::CompositionMode m_mode = QPainter::CompositionMode_SourceOver;
    QByteArray m_overlay;
    bool m_visibleOverlay = true;
};

class AddLayerCommand : public ManagedLayerCommand
{
public:
    /// The image lies at the document's corner.
    AddLayerCommand(int documentId, int index, const QImage& image, const QString& materialUuid);
    void perform() override { add(); }

protected:
    void takeBack() override { remove(); }
};

class RemoveLayerCommand : public ManagedLayerCommand
{
public:
    RemoveLayerCommand(int documentId, int index);
    void perform() override { remove(); }

protected:
    void takeBack() override { add(); }
};

class CloneCommand : public ManagedLayerCommand
{
public:
    /// Both places are counted with the copy inserted.
    CloneCommand(int documentId, int source, int copy);
    void perform() override;

protected:
    void takeBack() override { remove(); }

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

class GroupLayers : public ItemsCommand
{
public:
    /// The places are neighbours in ascending order.
    GroupLayers(int documentId, const QList<int>& indices);
    void perform() override;

protected:
    void takeBack() override;

private:
    QList<int> m_indices;
    std::optional<GroupLook> m_look;
};

class UngroupLayers : public ItemsCommand
{
public:
    enum class Purpose {
        /// The layers stay as faint, hidden and locked as they were in the group.
        Free,
        /// They change one by one, and then form the same group again.
        Change,
    };
    UngroupLayers(int documentId, int index, Purpose purpose);
    void perform() override;

protected:
    void takeBack() override;

private:
    /// What a layer takes over from its group.
    struct LayerLook
    {
        double opacity;
        bool visible;
        bool locked;

        static LayerLook of(const NormalLayer* layer);
        void giveTo(NormalLayer* layer) const;
    };

    Purpose m_purpose;
    QList<int> m_indices;
    GroupLook m_look;
    /// Bottom first, as they were in the group, when they have taken over its look.
    QList<LayerLook> m_layers;
};

/// Adds pictures as layers on top.
class ImportCommand : public ItemsCommand
{
public:
    ImportCommand(int documentId, const QList<imaging::PictureLayer>& layers,
                  const QRect& placement);
    void perform() override;

protected:
    void takeBack() override;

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
