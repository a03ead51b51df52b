#pragma once

#include "options/BoolOption.h"
#include "options/IntOption.h"
#include "options/editors/ImagesOption.h"

#include <QBrush>

/// A texture to fill with: whether one is used, which, how large and how opaque.
class TexturesOption : public Option
{
    Q_OBJECT

public:
    explicit TexturesOption(const QString& name, QObject* parent = nullptr);

    bool isShapesEnabled() const { return m_enabled->value(); }
    QBrush brush() const { return m_brush; }
    qreal opacity() const { return m_opacity->value() / 100.0; }
    IntOption* opacityOption() const { return m_opacity; }

public slots:
    /// Size and textures stay disabled while no texture is used.
    void setEnabled(bool enabled) override;
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

private:
    void updateBrush();

    BoolOption* m_enabled;
    IntOption* m_size;
    IntOption* m_opacity;
    ImagesOption* m_textures;
    QImage m_texture;
    QBrush m_brush;
};
