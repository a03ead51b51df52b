#pragma once

#include "options/IntOption.h"
#include "options/editors/TexturesOption.h"
#include "tools/AbstractEventListener.h"
#include "tools/CanvasTool.h"
#include "tools/PathReceiver.h"
#include "tools/paint/BucketCursor.h"

#include <QBrush>
#include <QImage>

/// The paint bucket: a click fills the connected area of similar colour with a colour or a texture,
/// two shortcuts fill the whole layer, and the paths of other tools are filled, too.
class ShadingTool : public CanvasTool, public AbstractEventListener, public PathReceiver
{
    Q_OBJECT

public:
    static inline const QString UUID = "{f0ef051f-874e-4fc6-b8fd-64a8c18c0800}";
    static inline const QKeySequence ACTIVATE_SHORTCUT{Qt::SHIFT | Qt::Key_G};
    static inline const QKeySequence FILL_BACK_SHORTCUT{Qt::CTRL | Qt::Key_Backspace};
    static inline const QKeySequence FILL_FORE_SHORTCUT{Qt::ALT | Qt::Key_Backspace};

    explicit ShadingTool(QObject* parent);

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override { return m_options.widget(); }
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Color"; }
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;

    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;

    QString description() const override { return toolName(); }
    void receviePath(const QPainterPath& path, PaintChain* canvas) override;

private slots:
    void fillWithBackground();
    void fillWithForeground();
    void fill(const QBrush& brush, const QPainterPath& path, PaintChain* canvas);

private:
    void createOptions();
    void createActions();
    QColor color(bool background) const;
    void fillLayer(bool background);
    void fillArea(const QPoint& seed);
    /// An area of the layer with what the mask covers painted over. The seed has the ground's
    /// colour.
    static QImage painted(const QImage& layer, const QRect& area, const QImage& mask,
                          const QPoint& seed, const QBrush& brush);

    PaintChain* m_canvas = nullptr;
    Option m_options;
    TexturesOption m_textures{QString()};
    IntOption m_sensitivity{50, tr("Sensitivity")};
    /// Sensitivity and opacity again, for the settings bar.
    Option m_bar{Option::Horizontal, QString(), nullptr};
    IntOption m_barSensitivity{50, tr("Sensitivity")};
    IntOption m_barOpacity{100, tr("Opacity")};
    Model<int> m_sensitivityModel{5};
    Model<int> m_opacityModel{100};

    BucketCursor m_cursor;
    ActionList m_actions;
    /// The button whose release fills.
    Qt::MouseButton m_button = Qt::NoButton;
    /// The last click was not one of the left button.
    bool m_useBackground = false;
};
