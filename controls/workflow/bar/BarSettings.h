// Where the bar's choices are kept: in the recognition kernel's settings, of which each document has a set.
#pragma once

#include "controls/workflow/bar/BarItems.h"

namespace BarSettings {

inline constexpr int defaults = 0; // the set that new documents start from

inline constexpr char startChoice[] = "DorvPlus.Document.WFBCS.Start";
inline constexpr char sourceChoice[] = "DorvPlus.Document.WFBCS.Source";
inline constexpr char targetChoice[] = "DorvPlus.Document.WFBCS.Target";
inline constexpr char zoneTemplate[] = "DorvPlus.Document.ZoneTemplate";
inline constexpr char selectLoadedPages[] = "DorvPlus.Document.SelManLoadedPages";
inline constexpr char workflowFolder[] = "DorvPlus.App.Folder.Workflows";
inline constexpr char preprocessTemplateFolder[] = "DorvPlus.App.Folder.PreprocTemplate";
inline constexpr char zoneTemplateFolder[] = "DorvPlus.App.Folder.ZoneTemplate";

struct Choice {
    ItemType type = ItemType::None; // nothing usable is stored
    CString key;
};
Choice GetSetting(int set, const char* name);
void SetSetting(int set, const char* name, const Choice& choice); // the defaults get it too

// The process box's choice is the processing mode itself. Zone templates count as automatic.
ItemType GetProcessKind(int set);
void SetProcessKind(int set, ItemType type);
void SetCustomLayout(int set);

// These never create a setting.
std::optional<int> ReadInt(int set, const char* name);
std::optional<CString> ReadText(int set, const char* name);
void WriteText(int set, const char* name, LPCWSTR text);

} // namespace BarSettings
