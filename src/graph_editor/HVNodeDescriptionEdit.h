#pragma once

#include "hv_utils/hvu_help.h"

#include <QTextEdit>

/// Shows a help text whose links open in the web browser. Nothing can be selected or typed.
class HVNodeDescriptionEdit : public QTextEdit
{
    Q_OBJECT

public:
    explicit HVNodeDescriptionEdit(QWidget* parent = nullptr);

    /// Title, text and links, which may all be HTML; null changes nothing.
    void showHelp(const HVUtils::HelpItem* item);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
};
