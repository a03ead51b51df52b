#pragma once

#include <QWidget>

class QButtonGroup;

/// The preferences page where the user chooses what a new picture contains at first.
class TabLMWidget : public QWidget
{
    Q_OBJECT
    /// 0 nothing, 1 white, 2 black.
    Q_PROPERTY(int preferenceBackground READ background WRITE setBackground)

public:
    explicit TabLMWidget(QWidget* parent);

    int background() const;
    /// Anything else than these three stands for nothing.
    void setBackground(int background);

signals:
    void backgroundChanged(int background);

private:
    QButtonGroup* m_choices;
};
