#include "tools/view/ScaleOption.h"

#include "tools/view/NavigatorLayoutWidget.h"
#include "tools/view/NavigatorWidget.h"

#include <QDataStream>

ScaleOption::ScaleOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_navigator(new NavigatorWidget)
    , m_navigatorRow(new NavigatorLayoutWidget(m_navigator))
    , m_zoom(50, QString())
{
    addWidget(m_navigatorRow);
    m_navigator->setToolTip(tr("Navigator"));
    m_navigator->setStatusTip(tr("Navigator"));
    m_navigator->setVisibleNavigationRect(true);

    m_zoom.setMiddle(DEFAULT_MIDDLE);
    m_zoom.setMaximum(DEFAULT_MAX);
    m_zoom.setMinimum(DEFAULT_MIN);
    m_zoom.setSingleStep(DEFAULT_SINGLE_STEP);
    m_zoom.setValue(DEFAULT_MIDDLE);
    addSuboption(&m_zoom);
    setLayoutMargins({5, 5, 5, 5});

    connect(m_navigator, &NavigatorWidget::navigationRectUpdated, this,
            &ScaleOption::visibleRectChanged);
    connect(&m_zoom, &ScaleIntOption::changed, this, [this](int scale) {
        emit changedScale(scale);
        if (model()) model()->setValue(valueScale(), this);
    });
}

QRectF ScaleOption::currentRect() const
{
    return m_navigator ? m_navigator->navigationRect() : QRectF();
}

void ScaleOption::setValueScale(int scale)
{
    if (scale != valueScale()) m_zoom.setValue(scale);
}

void ScaleOption::setNavigationRect(QRectF rect)
{
    if (m_navigator) m_navigator->setNavigationRect(rect);
}

void ScaleOption::setImage(QImage image)
{
    if (m_navigator) m_navigator->setImage(image);
}

void ScaleOption::setVisibleNavigationRect(bool visible)
{
    if (m_navigator) m_navigator->setVisibleNavigationRect(visible);
}

void ScaleOption::resize(QSize size)
{
    if (!m_navigator) return;
    m_navigator->resize(size);
    m_navigatorRow->layout()->activate();
}

void ScaleOption::serialize(QDataStream* stream) const
{
    *stream << qint32(valueScale()) << currentRect()
            << (m_navigator && m_navigator->isVisibleNavigationRect()) << m_ratioForPreview;
}

void ScaleOption::deserialize(QDataStream* stream)
{
    qint32 scale = 0;
    QRectF rect;
    bool visible = false;
    double ratio = 1.0;
    *stream >> scale >> rect >> visible >> ratio;
    if (stream->status() != QDataStream::Ok) return;
    m_ratioForPreview = ratio;
    setValueScale(scale);
    setNavigationRect(rect);
    setVisibleNavigationRect(visible);
    m_deserializedRect = rect;
    emit visibleRectChanged(rect);
}
