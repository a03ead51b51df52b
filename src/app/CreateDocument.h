#pragma once

#include <QDialog>
#include <QSet>

class QComboBox;
class QLabel;
class QLineEdit;

/// Asks for the size and resolution of a new document, typed in any unit or taken from a preset.
class CreateDocument : public QDialog
{
    Q_OBJECT

public:
    explicit CreateDocument(QWidget* parent = nullptr);

    /// In pixels. The dialog is accepted only with a size that a document can have.
    QSize documentSize() const;
    /// 0 when the field holds no number.
    int dpi() const;

public slots:
    void activateSizeTemplate(const QString& name);
    void addCustomPresets();
    /// The list says "Custom" again once the values are no longer those of the chosen preset.
    void resetTemplate(const QString& unit);
    void resetTemplate();
    void setPresetsList();
    void accept() override;

protected:
    void showEvent(QShowEvent* event) override;

private:
    QSizeF typedSize() const;
    bool isTypedRight();
    void showUnit(const QString& unit);
    void convertSize(const QString& from, const QString& to);

    QComboBox* m_presets;
    QComboBox* m_units;
    QLineEdit* m_width;
    QLineEdit* m_height;
    QLineEdit* m_resolution;
    QLabel* m_widthUnit;
    QLabel* m_heightUnit;
    /// Fields whose number is the user's own.
    QSet<QLineEdit*> m_typed;
    bool m_presetApplied = false;
};
