#pragma once

#include "options/Option.h"

class ButtonContainer;

/// The choice from the saved presets. It has no value of its own to store.
class BrushTemplatesOption : public Option
{
    Q_OBJECT

public:
    BrushTemplatesOption(const QString& name, QObject* parent);
    ~BrushTemplatesOption() override;

    QWidget* widget() const override;

signals:
    void selectedTemplate(QString name);
    void saveCurrentBrush(QString name);

private:
    QPointer<ButtonContainer> m_button;
};
