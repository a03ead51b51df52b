#pragma once

#include <QDialog>

class QLabel;

/// The program's mark, name and version.
class About : public QDialog
{
    Q_OBJECT

public:
    explicit About(QWidget* parent = nullptr);

protected:
    void changeEvent(QEvent* event) override;

private:
    void setTexts();

    QLabel* m_version;
};
