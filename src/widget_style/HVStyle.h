#pragma once

#include <QPixmap>
#include <QPointer>
#include <QProxyStyle>

class QDockWidget;
class QMainWindow;
class QMenu;
class QMenuBar;
class QMouseEvent;
class QStyleOptionHeader;
class QStyleOptionMenuItem;
class QStyleOptionTab;
class QTabBar;
class QToolBar;
class QToolButton;

/// The widget style of the whole interface. It gives every widget its font and colours when it is
/// first shown, follows the mouse through an event filter, and paints the controls from the style
/// table; what it does not know itself, a plain Windows-like style paints.
///
/// A draw function of one family returns false for an element that the base style has to paint.
class HVStyle : public QProxyStyle
{
    Q_OBJECT
    Q_PROPERTY(QPixmap cornerPixmap READ cornerPixmap WRITE setCornerPixmap)

public:
    HVStyle();

    /// The picture at the left end of the menu bar.
    QPixmap cornerPixmap() const { return m_cornerPixmap; }
    void setCornerPixmap(const QPixmap& pixmap) { m_cornerPixmap = pixmap; }

    using QProxyStyle::polish;
    void polish(QWidget* widget) override;
    bool eventFilter(QObject* object, QEvent* event) override;

    int pixelMetric(PixelMetric metric, const QStyleOption* option = nullptr,
                    const QWidget* widget = nullptr) const override;
    int styleHint(StyleHint hint, const QStyleOption* option = nullptr,
                  const QWidget* widget = nullptr, QStyleHintReturn* data = nullptr) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override;
    QRect subElementRect(SubElement element, const QStyleOption* option,
                         const QWidget* widget) const override;
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option,
                         SubControl subControl, const QWidget* widget) const override;

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget = nullptr) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget = nullptr) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                            QPainter* painter, const QWidget* widget = nullptr) const override;

protected:
    /// The title bar of a dock widget that is polished.
    virtual QWidget* createDockTitleBar(QDockWidget* dock) const;

    /// Whether the menu bar carries the window's title and buttons.
    virtual bool isMenuBarTitleBar() const { return true; }

    virtual void drawMenuSeparator(const QStyleOptionMenuItem& item, QPainter* painter,
                                   const QWidget* widget) const;

    /// Puts a margin of 9 around the contents of a tool bar at the left edge of a main window;
    /// false for every other tool bar.
    static bool setLeftToolBarMargins(QToolBar* toolBar);

    /// The resize handle and, from `top` on, the body of such a tool bar.
    void drawLeftToolBarBody(const QStyleOption* option, QPainter* painter, const QWidget* toolBar,
                             int top) const;

    /// Disabled widgets are painted half transparent, except in menus and labels, whose text has a
    /// colour of its own then.
    static void setOpacity(const QStyleOption* option, QPainter* painter, const QWidget* widget);

    /// The program's mark stands once in a window: on the menu bar, or on the top tool bar where
    /// the menu bar is not in the window.
    static bool isMarkOnToolBar(const QWidget* window);

    /// Draws the mark at the left end of a bar, if it belongs there.
    static void drawMark(const QStyleOption* option, QPainter* painter, const QWidget* widget,
                         const QPixmap& mark);

    /// The mouse position in a widget's coordinates.
    QPoint hoverPosition(const QWidget* widget) const;

private slots:
    void updateParentWidget();

private:
    void polishMainWindow(QMainWindow* window) const;

    // Mouse tracking
    bool filterMouse(QWidget* widget, QMouseEvent* event);
    bool filterMenuBarMouse(QMenuBar* bar, QMouseEvent* event);
    bool clickAddTabButton(QWidget* widget, QMouseEvent* event);
    void placeBraceMenu(QMenu* menu) const;
    int titleBarButtonAt(const QMenuBar* bar, const QPoint& position) const;

    // Metrics
    int menuBarMargin(const QWidget* widget) const;
    QSize menuBarItemSize(const QStyleOption* option, const QSize& size,
                          const QWidget* widget) const;
    QSize toolButtonSize(const QStyleOption* option, const QSize& size,
                         const QWidget* widget) const;

    // Controls
    bool drawMenuControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                         const QWidget* widget) const;
    void drawMenuItem(const QStyleOption* option, QStyleOptionMenuItem item, QPainter* painter,
                      const QWidget* widget) const;
    void drawMenuBarItem(const QStyleOption* option, QStyleOptionMenuItem item, QPainter* painter,
                         const QWidget* widget) const;
    void drawMenuBarArea(const QStyleOption* option, QPainter* painter,
                         const QWidget* widget) const;
    void drawMenuBarTitle(const QStyleOption* option, QPainter* painter, const QMenuBar* bar,
                          int margin) const;
    bool drawTabControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                        const QWidget* widget) const;
    void drawTabLabel(QStyleOptionTab tab, QPainter* painter, const QWidget* widget) const;
    void drawTabShape(const QStyleOptionTab& tab, QPainter* painter, const QWidget* widget) const;
    void drawAddTabButton(QStyleOptionTab ground, const QRect& button, QPainter* painter,
                          const QWidget* widget) const;
    bool drawHeaderControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                           const QWidget* widget) const;
    void drawHeader(const QStyleOptionHeader& header, QPainter* painter,
                    const QWidget* widget) const;
    void drawHeaderSection(const QStyleOptionHeader& header, QPainter* painter,
                           const QWidget* widget) const;
    void drawColumnMenuZone(const QRect& section, const QBrush& ground, bool isOpen,
                            QPainter* painter, const QWidget* widget) const;
    bool drawButtonControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                           const QWidget* widget) const;
    bool drawBarControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                        const QWidget* widget) const;
    bool drawItemViewItem(const QStyleOption* option, QPainter* painter,
                          const QWidget* widget) const;

    // Primitives
    bool drawFramePrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                            const QWidget* widget) const;
    bool drawPanelPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                            const QWidget* widget) const;
    bool drawIndicatorPrimitive(PrimitiveElement element, const QStyleOption* option,
                                QPainter* painter, const QWidget* widget) const;

    // Complex controls
    bool drawToolButton(const QStyleOptionComplex* option, QPainter* painter,
                        const QWidget* widget) const;
    bool drawSpinBox(const QStyleOptionComplex* option, QPainter* painter,
                     const QWidget* widget) const;
    bool drawSlider(const QStyleOptionComplex* option, QPainter* painter,
                    const QWidget* widget) const;
    bool drawComboBox(const QStyleOptionComplex* option, QPainter* painter,
                      const QWidget* widget) const;

    QPointer<QTabBar> m_pressedAddTabBar;
    QPointer<QMenuBar> m_draggedMenuBar;
    QPoint m_dragStartPos;
    int m_pressedTitleBarButton = 0; // a Qt::WindowType hint
    QPointer<QToolButton> m_pressedBraceButton;
    QPixmap m_cornerPixmap;
    QPoint m_hoverPosition; // on the screen
};

/// True for a text in braces: such menu-bar items and tool buttons show a roll-out arrow.
bool isBraceText(const QString& text);

/// Whether the first action with this text has a separator behind it.
bool actionFollowedBySeparator(const QMenuBar* bar, const QString& text);

/// Whether the style paints an add-tab button for this tab bar: its parent's property
/// "addTabButtonVisible" asks for it.
bool isAddTabButtonVisible(const QWidget* tabBar);

/// Where that button lies in the tab bar; a null rectangle when there is none.
QRect addTabButtonRect(const QWidget* tabBar);

/// What it takes from the width of a tab: 0 for every tab but the last.
int addTabButtonWidth(const QStyleOptionTab& tab, const QWidget* tabBar);
