#include "filters/FiltersBrowser.h"

#include "style/HVStyleValues.h"
#include "tools/FiltersPackPreviewTool.h"

#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDrag>
#include <QLabel>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>
#include <QSignalBlocker>
#include <QStyle>
#include <QTextEdit>
#include <QVBoxLayout>

static constexpr int PREVIEW_SIZE = 128;

namespace {

/// Shows its picture over the pattern that stands for transparency: whole, and in its colours also
/// while it is disabled. A plain label would cut it off and turn it grey, as if the filter did
/// that.
class PictureLabel : public QLabel
{
protected:
    void paintEvent(QPaintEvent*) override
    {
        const QPixmap picture = pixmap(Qt::ReturnByValue);
        QSize size = picture.size();
        if (size.width() > width() || size.height() > height())
            size.scale(rect().size(), Qt::KeepAspectRatio);
        QPainter painter(this);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        const QRect place = QStyle::alignedRect({}, Qt::AlignCenter, size, rect());
        painter.fillRect(place, QBrush(HVStyleValues::image("background")));
        painter.drawPixmap(place, picture);
    }
};

} // namespace

FiltersBrowser::FiltersBrowser(QWidget* parent)
    : QWidget(parent)
    , m_groups(new QComboBox)
    , m_filters(new QComboBox)
    , m_preview(new PictureLabel)
    , m_description(new QTextEdit)
    , m_download(new QPushButton)
{
    setObjectName("FiltersBrowser");
    setWindowTitle(tr("Filters Browser"));
    m_groups->setObjectName("groupsList");
    m_groups->setAccessibleName(tr("Group of filters"));
    m_filters->setObjectName("filtersList");
    m_filters->setAccessibleName(tr("Filter"));
    m_preview->setObjectName("label_Preview");
    m_preview->setAccessibleName(tr("Preview"));
    // An upright picture takes more room where there is some.
    m_preview->setMinimumSize(PREVIEW_SIZE, PREVIEW_SIZE * 3 / 4);
    m_preview->setToolTip(tr("Drag the picture onto the canvas to apply the filter"));
    m_description->setObjectName("textEdit");
    m_description->setAccessibleName(tr("Description"));
    m_description->setReadOnly(true);
    m_description->setFrameShape(QFrame::NoFrame);
    m_description->viewport()->setAutoFillBackground(false);
    // The column stays as wide as its other pages need it.
    m_description->setMinimumSize(60, 60);
    m_description->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Expanding);

    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Apply);
    buttons->setObjectName("buttonBox");
    buttons->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    m_apply = buttons->button(QDialogButtonBox::Apply);
    // The blanks of a text that is typed next would press a button with the focus.
    for (QPushButton* button : {m_apply, m_download}) button->setFocusPolicy(Qt::TabFocus);
    const QString downloadTip = tr("Download KYX Filters and Effects...");
    m_download->setIcon(HVStyleValues::pixmap("download_filters"));
    m_download->setAccessibleName(downloadTip);
    m_download->setToolTip(downloadTip);
    m_download->setStatusTip(downloadTip);
    m_download->hide();

    auto* picture = new QHBoxLayout;
    picture->addWidget(m_preview);
    picture->addWidget(m_description);
    auto* bottom = new QHBoxLayout;
    bottom->setContentsMargins(2, 1, 1, 1);
    bottom->addWidget(buttons);
    bottom->addSpacing(5);
    bottom->addWidget(m_download);
    bottom->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(8, 8, 8, 6);
    layout->setSpacing(6);
    layout->addWidget(m_groups);
    layout->addWidget(m_filters);
    layout->addLayout(picture);
    layout->addLayout(bottom);

    connect(m_groups, &QComboBox::currentIndexChanged, this, [this] {
        showGroup();
        emit filterSelected(currentAction());
    });
    connect(m_filters, &QComboBox::currentIndexChanged, this, [this] {
        showFilter();
        emit filterSelected(currentAction());
    });
    connect(m_apply, &QPushButton::clicked, this,
            [this] { emit filterActivated(currentAction()); });
    connect(m_download, &QPushButton::clicked, this, &FiltersBrowser::requestUpdateFilters);
    showFilter();
}

void FiltersBrowser::addFilter(const QString& group, QAction* action)
{
    m_entries.append({group, action->text(), action});
    connect(action, &QAction::enabledChanged, this, &FiltersBrowser::showFilter);
    const QSignalBlocker quiet(m_groups);
    if (m_groups->findText(group) < 0) m_groups->addItem(group);
    if (m_groups->currentText() == group) showGroup();
}

void FiltersBrowser::clearAll()
{
    for (const Filter& entry : std::as_const(m_entries))
        if (entry.action) entry.action->disconnect(this);
    m_entries.clear();
    const QSignalBlocker quiet(m_groups);
    m_groups->clear();
    showGroup();
}

QAction* FiltersBrowser::find(const QString& group, const QString& text) const
{
    for (const Filter& entry : m_entries)
        if (entry.group == group && entry.text == text) return entry.action;
    return nullptr;
}

QAction* FiltersBrowser::currentAction() const
{
    return find(m_groups->currentText(), m_filters->currentText());
}

void FiltersBrowser::showGroup()
{
    const QSignalBlocker quiet(m_filters);
    m_filters->clear();
    for (const Filter& entry : std::as_const(m_entries))
        if (entry.group == m_groups->currentText()) m_filters->addItem(entry.text);
    showFilter();
}

void FiltersBrowser::showFilter()
{
    const QAction* action = currentAction();
    m_apply->setEnabled(action && action->isEnabled());
    m_description->setPlainText(action ? action->statusTip() : QString());
}

void FiltersBrowser::setPreviewImage(const QImage& image)
{
    m_preview->setPixmap(QPixmap::fromImage(image));
}

void FiltersBrowser::setDownloadOffered(bool offered)
{
    m_download->setVisible(offered);
}

void FiltersBrowser::setBlockedForUser(bool blocked)
{
    if (blocked == !isEnabled()) return;
    QWidget* const focus = QApplication::focusWidget();
    if (blocked) m_focus = focus && isAncestorOf(focus) ? focus : nullptr;
    setEnabled(!blocked);
    // Who applies filters by keys goes on where he was.
    if (!blocked && m_focus) m_focus->setFocus();
}

void FiltersBrowser::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    emit shown();
}

void FiltersBrowser::mousePressEvent(QMouseEvent* event)
{
    if (childAt(event->position().toPoint()) != m_preview) {
        QWidget::mousePressEvent(event);
        return;
    }
    event->accept();
    if (event->button() == Qt::LeftButton && !m_preview->pixmap(Qt::ReturnByValue).isNull())
        dragFilter(event->position().toPoint());
}

void FiltersBrowser::dragFilter(const QPoint& from)
{
    const QPixmap picture = m_preview->pixmap(Qt::ReturnByValue);
    QRect place = picture.rect();
    place.moveCenter(m_preview->geometry().center());
    auto* data = new QMimeData;
    data->setData(FiltersPackPreviewTool::DRAGGED_FILTER, {});
    auto* drag = new QDrag(this);
    drag->setMimeData(data);
    drag->setPixmap(picture);
    drag->setHotSpot(from - place.topLeft());

    // By its name: the list may be filled anew meanwhile.
    const QString group = m_groups->currentText();
    const QString text = m_filters->currentText();
    if (drag->exec(Qt::MoveAction) == Qt::IgnoreAction) return;
    if (QAction* action = find(group, text)) emit filterActivated(action);
}
