#include "tools/paint/BrushTemplatesWidget.h"

#include "tools/paint/BrushTemplatesLoader.h"

#include <QCompleter>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMessageBox>
#include <QPainter>
#include <QPushButton>

namespace {

constexpr int PREVIEW_SIDE = 100;

/// Brush pictures are black, so they need something light to lie on.
QPixmap onPaper(const QImage& picture)
{
    QPixmap paper(PREVIEW_SIDE, PREVIEW_SIDE);
    paper.fill(QColor(224, 224, 224));
    QPainter(&paper).drawImage(paper.rect(), picture.scaled(paper.size(), Qt::IgnoreAspectRatio,
                                                            Qt::SmoothTransformation));
    return paper;
}

} // namespace

BrushTemplatesWidget::BrushTemplatesWidget(QWidget* parent)
    : PopupPanel(parent)
    , m_name(new QLineEdit)
    , m_list(new QListWidget)
    , m_preview(new QLabel)
{
    setWindowTitle(tr("Presets"));
    createControls();
    connect(m_name, &QLineEdit::returnPressed, this, &BrushTemplatesWidget::loadOrSaveBrush);
    // Without loading it: "Save Current Brush" takes the focus, too.
    connect(m_name, &QLineEdit::editingFinished, this, [this] {
        if (QListWidgetItem* item = namedItem()) m_list->setCurrentItem(item);
    });
    connect(m_list, &QListWidget::itemClicked, this, &BrushTemplatesWidget::notify);
    connect(m_list, &QListWidget::itemDoubleClicked, this, &QWidget::hide);
    connect(m_list, &QListWidget::currentItemChanged, this, &BrushTemplatesWidget::updatePreview);
    connect(m_list, &QListWidget::itemEntered, this, &BrushTemplatesWidget::updatePreview);
}

void BrushTemplatesWidget::createControls()
{
    m_name->setAccessibleName(tr("Name"));
    m_name->setCompleter(new QCompleter(m_list->model(), this));
    m_list->setAccessibleName(tr("Presets"));
    m_list->setMouseTracking(true);
    m_preview->setFixedSize(PREVIEW_SIDE, PREVIEW_SIDE);

    auto* nameRow = new QHBoxLayout;
    nameRow->addWidget(new QLabel(tr("Name")));
    nameRow->addWidget(m_name);

    auto* buttons = new QHBoxLayout;
    const auto addButton = [&](const QString& text, auto slot) {
        auto* button = new QPushButton(text);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, slot);
        buttons->addWidget(button);
    };
    addButton(tr("Save Current Brush"), [this] { saveBrush(); });
    addButton(tr("Delete"), [this] { deleteItem(); });
    addButton(tr("Delete All"), [this] { deleteAllItems(); });

    auto* layout = new QVBoxLayout(this);
    layout->addLayout(nameRow);
    layout->addWidget(m_list);
    layout->addLayout(buttons);
    layout->addWidget(m_preview, 0, Qt::AlignHCenter);
    setFixedHeight(330);
}

void BrushTemplatesWidget::setVisible(bool visible)
{
    if (visible) refill();
    PopupPanel::setVisible(visible);
}

void BrushTemplatesWidget::refill()
{
    m_name->clear();
    m_list->clear();
    m_previews.clear();
    m_list->addItems(BrushTemplatesLoader::instance()->presetNameList());
    m_list->setCurrentItem(nullptr);
    // Its room would be a hole while there is nothing to show.
    m_preview->setVisible(m_list->count() > 0);
}

void BrushTemplatesWidget::notify(const QListWidgetItem* item)
{
    if (item) emit selectedTemplate(item->text());
}

void BrushTemplatesWidget::saveBrush()
{
    const QString name = m_name->text();
    hide();
    emit saveCurrentBrush(name);
}

QListWidgetItem* BrushTemplatesWidget::namedItem() const
{
    return m_list->findItems(m_name->text(), Qt::MatchFixedString).value(0);
}

void BrushTemplatesWidget::loadOrSaveBrush()
{
    if (const QListWidgetItem* item = namedItem()) {
        notify(item);
    } else if (!m_name->text().trimmed().isEmpty()) {
        saveBrush();
    }
}

void BrushTemplatesWidget::updatePreview(const QListWidgetItem* item)
{
    if (!item) {
        m_preview->clear();
        return;
    }
    const QString name = item->text();
    if (!m_previews.contains(name))
        m_previews[name] = BrushTemplatesLoader::instance()->presetPreviewAt(name);
    m_preview->setPixmap(onPaper(m_previews.value(name)));
}

void BrushTemplatesWidget::deleteItem()
{
    const QListWidgetItem* item = m_list->currentItem();
    if (!item) return;
    const QString name = item->text();
    delete item;
    m_previews.remove(name);
    BrushTemplatesLoader::instance()->removePreset(name);
}

void BrushTemplatesWidget::deleteAllItems()
{
    if (m_list->count() == 0) return;
    hide();
    const auto answer = QMessageBox::question(parentWidget()->window(), tr("Delete All"),
                                              tr("Do you want to delete all brush presets?"));
    if (answer != QMessageBox::Yes) return;
    for (const QString& name : BrushTemplatesLoader::instance()->presetNameList())
        BrushTemplatesLoader::instance()->removePreset(name);
}
