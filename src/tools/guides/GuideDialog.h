#pragma once

#include "hv_utils/Unit.h"

#include <QDialog>

class QComboBox;
class QRadioButton;
class QSpinBox;

/// Asks where a new guide shall lie, in any unit.
class GuideDialog : public QDialog
{
    Q_OBJECT

public:
    explicit GuideDialog(QWidget* parent = nullptr);

    Qt::Orientation guideOrientation() const;
    /// In the chosen unit.
    int position() const;
    QString units() const;
    int positionInPixels() const;
    void setDpi(int dpi);
    /// The last possible places of both kinds of guides, in pixels.
    void setMaxSpinBoxValues(int horizontalLimit, int verticalLimit);

private:
    void configureSpinBoxMax();

    QRadioButton* m_horizontal;
    QRadioButton* m_vertical;
    QSpinBox* m_position;
    QComboBox* m_units;
    int m_horizontalLimit = 0;
    int m_verticalLimit = 0;
    int m_dpi = Unit::DEFAULT_DPI;
};
