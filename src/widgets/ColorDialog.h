#pragma once

#include <QColorDialog>

/// The dialog in which every part lets the user choose a colour, with its opacity.
class ColorDialog : public QColorDialog
{
    Q_OBJECT

public:
    explicit ColorDialog(const QColor& initial, QWidget* parent = nullptr);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
};
