#pragma once

#include "hv_utils/Text.h"
#include "hv_utils/hvu_progress.h"

#include <QByteArray>
#include <QImage>
#include <QList>
#include <QPainter>
#include <QRect>
#include <QString>

#include <optional>

class QIODevice;

/// One layer as a drawing file keeps it. An item that is more than pixels, a group or a text, has
/// them as its picture all the same, for readers that know no more, and its layers as `members`.
struct DrawingLayer
{
    QString name;
    bool visible = true;
    double opacity = 1.0;
    int type = 0;
    QRect rect;
    QImage image;
    QByteArray overlay;
    QPainter::CompositionMode mode = QPainter::CompositionMode_SourceOver;
    bool locked = false;
    bool overlayHidden = false;
    /// Bottom first. Empty for plain layers, and where this machine can't show them as they were.
    QList<DrawingLayer> members;
    /// Only members have one; their picture is what lies under it.
    std::optional<Text> text;
};

/// The content of a drawing file (".vrk"): XML with each layer's pixels as a PNG, compressed once
/// more and written as Base64. Layers are packed and unpacked on all cores while the XML is written
/// or read; those that a former file holds unchanged are copied out of it (StoredPictures).
///
/// Older programs act on the elements "layers", "layer", "image" and "vector" wherever they stand.
/// Whatever is added must have another name and stand in none of the last two.
struct Drawing
{
    static inline const QString SUFFIX = "vrk";
    /// Whether the name says that the file is a drawing.
    static bool isFileName(const QString& fileName);

    QSize size;
    int dpi = 0;
    int id = 0;
    /// Bottom layer first.
    QList<DrawingLayer> layers;
    /// Something was missing or unreadable; the layers hold what could be saved of it.
    bool damaged = false;

    /// False when the device took not everything. Throws when memory runs out.
    bool write(QIODevice* device, const HVUtils::Progress& report = {}) const;
    /// Nothing when the device holds no drawing at all. Sizes are as the file has them. Throws when
    /// memory runs out.
    static std::optional<Drawing> read(QIODevice* device, const HVUtils::Progress& report = {});
};
