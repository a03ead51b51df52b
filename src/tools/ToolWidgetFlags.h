#pragma once

/// Where the main window places a widget of a tool; several may be combined.
struct ToolWidgetFlags
{
    enum Flag : unsigned {
        RightPanelPage = 0x1,
        SettingsBarFront = 0x2, ///< a null widget there is a separator
        SettingsBarBack = 0x4,  ///< likewise
        ToolWidgetPage = 0x8,
        AlwaysVisible = 0x10, ///< with a settings-bar flag: shown whatever tool is active
        PreferencesTab = 0x20,
        TitleBarItem = 0x40,
        StatusBarItem = 0x80,
    };
};
