#pragma once

#include <QDialog>

#include <optional>

class QCheckBox;
class QComboBox;
class QDoubleSpinBox;
class QGridLayout;
class QLabel;
class QSpinBox;
template <class SpinBox>
class LimitedSpinBox;
class QToolButton;

/// Asks for a document's new size, typed in any unit or taken from a preset, and for a canvas also
/// on which side the new room shall be.
class ImageSizeToolGui : public QDialog
{
    Q_OBJECT

public:
    explicit ImageSizeToolGui(bool resizesCanvas);

    void setCurrentSize(const QSize& size);
    void setCurrentResolution(int dpi);

    /// In pixels. The dialog is accepted only with a size that a document can have.
    QSize newSize() const;
    int newResolution() const;
    /// The new canvas, in positions of the current one.
    QRect alignRect(const QRect& current, const QSize& size) const;

public slots:
    void accept() override;

private:
    QGridLayout* createFields(const QString& caption);
    QWidget* createAlignControls();
    void updateAlignControls();
    void keepProportions(QDoubleSpinBox* typed);
    void activateSizeTemplate(const QString& name);
    void showUnit(const QString& unit);
    void convertTo(const QString& unit);
    /// The list says "Custom" again once the values are no longer those of the chosen preset.
    void resetTemplate();

    QSizeF typedSize() const;
    int currentSide(const QDoubleSpinBox* field) const;
    bool isUnchanged(const QDoubleSpinBox* field, const QString& unit) const;

    QComboBox* m_presets;
    QComboBox* m_units;
    using LengthField = LimitedSpinBox<QDoubleSpinBox>;
    using NumberField = LimitedSpinBox<QSpinBox>;
    LengthField* m_width;
    LengthField* m_height;
    NumberField* m_resolution;
    QLabel* m_widthUnit;
    QLabel* m_heightUnit;
    QCheckBox* m_proportional;
    /// By rows; the picture stays at the checked one.
    QList<QToolButton*> m_alignButtons;
    int m_anchor = 4;
    QSize m_currentSize;
    /// What the dialog has set or taken last.
    QSizeF m_knownSize;
    /// What a chosen preset has put into the fields.
    std::optional<QSizeF> m_presetSize;
};
