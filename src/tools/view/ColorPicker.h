#pragma once

#include "tools/AbstractEventListener.h"
#include "tools/Tool.h"
#include "tools/view/FullPicker.h"

#include <QKeySequence>
#include <QPointer>

class PickerCursorBuilder;
class ToolGlobalSettings;

/// Takes a colour from anywhere on the screen into the colour pair: the left button sets the
/// foreground, the right one the background, Escape cancels. It works on a frozen picture of the
/// screen, so it picks what is seen, and afterwards the tool before it comes back.
class ColorPicker : public Tool, public AbstractEventListener
{
    Q_OBJECT

public:
    static inline const QString UUID = "{36376bdc-2af2-4ca9-870e-61e678c0ce57}";
    static inline const QKeySequence ACTIVATE_SHORTCUT{Qt::Key_I};

    explicit ColorPicker(QObject* parent);
    ~ColorPicker() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    void onActivate() override;

    void setupToolGlobalSettings(ToolGlobalSettings* pair) { m_colourPair = pair; }

private slots:
    void pickedColor(QColor color, ColorRole role);
    void cancel();

private:
    ToolGlobalSettings* m_colourPair = nullptr;
    QList<QPointer<FullPicker>> m_pickers;
    std::unique_ptr<PickerCursorBuilder> m_pickerCursor;
};
