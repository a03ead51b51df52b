#pragma once

#include "widget_style/HVStyle.h"

/// The style that the program installs. It adds what is particular to its main window: the logo on
/// the menu bar and the top tool bar, the left tool bar, and sunken tool bars; and it keeps out of
/// the events of the canvas.
class TEStyle : public HVStyle
{
    Q_OBJECT

public:
    TEStyle();

    /// Makes a new TEStyle the application's style, with palette, tool tips and fonts to match. The
    /// style file must be loaded.
    static void install();

    /// A dark palette for whatever the style itself leaves to Qt.
    QPalette standardPalette() const override;

    /// The pictures of message boxes and file dialogs.
    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option = nullptr,
                       const QWidget* widget = nullptr) const override;

    using HVStyle::polish;
    void polish(QWidget* widget) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    int styleHint(StyleHint hint, const QStyleOption* option = nullptr,
                  const QWidget* widget = nullptr, QStyleHintReturn* data = nullptr) const override;
    int pixelMetric(PixelMetric metric, const QStyleOption* option = nullptr,
                    const QWidget* widget = nullptr) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget = nullptr) const override;

protected:
    QWidget* createDockTitleBar(QDockWidget* dock) const override;
    bool isMenuBarTitleBar() const override { return false; }
    void drawMenuSeparator(const QStyleOptionMenuItem& item, QPainter* painter,
                           const QWidget* widget) const override;

private:
    void drawBarGround(const QStyleOption* option, QPainter* painter, const QWidget* widget) const;
    void drawToolBar(const QStyleOption* option, QPainter* painter, const QWidget* widget) const;

    QPixmap m_menuBarLogo;
};
