#pragma once

#include "options/Model.h"
#include "options/Option.h"
#include "options/editors/ColorPoint.h"
#include "tools/paint/BrushTip.h"
#include "tools/paint/ModelRole.h"

#include <QBrush>

class BoolOption;
class BrushCursor;
class BrushTemplatesOption;
class GlobalSettings;
class GradientOption;
class ImagesOption;
class IntOption;

/// The settings of a brush and the tip that follows from them: a shape that fades from its contour
/// inwards. All its values together can be saved as a preset.
class BaseBrushOption : public Option
{
    Q_OBJECT

public:
    BaseBrushOption(const QString& name, QObject* parent);

    void setGlobalSettings(GlobalSettings* settings) { m_globalSettings = settings; }
    /// Whether the tip has the foreground colour or the background colour.
    void setUseForeground(bool use) { m_useForeground = use; }
    /// The one of these two that the tip has now.
    QColor color() const;
    bool pressureChangeSize() const;
    bool pressureChangeOpacity() const;
    BrushCursor* brushCursor() const { return m_cursor; }
    /// The button that opens the list of presets.
    QWidget* widgetPresets() const;

    virtual void setModel(Model<int>* model, ModelRole role);
    void setModel(Model<QList<ColorPoint>>* model, ModelRole role);

    /// A square picture of one dab.
    virtual QImage brushTemplate();
    /// Whether the tip has no pattern inside, as chalk has.
    virtual bool isPlain() const { return true; }

public slots:
    void restoreDefaultState();
    /// Asks for a name unless the proposed one can be used.
    void exportBrushPreset(const QString& proposal = QString());
    /// A preset of the brush with shape and angle fits the one without, and the other way round:
    /// what a preset lacks stays as it is.
    void loadTemplate(QString name);

signals:
    void changedBrushGeometry();

protected:
    /// For panels with further options: `angle` comes after the numbers, `shapes` at the end.
    BaseBrushOption(const QString& name, QObject* parent, IntOption* angle, ImagesOption* shapes);

    /// The colour that the mask cuts the tip out of.
    virtual QImage prepareCanvas(const QBrush& brush);

private:
    /// What a mask is made from.
    struct MaskKey
    {
        int shape = -1;
        int size = 0;
        int falloff = 0;
        QList<ColorPoint> curve;
        bool operator==(const MaskKey&) const = default;
    };

    void arrange(IntOption* angle, ImagesOption* shapes);
    void addButtons();
    void connectSignals();
    QImage createGradientMask();
    QImage coloredTip(const QColor& color);
    QByteArray state() const;
    QByteArray fitted(const QByteArray& preset) const;

    GradientOption* m_curve;
    IntOption* m_falloff;
    IntOption* m_opacity;
    IntOption* m_size;
    IntOption* m_offset;
    BrushTemplatesOption* m_presets;
    ImagesOption* m_falloffShapes;
    BoolOption* m_hideCursor;
    BoolOption* m_pressureOpacity;
    BoolOption* m_pressureSize;
    BrushCursor* m_cursor;
    bool m_useForeground = true;
    GlobalSettings* m_globalSettings = nullptr;
    QByteArray m_defaultState;

    BrushTip m_tip;
    MaskKey m_maskKey;
    QImage m_mask;
};
