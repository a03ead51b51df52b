#pragma once

#include <QAbstractButton>

class HVToolBox;
class QStyleOptionToolBox;

/// The header of a section in an HVToolBox; checked while the section is open.
class HVToolBoxButton : public QAbstractButton
{
    Q_OBJECT

public:
    HVToolBoxButton();

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    void initStyleOption(QStyleOptionToolBox* option) const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    const HVToolBox* box() const;
};
