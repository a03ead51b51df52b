#include "OptionsPage.h"

namespace {

/// Adds a panel of the settings popup's width to the row.
void addColumn(QHBoxLayout* row, const QList<QWidget*>& panels)
{
    auto* column = new QVBoxLayout;
    for (QWidget* panel : panels) {
        panel->setFixedWidth(280);
        column->addWidget(panel);
    }
    column->addStretch();
    row->addLayout(column);
}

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

OptionsPage::OptionsPage()
{
    auto* row = new QHBoxLayout(this);
    m_scale.resize({70, 46});
    m_scale.setImage(thumbnail());
    m_scale.setNavigationRect({10, 8, 40, 30});
    m_line.initialize(7);
    m_size.setConfig({{640, 480}, {1, 1}, {10000, 10000}, SyncOn});
    m_size.setSyncPolicy(SyncOn);
    m_size.setLabels("W", "H");
    addColumn(row, {m_scale.widget(), m_line.widget(), m_refinement.widget(), m_size.widget(),
                    m_text.widget()});

    m_gradient.setPoints({{{0, 0}, QColor(200, 60, 40)},
                          {{0.4, 0}, QColor(240, 200, 60, 160)},
                          {{1, 0}, QColor(40, 90, 160)}});
    m_gradientPanel.addWidget(m_gradient.widget());
    m_gradientPanel.addSuboption(&m_styles);
    addColumn(row, {m_gradientPanel.widget(), m_textures.widget()});
    addColumn(row, {m_positioning.widget()});
}
