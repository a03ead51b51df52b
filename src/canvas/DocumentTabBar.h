#pragma once

#include <QTabBar>

/// A tab for each document. Long names are shortened in the middle, more so when there are many;
/// the tip has the whole name.
class DocumentTabBar : public QTabBar
{
    Q_OBJECT

public:
    explicit DocumentTabBar(QWidget* parent = nullptr);

    void setName(int index, const QString& name);

protected:
    QSize tabSizeHint(int index) const override;
    QSize minimumTabSizeHint(int index) const override;
};
