#pragma once

#include "options/ToolWidget.h"

#include <QBrush>
#include <QPen>
#include <QPointer>

#include <span>

class BrushView;
class GlobalSettings;
class IntOption;
class QCheckBox;
class QFormLayout;

/// A panel for the stroke and the fill of figures; it shows the rows that were enabled. No tool of
/// the program shows it: their shapes are plain outlines.
class PrimitiveToolSettings : public ToolWidget
{
    Q_OBJECT

public:
    enum Settings { LineWidth, LineStyle, CapStyle, JoinStyle, BrushSettings, Fillable };

    explicit PrimitiveToolSettings(QWidget* parent = nullptr);

    void setGlobalSettings(GlobalSettings* settings) { m_globalSettings = settings; }
    /// Adds a row; an empty label stands for the usual one.
    void enableOption(Settings option, const QString& label = QString());

    /// In the foreground colour.
    QPen pen() const;
    /// The background colour, or the chosen texture; shape masks take the background colour too.
    QBrush brush() const;

private:
    struct NamedStyle
    {
        const char* name;
        int value;
    };

    IntOption* addNumberRow(const QString& label, int value, int maximum, int middle);
    void addStyleRow(const QString& label, std::span<const NamedStyle> styles, int* value);
    void addBrushRows();
    QWidget* createTextureList(const QString& folderKey, int type);
    void chooseTexture(BrushView* view);
    void updateUi();
    QBrush createBrush() const;

    GlobalSettings* m_globalSettings = nullptr;
    QFormLayout* m_layout;
    int m_lineStyle = Qt::SolidLine;
    int m_capStyle = Qt::SquareCap;
    int m_joinStyle = Qt::MiterJoin;
    IntOption* m_lineWidth = nullptr;
    QCheckBox* m_fillable = nullptr;
    QCheckBox* m_plainColor = nullptr;
    IntOption* m_brushSize = nullptr;
    IntOption* m_brushOpacity = nullptr;
    QList<IntOption*> m_brushNumbers;
    QWidget* m_textures = nullptr;
    QPointer<BrushView> m_texture;
};
