// The tools of the image view: what a press of the left mouse button does, and the commands that choose it;
// and those that choose the zoom.
#pragma once

#include "controls/imageviewer/IvcTypes.h"
#include "controls/imageviewer/ResourceIds.h"
#include "toolkit/framework/Zones.h"

#include <algorithm>
#include <iterator>

enum : int {
    TOOL_PROCESS = 0, // up to TOOL_FORM each draws a zone of its kind
    TOOL_IGNORE,
    TOOL_TEXT,
    TOOL_HORIZONTALTEXT,
    TOOL_VERTICALTEXT,
    TOOL_LEFTVERTICALTEXT,
    TOOL_RIGHTVERTICALTEXT,
    TOOL_GRAPHICS,
    TOOL_TABLE,
    TOOL_FORM,
    TOOL_GRID, // works on the lines of a table with one of the tools below
    TOOL_SELECT,
    TOOL_REORDER,
};
constexpr bool IsDrawingTool(int nMode) { return nMode >= TOOL_PROCESS && nMode <= TOOL_FORM; }

enum : int { GRID_DELETE = 0, GRID_SET, GRID_INSERTROW, GRID_INSERTCOLUMN, GRID_MOVE };

struct CImageTool {
    UINT nID; // of the command
    int nMode;
    LONG lZoneType; // of the zones that it draws
};
inline constexpr CImageTool IMAGE_TOOLS[] = {
    {ID_IVC_ZONE_DRW_IGNORE, TOOL_IGNORE, HM::ZT_IGNORE},
    {ID_IVC_ZONE_DRW_PROCESS, TOOL_PROCESS, HM::ZT_AUTO},
    {ID_IVC_ZONE_DRW_TEXT, TOOL_TEXT, HM::ZT_TEXT},
    {ID_IVC_ZONE_DRW_HORIZONTALTEXT, TOOL_HORIZONTALTEXT, HM::ZT_TEXT},
    {ID_IVC_ZONE_DRW_VERTICALTEXT, TOOL_VERTICALTEXT, HM::ZT_VERTICAL},
    {ID_IVC_ZONE_DRW_GRAPHICS, TOOL_GRAPHICS, HM::ZT_PICTURE},
    {ID_IVC_ZONE_DRW_TABLE, TOOL_TABLE, HM::ZT_TABLE},
    {ID_IVC_ZONE_DRW_FORM, TOOL_FORM, HM::ZT_FORM},
    {ID_IVC_SELECT, TOOL_SELECT, 0},
    {ID_IVC_REORDER, TOOL_REORDER, 0},
    {ID_IVC_ZONE_DRW_LEFTVERTICALTEXT, TOOL_LEFTVERTICALTEXT, HM::ZT_LEFTVERTICAL},
    {ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT, TOOL_RIGHTVERTICALTEXT, HM::ZT_RIGHTVERTICAL},
};
constexpr const CImageTool* FindImageTool(UINT nID) { // null for other commands
    const CImageTool* tool = std::ranges::find(IMAGE_TOOLS, nID, &CImageTool::nID);
    return tool == std::end(IMAGE_TOOLS) ? nullptr : tool;
}
constexpr LONG GetToolZoneType(int nMode) { // 0: it draws none
    const CImageTool* tool = std::ranges::find(IMAGE_TOOLS, nMode, &CImageTool::nMode);
    return tool == std::end(IMAGE_TOOLS) ? 0 : tool->lZoneType;
}

struct CGridTool {
    UINT nID;
    int nTableTool;
};
inline constexpr CGridTool GRID_TOOLS[] = {
    {ID_IVC_TABLE_SET, GRID_SET},           {ID_IVC_TABLE_DEL, GRID_DELETE},
    {ID_IVC_TABLE_INS_ROW, GRID_INSERTROW}, {ID_IVC_TABLE_INS_COL, GRID_INSERTCOLUMN},
    {ID_IVC_TABLE_MOVELINE, GRID_MOVE},
};

struct CZoomCommand {
    UINT nID;
    int nScaleFactor;
};
inline constexpr CZoomCommand ZOOM_COMMANDS[] = {
    {ID_IVC_ZOOM_25, IVC_FIT_25},           {ID_IVC_ZOOM_50, IVC_FIT_50},    {ID_IVC_ZOOM_75, IVC_FIT_75},
    {ID_IVC_ZOOM_100, IVC_FIT_100},         {ID_IVC_FIT_HORZ, IVC_FIT_HORZ}, {ID_IVC_FIT_VERT, IVC_FIT_VERT},
    {ID_IVC_FIT_WINDOW, IVC_FIT_IN_WINDOW},
};
