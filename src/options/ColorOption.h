/*
 * Shows a colour field as an option. The colour is asked from the field at each call, and
 * changed() passes on the field's own signal.
 */
#pragma once

#include "options/Option.h"

#include <QColor>

class HVColorField;

/// One colour.
class ColorOption : public Option
{
    Q_OBJECT

public:
    explicit ColorOption(const QString& name, QObject* parent = nullptr);

    QColor color() const;
    void setColor(const QColor& color);

    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;

signals:
    void changed(QColor color);

private:
    QPointer<HVColorField> m_field;
};
