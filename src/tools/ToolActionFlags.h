#pragma once

/// Where the main window and the tool host place an action of a tool; several may be combined.
struct ToolActionFlags
{
    enum Flag : unsigned {
        ToolBoxButton = 0x1,
        TitleBarLeft = 0x2,
        TitleBarCenter = 0x4,
        TitleBarRight = 0x8,
        FileMenu = 0x10,
        EditMenu = 0x20,
        ImageMenu = 0x40,
        LayersMenu = 0x80,
        FilterMenu = 0x100,
        Grouped = 0x200,      ///< joins the action container of its text
        GroupDefault = 0x400, ///< with Grouped: this tool is the container's default
        ShortcutOnly = 0x800, ///< placed nowhere
        RightPanelSwitch = 0x1000,
        ContextAction = 0x2000,       ///< canvas context menu while the tool is active
        AlwaysInContextMenu = 0x4000, ///< canvas context menu at all times
        SelectionMenu = 0x8000,
        ViewMenu = 0x10000,
        BasicFilter = 0x20000,
        GraphFilter = 0x40000,
        GraphEffect = 0x80000,
        RightColumnBar = 0x100000,
        NeedsPicture = 0x200000, ///< grey without a document
    };
};
