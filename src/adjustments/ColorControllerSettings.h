#pragma once

#include "adjustments/FilterPreview.h"
#include "adjustments/TypeChange.h"

#include <QDialog>

class ColorSpinBox;
class ImagePreview;
class QCheckBox;
class QGridLayout;
class QPushButton;

/// The dialog of a colour adjustment: a number with a slider for each part of a colour, and a
/// preview that follows them.
class ColorControllerSettings : public QDialog
{
    Q_OBJECT

public:
    struct Row
    {
        QString objectName;
        QString label;
    };
    /// The numbers come in the order of the rows.
    using Change = std::function<QImage(const QImage&, const QList<double>& values,
                                        Filters::TYPE_CHANGE type)>;

    ColorControllerSettings(const QString& title, const QList<Row>& rows,
                            const FilterPreview& preview, const Change& change);

    void setResetTip(const QString& tip);
    /// The image as the numbers say.
    QImage changed(const QImage& image) const;

private:
    void addRow(QGridLayout* grid, const Row& row);
    void showPreview();

    FilterPreview m_source;
    Change m_change;
    ImagePreview* m_preview;
    QPushButton* m_reset;
    QCheckBox* m_adds;
    QList<ColorSpinBox*> m_numbers;
};
