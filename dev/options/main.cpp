// Shows every tool option in panels, as tools do.
#include "app/Startup.h"
#include "options/LineStyleOption.h"
#include "options/RefinedCurveOption.h"
#include "options/SizeOption.h"
#include "options/editors/GradientOption.h"
#include "options/editors/GradientStylesOption.h"
#include "options/editors/TexturesOption.h"
#include "tools/guides/PositioningOption.h"
#include "tools/text/TextOption.h"
#include "tools/view/ScaleOption.h"

namespace {

/// Adds a panel of the settings popup's width to the row.
void addColumn(QHBoxLayout* row, const QList<QWidget*>& panels)
{
    // The column starts without a parent. Adding it to the row, whose layout belongs to the
    // window, makes the panels the window's children.
    auto* column = new QVBoxLayout;
    for (QWidget* panel : panels) {
        panel->setFixedWidth(280);
        column->addWidget(panel);
    }
    // Takes up the spare height, so that the panels stay together at the top.
    column->addStretch();
    row->addLayout(column);
}

// As large as the size that main() gives the scale option, 70 by 46.
QImage thumbnail()
{
    QImage image(70, 46, QImage::Format_RGB32);
    QPainter painter(&image);
    QLinearGradient sky(0, 0, 0, 46);
    sky.setColorAt(0, QColor(60, 110, 170));
    sky.setColorAt(1, QColor(230, 190, 140));
    painter.fillRect(image.rect(), sky);
    return image;
}

} // namespace

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    if (!startup.isReady()) return 1;

    // Locals are destroyed in reverse order, so the window outlives the options declared after it.
    QWidget window;
    auto* row = new QHBoxLayout(&window);
    QObject options;

    ScaleOption scale("Navigator");
    scale.resize({70, 46});
    scale.setImage(thumbnail());
    // Lies inside the thumbnail, from (10, 8) to (50, 38).
    scale.setNavigationRect({10, 8, 40, 30});
    LineStyleOption line("Line");
    line.initialize(7);
    RefinedCurveOption refinement(Option::Form);
    SizeOption size("Size");
    size.setConfig({{640, 480}, {1, 1}, {10000, 10000}, SyncOn});
    size.setSyncPolicy(SyncOn);
    size.setLabels("W", "H");
    TextOption text(QFont(), "Text");
    addColumn(row,
              {scale.widget(), line.widget(), refinement.widget(), size.widget(), text.widget()});

    // An option without content of its own that joins the gradient editor and its styles, so that
    // only its widget goes into the column.
    Option gradientPanel;
    GradientOption gradient(GradientPoint::ColorValue, "Gradient");
    // The middle point is partly transparent, to show how the editor draws that.
    gradient.setPoints({{{0, 0}, QColor(200, 60, 40)},
                        {{0.4, 0}, QColor(240, 200, 60, 160)},
                        {{1, 0}, QColor(40, 90, 160)}});
    GradientStylesOption styles("Styles");
    gradientPanel.addWidget(gradient.widget());
    gradientPanel.addSuboption(&styles);
    TexturesOption textures("Textures");
    addColumn(row, {gradientPanel.widget(), textures.widget()});

    PositioningOption positioning("Positioning");
    addColumn(row, {positioning.widget()});

    window.setWindowTitle("Tool options");
    window.show();
    // The options are locals of main(), so they last as long as this loop runs.
    return QApplication::exec();
}
