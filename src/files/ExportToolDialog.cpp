#include "files/ExportToolDialog.h"

#include "documents/Composition.h"
#include "documents/LayerContent.h"
#include "documents/LayerGroup.h"
#include "style/HVStyleValues.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QItemDelegate>
#include <QLabel>
#include <QListView>
#include <QPushButton>
#include <QStringListModel>

namespace {

constexpr int PREVIEW_SIDE = 128;

} // namespace

ExportToolDialog::ExportToolDialog(const QList<LayerAdapter>& layers, QWidget* parent)
    : QDialog(parent)
    , m_layers(layers)
    , m_preview(new QLabel)
    , m_list(new QListView)
{
    setObjectName("ExportToolDialog");
    setWindowTitle(tr("Export Image"));
    resize(430, 198);
    setMaximumHeight(5000);

    auto* columns = new QHBoxLayout;
    columns->addWidget(createPreviewColumn());
    columns->addWidget(createLayerColumn(), 1);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    buttons->setObjectName("buttonBox");
    connect(buttons, &QDialogButtonBox::accepted, this, &ExportToolDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &ExportToolDialog::reject);
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(columns);
    layout->addWidget(buttons);

    selectVisibleLayers();
    updatePreview();
    connect(m_list->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            &ExportToolDialog::updatePreview);
}

QWidget* ExportToolDialog::createPreviewColumn()
{
    m_preview->setObjectName("lblPreview");
    m_preview->setAccessibleName(tr("Preview"));
    m_preview->setFixedSize(PREVIEW_SIDE, PREVIEW_SIDE);
    m_preview->setFrameShape(QFrame::StyledPanel);
    m_preview->setAlignment(Qt::AlignCenter);

    auto* column = new QWidget;
    auto* layout = new QVBoxLayout(column);
    layout->setContentsMargins({});
    layout->addWidget(m_preview, 0, Qt::AlignHCenter);
    auto* quality = m_saver.createQualityRow();
    quality->insertWidget(0, new QLabel(tr("Quality")));
    layout->addLayout(quality);
    layout->addStretch();
    return column;
}

QWidget* ExportToolDialog::createLayerColumn()
{
    QStringList names;
    for (const LayerAdapter& layer : std::as_const(m_layers))
        names.append(QString("%1. %2").arg(layer.index()).arg(layer.name()));
    m_list->setObjectName("listView");
    m_list->setAccessibleName(tr("Layers"));
    m_list->setSelectionMode(QAbstractItemView::MultiSelection);
    m_list->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_list->setItemDelegate(new QItemDelegate(m_list));
    m_list->setModel(new QStringListModel(names, m_list));

    auto* all = new QPushButton(tr("Select All"));
    all->setObjectName("btnSelectAll");
    connect(all, &QPushButton::clicked, m_list, &QListView::selectAll);
    auto* none = new QPushButton(tr("Deselect All"));
    none->setObjectName("btnDeselectAll");
    connect(none, &QPushButton::clicked, m_list, &QListView::clearSelection);

    auto* buttons = new QHBoxLayout;
    buttons->addWidget(all);
    buttons->addWidget(none);
    auto* column = new QWidget;
    auto* layout = new QVBoxLayout(column);
    layout->setContentsMargins({});
    layout->addWidget(m_list);
    layout->addLayout(buttons);
    return column;
}

/// What the canvas shows, unless that is nothing.
void ExportToolDialog::selectVisibleLayers()
{
    m_list->selectAll();
    const auto isHidden = [](const LayerAdapter& layer) { return !layer.isVisible(); };
    if (std::all_of(m_layers.begin(), m_layers.end(), isHidden)) return;
    for (int row = 0; row < m_layers.size(); ++row)
        if (isHidden(m_layers[row]))
            m_list->selectionModel()->select(m_list->model()->index(row, 0),
                                             QItemSelectionModel::Deselect);
}

QList<int> ExportToolDialog::selectedRows() const
{
    QList<int> rows;
    for (const QModelIndex& index : m_list->selectionModel()->selectedRows())
        rows.append(index.row());
    std::sort(rows.begin(), rows.end());
    return rows;
}

QImage ExportToolDialog::composite(const QSize& size) const
{
    if (m_layers.isEmpty()) return {};
    Composition picture;
    for (const int row : selectedRows()) {
        const LayerGroup* item = m_layers[row].item();
        if (!item) continue;
        const LayerContent content = LayerContent::merged(*item);
        picture.add(content.pixels(), content.rect().topLeft(), item->opacity(),
                    item->compositionMode());
    }
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    const QSizeF full = m_layers.first().size();
    if (image.isNull() || full.isEmpty()) return {};
    picture.draw(&image, image.rect(), QPoint(0, 0), size.width() / full.width(),
                 size.height() / full.height());
    return image;
}

void ExportToolDialog::updatePreview()
{
    const QSize full = m_layers.isEmpty() ? QSize() : m_layers.first().size();
    if (full.isEmpty()) return;
    const QSize room(PREVIEW_SIDE, PREVIEW_SIDE);
    const QSize size = full.scaled(room, Qt::KeepAspectRatio).expandedTo({1, 1});
    QPixmap preview(size);
    QPainter painter(&preview);
    painter.fillRect(preview.rect(), QBrush(HVStyleValues::pixmap("background")));
    // Smoothly, as the canvas shows it. What is small is enlarged pixel by pixel.
    painter.drawImage(0, 0,
                      composite(full.expandedTo(size))
                          .scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    painter.end();
    m_preview->setPixmap(preview);
}

void ExportToolDialog::accept()
{
    // For a single layer this dialog is never shown.
    m_saver.setAsksQuality(!isVisible());
    // Before the file is written: whoever goes on typing means the picture.
    QDialog::accept();
    if (!selectedRows().isEmpty())
        m_saver.saveImage(composite(m_layers.first().size()), {}, m_name);
}
