#include "spare/HVDocumentEditorTitleBar.h"

#include "spare/HVDocumentEditor.h"
#include "style/HVStyleValues.h"

#include <QComboBox>
#include <QFrame>
#include <QHBoxLayout>

using namespace HVStyleValues;

namespace {

constexpr int HEIGHT = 27;
constexpr int MARGIN = 4; ///< right of the last button
constexpr int GAP = 6;    ///< between buttons

} // namespace

HVDocumentEditorTitleBar::HVDocumentEditorTitleBar(HVDocumentEditor* editor)
    : QWidget(editor)
    , m_helpButton("titleBarHelp", this)
    , m_maximizeButton("titleBarMaximize", this)
    , m_closeButton("titleBarClose", this)
    , m_comboBox(new QComboBox)
    , m_layout(new QHBoxLayout(this))
{
    using Bar = HVDocumentEditorTitleBar;
    connect(&m_helpButton, &QPushButton::clicked, this, &Bar::helpRequested);
    connect(&m_maximizeButton, &QPushButton::clicked, this, &Bar::maximizeRequested);
    connect(&m_closeButton, &QPushButton::clicked, this, &Bar::closeRequested);
    m_helpButton.setAccessibleName(tr("Help"));
    m_closeButton.setAccessibleName(tr("Close"));
    setMaximized(false);

    m_comboBox->addItems({"Widget", "Pixmap"});
    m_comboBox->setAccessibleName(tr("Kind of page"));
    m_comboBox->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    connect(m_comboBox, &QComboBox::activated, this, &Bar::comboBoxChanged);

    setFixedHeight(HEIGHT);
    m_layout->addWidget(m_comboBox, 0, Qt::AlignLeft);
    placeButtons();
    // The left margin is that of the style; the right one keeps clear of the buttons.
    m_layout->setContentsMargins(-1, 1, width() + GAP - m_helpButton.x(), 2);
}

void HVDocumentEditorTitleBar::placeButtons()
{
    int right = width() - MARGIN;
    for (HVTitleBarButton* button : {&m_closeButton, &m_maximizeButton, &m_helpButton}) {
        button->resize(button->sizeHint());
        button->move(right - button->width(), (height() - button->height()) / 2);
        right = button->x() - GAP;
    }
}

void HVDocumentEditorTitleBar::resizeEvent(QResizeEvent*)
{
    placeButtons();
}

void HVDocumentEditorTitleBar::setMaximized(bool maximized)
{
    m_maximizeButton.m_pixmapKey = maximized ? "titleBarMinimize" : "titleBarMaximize";
    m_maximizeButton.setAccessibleName(maximized ? tr("Restore") : tr("Maximize"));
    m_maximizeButton.update();
}

QFrame* HVDocumentEditorTitleBar::addSeparator()
{
    auto* line = new QFrame(this);
    line->setFrameStyle(int(QFrame::VLine) | int(QFrame::Sunken));
    m_layout->addWidget(line);
    return line;
}

QSize HVDocumentEditorTitleBar::sizeHint() const
{
    return HVStyleConfig::instance()->value<QSize>("HVDocumentEditorTitleBar.sizeHint");
}

void HVDocumentEditorTitleBar::comboBoxChanged()
{
    if (m_comboBox->currentText() == "Pixmap") emit typeChangeRequested(HVDocument::Pixmap);
    if (m_comboBox->currentText() == "Widget") emit typeChangeRequested(HVDocument::Widget);
}

void HVDocumentEditorTitleBar::paintEvent(QPaintEvent*)
{
    const int w = width();
    const int h = height();
    QPainter painter(this);
    painter.setPen(pen("HVDocumentEditorTitleBar.borderTopPen"));
    painter.drawLine(0, 0, w - 1, 0);
    painter.fillRect(0, 1, w, h - 3,
                     gradient("HVDocumentEditorTitleBar.backgroundGradient", 1, h - 3));
    painter.setPen(pen("HVDocumentEditorTitleBar.borderBottomPen"));
    painter.drawLine(0, h - 2, w - 1, h - 2);
    painter.drawLine(0, h - 1, w - 1, h - 1);
}
