#pragma once

#include <QWidget>

/// A heading over parameter and help panels: a bar with one line of bold text. It joins a tool bar
/// or menu bar above it without a seam.
class HVNodeDescriptionTitle : public QWidget
{
    Q_OBJECT

public:
    explicit HVNodeDescriptionTitle(QWidget* parent = nullptr);

    QString text() const { return m_text; }
    void setText(const QString& text);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QString m_text;
};
