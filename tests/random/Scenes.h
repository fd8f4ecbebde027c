// Where a run spends most of its time. Commands depend on a page, a view and each other, and a run that chose
// evenly among hundreds would seldom get two that belong together in a row.
#pragma once

#include "controls/imageviewer/IvcTypes.h"
#include "editor/control/TecTypes.h"

#include <string_view>
#include <vector>

// The pages of tests/SmallDocument.h.
enum ScenePage { articlePage, doubtfulPage, formPage, tableZonePage };

struct Scene {
    int weight;
    std::u16string_view control;
    ScenePage page = articlePage;
    std::vector<std::u16string_view>
        words;                 // commands and members with one of these in their names are preferred
    std::vector<LONG> opening; // the commands that set the scene
};

// clang-format off
inline const Scene scenes[] = {
    {4, u"Lumeric.Tec", articlePage,   {u"DLG", u"DIALOG"},                {TEC_CMD_VIEW_FORMATTEDTEXT}},
    {2, u"Lumeric.Tec", articlePage,   {u"BULNUM", u"STYLE", u"TABS"},     {TEC_CMD_VIEW_FORMATTEDTEXT}},
    {5, u"Lumeric.Tec", doubtfulPage,  {u"PROOF", u"UNDO", u"REDO"},       {TEC_CMD_PROOFREADDLG}},
    {2, u"Lumeric.Tec", doubtfulPage,  {u"PROOF", u"VERIFIER", u"UNDO"},   {TEC_CMD_TOGGLE_PROOFBAR, TEC_CMD_NEXTSUSPECT}},
    {2, u"Lumeric.Tec", doubtfulPage,  {u"TRAIN", u"SUSPECT", u"RECHECK"}, {TEC_CMD_NEXTSUSPECT, TEC_CMD_TRAINCHARDLG}},
    {4, u"Lumeric.Tec", articlePage,   {u"LAYOUT", u"READING", u"UNDO"},   {TEC_CMD_VIEW_FACSIVIEW, TEC_CMD_ZOOM_75}},
    {3, u"Lumeric.Tec", formPage,      {u"CMD_FORM", u"UNDO"},             {TEC_CMD_VIEW_FACSIVIEW, TEC_CMD_ZOOM_75}},
    {3, u"Lumeric.Tec", formPage,      {u"CMD_FORM_"},                     {TEC_CMD_VIEW_FACSIVIEW, TEC_CMD_FORMDRAW_SELECT}},
    {2, u"Lumeric.Tec", articlePage,   {u"MARKTEXT", u"UNDO"},             {TEC_CMD_SELECTALL, TEC_CMD_MARKTEXT_MARKREDACT}},
    {2, u"Lumeric.Tec", doubtfulPage,  {u"FIND", u"REPLACE", u"SEL"}},
    {2, u"Lumeric.Tec", articlePage,   {u"TABLE", u"CELL", u"UNDO"},       {TEC_CMD_VIEW_FACSIVIEW, TEC_CMD_ZOOM_75}},
    {2, u"Lumeric.Tec", articlePage,   {u"COPY", u"PASTE", u"HLINK"},      {TEC_CMD_SELECTALL}},
    {1, u"Lumeric.Tec", articlePage,   {u"PRINT", u"SPEAK", u"TTS"}},
    {1, u"Lumeric.Tec", articlePage,   {u"ZONE"},                          {TEC_CMD_ZONE_TOGGLE_VALIDATION}},
    {2, u"Lumeric.Tec", articlePage,   {u"TOGGLE", u"CUSTOM", u"TOOL"}},
    {5, u"Lumeric.Ivc", articlePage,   {u"DRW", u"ORDER", u"SELECT"},      {IVC_CMD_FIT_WINDOW}},
    {4, u"Lumeric.Ivc", tableZonePage, {u"_INS_", u"MOVELINE", u"LE_DEL"}, {IVC_CMD_FIT_WINDOW, IVC_CMD_ZONE_SELECT_ALL, IVC_CMD_TABLE_INS_ROW}},
    {2, u"Lumeric.Ivc", articlePage,   {u"VIEW", u"ZOOM", u"ROTATE"}},
    {2, u"Lumeric.Ivc", articlePage,   {u"TOOL", u"MENU", u"PRINT"}},
    {8, u"Lumeric.Wbc", articlePage,   {u"START", u"WORKFLOW", u"STOP"}},
    {6, u"Lumeric.Dmc", articlePage,   {u"COPY", u"PASTE", u"SELECT"}},
    {5, u"Lumeric.Tvc", articlePage,   {u"COPY", u"PASTE", u"SELECT"}},
    {5, u"Lumeric.Dvc"},
    {5, u"Lumeric.Wfvc"},
    {4, u"Lumeric.Spc"},
    {3, u"Lumeric.Wfc"},
    {2, u"Lumeric.Csc"},
    {1, u"Lumeric.Cmc"},
    {1, u"Lumeric.Fmc"},
    {1, u"Lumeric.Bff"},
};
// clang-format on
