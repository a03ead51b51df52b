#pragma once

#include <QDialog>

class QDialogButtonBox;
class QVBoxLayout;

/// "OK" and "Cancel" around any widget.
class DialogContainer : public QDialog
{
    Q_OBJECT

public:
    explicit DialogContainer(QWidget* parent = nullptr);

    QVBoxLayout* layout() const { return m_layout; }
    void setInnerWidget(QWidget* widget);

protected:
    void showEvent(QShowEvent* event) override;

private:
    QVBoxLayout* m_layout;
    QDialogButtonBox* m_buttons;
};
