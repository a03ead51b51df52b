#include "options/editors/TexturesOption.h"

#include "hv_utils/hvu_image.h"
#include "style/HVStyleConfig.h"

#include <QPainter>

TexturesOption::TexturesOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_enabled(new BoolOption(false, tr("Enable Textures"), this))
    , m_size(new IntOption(0, tr("Size"), this))
    , m_opacity(new IntOption(0, tr("Opacity"), this))
    , m_textures(new ImagesOption(4, tr("Textures"), this))
{
    m_size->setMinimum(1);
    m_size->setMaximum(500);
    m_size->setMiddle(100);
    m_size->setValue(50);
    m_opacity->setValue(100);

    addSuboption(m_opacity);
    addSuboption(m_enabled);
    addSuboption(m_size, m_enabled);
    addSuboption(m_textures, m_enabled);
    m_textures->loadImages(HVStyleConfig::instance()->value<QString>("brushes_images_folder"));
    m_texture = m_textures->getImage(m_textures->currentIndex());
    updateBrush();

    connect(m_size, &IntOption::changed, this, &TexturesOption::updateBrush);
    connect(m_opacity, &IntOption::changed, this, &TexturesOption::updateBrush);
    connect(m_textures, &ImagesOption::imageChanged, this, [this](const QImage& texture) {
        m_texture = texture;
        updateBrush();
    });
}

void TexturesOption::setEnabled(bool enabled)
{
    Option::setEnabled(enabled);
    m_size->setEnabled(enabled && m_enabled->value());
    m_textures->setEnabled(enabled && m_enabled->value());
}

void TexturesOption::updateBrush()
{
    if (m_texture.isNull()) {
        m_brush = QBrush();
        return;
    }
    const QImage scaled = m_texture.scaled(m_size->value(), m_size->value(), Qt::KeepAspectRatio,
                                           Qt::FastTransformation);
    QImage tile = HVUtils::transparentImage(scaled.size());
    QPainter painter(&tile);
    painter.setOpacity(opacity());
    painter.drawImage(0, 0, scaled);
    painter.end();
    m_brush = QBrush(tile);
}
