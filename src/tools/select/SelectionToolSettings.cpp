#include "tools/select/SelectionToolSettings.h"

#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"
#include "widgets/DialogOwner.h"
#include "widgets/SaveFileDialog.h"

#include <QDataStream>
#include <QDir>
#include <QHBoxLayout>
#include <QImage>
#include <QPushButton>

static constexpr const char* FILE_FILTER = "Adobe Illustrator (*.ai)";

SelectionToolSettings::SelectionToolSettings(QObject* parent)
    : Option(parent)
    , m_lastFolder(QDir::currentPath())
    , m_storage({{CurrentID, {}}, {StoredID, {}}})
{
    m_position.setWidthSuffix(tr("px"));
    m_position.setHeightSuffix(tr("px"));
    m_position.setLabels(tr("X"), tr("Y"));
    constexpr int LIMIT = HVUtils::MAXIMUM_IMAGE_SIDE;
    m_positionModel.setValue({{0, 0}, {-LIMIT, -LIMIT}, {LIMIT, LIMIT}, SyncHidden});
    m_positionModel.addItem(&m_position);
    connect(&m_position, &SizeOption::changed, this, [this](const SizeOptionConfig& config) {
        emit positionChanged(config.value.width(), config.value.height());
    });

    for (Option* option : std::initializer_list<Option*>{&m_refinement, &m_transformContent,
                                                         &m_circle, &m_square, &m_position})
        addSuboption(option);
    addButtons();
}

void SelectionToolSettings::addButtons()
{
    auto* row = new QWidget;
    auto* layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    const auto addButton = [&](const QString& text, auto slot) {
        auto* button = new QPushButton(text);
        layout->addWidget(button);
        connect(button, &QPushButton::clicked, this, slot);
    };
    addButton(tr("Save"), &SelectionToolSettings::onSaveAction);
    addButton(tr("Load"), &SelectionToolSettings::onLoadAction);
    addButton(tr("Create Layer"), &SelectionToolSettings::createLayer);
    addWidget(row);
}

void SelectionToolSettings::setCurrentSelection(const TESelection& selection)
{
    m_storage[CurrentID] = selection;
    const QPoint corner = HVUtils::toPoint4(selection.boundingRect(false).topLeft());
    m_position.setValue({corner.x(), corner.y()});
}

SizeOption* SelectionToolSettings::createPositionCopy()
{
    SizeOption* copy = m_position.duplicate();
    copy->setName(QString());
    m_positionModel.addItem(copy);
    return copy;
}

void SelectionToolSettings::showOptionsOf(Shape shape)
{
    setSuboptionVisible(&m_refinement, shape == Lasso);
    setSuboptionVisible(&m_square, shape == Rectangle);
    setSuboptionVisible(&m_circle, shape == Ellipse);
}

void SelectionToolSettings::onSaveAction()
{
    const QString suffix = ".ai";
    SaveFileDialog dialog(tr("Save Selection"), m_lastFolder);
    dialog.setNameFilter(FILE_FILTER);
    while (dialog.exec() == QDialog::Accepted) {
        QString name = dialog.selectedFiles().value(0);
        if (!name.endsWith(suffix)) name += suffix;
        if (SaveFileDialog::mayWrite(name)) return emit saveAction(name);
    }
}

void SelectionToolSettings::onLoadAction()
{
    const QString name = QFileDialog::getOpenFileName(dialogOwner(), tr("Load Selection"),
                                                      m_lastFolder, FILE_FILTER);
    if (!name.isEmpty()) emit loadAction(name);
}

// Pixels that float above the layer have a place in the stream, but they land before a document is
// left.

void SelectionToolSettings::serialize(QDataStream* stream) const
{
    Option::serialize(stream);
    *stream << m_lastFolder << transformContent() << qint32(m_storage.size());
    for (auto entry = m_storage.begin(); entry != m_storage.end(); ++entry)
        *stream << entry.key() << entry.value() << QImage();
}

void SelectionToolSettings::deserialize(QDataStream* stream)
{
    {
        // The position is still that of the selection before.
        const QSignalBlocker blocker(this);
        Option::deserialize(stream);
    }
    bool isContentTransformed = true;
    qint32 count = 0;
    *stream >> m_lastFolder >> isContentTransformed >> count;
    m_transformContent.setValue(isContentTransformed);
    for (qint32 i = 0; i < count && stream->status() == QDataStream::Ok; ++i) {
        QString key;
        TESelection selection;
        QImage content;
        *stream >> key >> selection >> content;
        if (stream->status() == QDataStream::Ok) m_storage[key] = selection;
    }
    emit deserialized();
}
