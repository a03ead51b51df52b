#include "files/ImportTool.h"

#include "documents/Drawing.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "files/PictureFolder.h"
#include "hv_utils/SettingsKeys.h"
#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"
#include "layers/LayerMgr.h"
#include "tools/Command.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "widgets/DialogOwner.h"
#include "widgets/LongWork.h"

#include <QDir>
#include <QFileDialog>
#include <QScopeGuard>
#include <QSettings>

namespace {

/// The pictures at their size in the document, ready to be its layers. Empty when that is too
/// large.
QList<imaging::PictureLayer> scaled(QList<imaging::PictureLayer> layers, double scale)
{
    for (auto& [rect, image, traits] : layers) {
        const QRectF place(rect.x() * scale, rect.y() * scale, rect.width() * scale,
                           rect.height() * scale);
        rect = HVUtils::toRect4(place);
        rect.setSize(rect.size().expandedTo({1, 1}));
        if (!HVUtils::isUsableImageSize(rect.size())) return {};
        image.convertTo(QImage::Format_ARGB32_Premultiplied);
        if (image.size() != rect.size())
            image = image.scaled(rect.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        if (image.isNull()) throw std::bad_alloc();
    }
    return layers;
}

} // namespace

ImportTool::ImportTool(QObject* parent)
    : CanvasTool(parent)
    , m_action(createTippedAction(tr("Import..."), tr("Import"), this))
{
    for (const GflAdapter::Format& format : m_adapter.supportedFormats())
        if (format.readable) m_suffixes.append(format.suffix);
    m_suffixes.append(Drawing::SUFFIX);
    // The tool that the user works with comes back.
    connectCommand(m_action, this, &ImportTool::activateInStack, Qt::QueuedConnection);
}

QString ImportTool::toolName() const
{
    return tr("Import...");
}

QString ImportTool::category() const
{
    return "System tools";
}

void ImportTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->wantDraw(UUID, this);
    handler->registerLayerGenerator(UUID, this);
    handler->noAutoActivation(UUID);
}

ActionList ImportTool::toolActions()
{
    return {{ToolActionFlags::FileMenu, m_action}};
}

void ImportTool::onActivate()
{
    m_active = true;
    if (m_openDialog) chooseFile();
}

void ImportTool::onDeactivate()
{
    m_openDialog = true;
    m_active = false;
}

void ImportTool::chooseFile()
{
    const QString start = QSettings().value(SettingsKeys::IMAGE_PATH, QDir::homePath()).toString();
    const QString fileName =
        QFileDialog::getOpenFileName(dialogOwner(), tr("Open File"), start, openFilter());
    if (fileName.isEmpty()) {
        deactivate();
        return;
    }
    PictureFolder::remember(fileName);
    emit importRequest(fileName);
    if (m_active) deactivate();
}

int ImportTool::checkDpi(const QString& fileName)
{
    const int dpi = m_adapter.dpi(fileName);
    return dpi > 0 ? dpi : Unit::DEFAULT_DPI;
}

QSize ImportTool::checkSize(const QString& fileName)
{
    return m_adapter.checkSize(fileName);
}

QString ImportTool::whyUnreadable(const QString& fileName) const
{
    return fileName == m_lackingFile ? HVUtils::outOfMemory() : m_adapter.whyUnreadable(fileName);
}

QString ImportTool::openFilter() const
{
    // The user will choose a file next.
    GflAdapter::prepare();
    QStringList patterns;
    QStringList entries;
    for (const GflAdapter::Format& format : m_adapter.supportedFormats()) {
        if (!format.readable) continue;
        // Cameras write capitals, and the file dialogs of GNOME and Xfce tell them apart.
        const QString pattern = QString("*.%1 *.%2").arg(format.suffix, format.suffix.toUpper());
        patterns.append(pattern);
        entries.append(QString("%1 (%2)").arg(format.description, pattern));
    }
    patterns.append("*." + Drawing::SUFFIX);
    entries.prepend(tr("All supported images ") + "(" + patterns.join(' ') + ")");
    return entries.join(";;");
}

bool ImportTool::processDrop(const QString& fileName, LoadFlag flag)
{
    if (!m_active) {
        m_openDialog = false;
        activateInStack();
    }
    m_lackingFile.clear();
    bool isRead = false;
    try {
        isRead = read(fileName, flag);
    } catch (const std::exception&) {
        // Threads pass on in their own wrapping that there was no memory.
        m_lackingFile = fileName;
    }
    if (m_active) deactivate();
    return isRead;
}

bool ImportTool::read(const QString& fileName, LoadFlag flag)
{
    const TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    const QPointer<const TEDocument> target(document);
    const double scale = document ? scaleFor(fileName, flag) : 0;
    const Layers layers = scale > 0 ? readLayers(fileName, scale) : Layers();
    // The event loop ran while the file was read.
    if (layers.isEmpty() || !target) return false;
    HVUtils::checkRoomToShow(target->size());
    {
        beginPainting();
        const auto finish = qScopeGuard([this] { finishPainting(); });
        UndoStack::instance()->importLayers(target->id(), layers,
                                            QRect(QPoint(0, 0), target->size()));
    }
    if (const int missing = m_adapter.missingImages(); missing > 0)
        emit importedInPart(fileName, int(layers.size()), missing);
    return true;
}

ImportTool::Layers ImportTool::readLayers(const QString& fileName, double scale)
{
    Layers layers = m_adapter.readImage(fileName, {});
    return LongWork::run(tr("Copying files..."), [&] { return scaled(std::move(layers), scale); });
}

double ImportTool::scaleFor(const QString& fileName, LoadFlag flag)
{
    if (flag == SizeByDocumentDpi)
        return double(m_layerManager->currentDocument()->dpi()) / checkDpi(fileName);
    const QSizeF size = checkSize(fileName);
    const QSizeF room = m_layerManager->currentDocument()->size();
    if (size.isEmpty()) return 0;
    return qMin(1.0, qMin(room.width() / size.width(), room.height() / size.height()));
}
