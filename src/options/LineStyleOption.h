#pragma once

#include "options/ComboBoxOption.h"
#include "options/IntOption.h"

#include <QPen>

/// A pen: its width, line style and cap style, as far as initialize() shows them.
class LineStyleOption : public Option, public ModelItem<QPen>
{
    Q_OBJECT

public:
    /// What initialize() shows, added up.
    enum Part { Width = 1, Style = 2, CapStyle = 4 };

    explicit LineStyleOption(const QString& name, QObject* parent = nullptr);
    LineStyleOption(Layout layout, const QString& name, QObject* parent = nullptr);

    void initialize(int parts);
    void updateView();
    void updateItem(const QPen& pen) override;

signals:
    void changed(const QPen& pen);

private:
    void onWidthChanged();
    void onStyleChanged(const QString& styleName);
    void onCapStyleChanged(const QString& styleName);
    void modelItemChanged(const QPen& pen);

    IntOption* m_width;
    ComboBoxOption* m_style;
    ComboBoxOption* m_capStyle;
    QPen m_pen{Qt::black, 0};
    const QMap<Qt::PenStyle, QString> m_styleNames;
    const QMap<Qt::PenCapStyle, QString> m_capStyleNames;
};
