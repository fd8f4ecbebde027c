/*
 * Builds the command tables at compile time and looks up commands and their texts. One list is
 * included several times, each time under other macros, so that the enumeration for hosts and the
 * table behind it keep the same entries in the same order. The lookups search the table of
 * nameable commands; texts come from the string resource that has the command's id.
 */
#include "controls/imageviewer/ImageCommands.h"

#include "platform/com/TypeRows.h"
#include "platform/mfc/App.h"

ENUM_TABLE(IVCTOOLBARBUTTON, "These buttons can be placed on the toolbar") = {
#define GROUP(name, number, help)                   VALUE(IVC_GRP_##name, help),
#define COMMAND(name, number, picture, topic, help) VALUE(IVC_CMD_##name, help),
#include "controls/imageviewer/ImageCommandList.h"
    VALUE(IVC_SEPARATOR, "Separator"),
};

namespace {

constexpr CImageCommand commands[] = {
#define GROUP(name, number, help)                   {number, ID_IVC_GRP_##name, 0, 0},
#define COMMAND(name, number, picture, topic, help) {number, ID_IVC_##name, picture, topic},
#include "controls/imageviewer/ImageCommandList.h"
    {IVC_SEPARATOR, ID_COMMAND_SEPARATOR, 0, 0},
};

// These have no number of their own and carry the separator's. Find doesn't search them, so a
// lookup by menu command gives null for them.
constexpr CImageCommand hiddenCommands[] = {
#define HIDDEN_COMMAND(name, picture) {IVC_SEPARATOR, ID_IVC_##name, picture, 0},
#include "controls/imageviewer/ImageCommandList.h"
};

const CImageCommand* Find(const auto& matches) {
    const auto found = std::find_if(std::begin(commands), std::end(commands), matches);
    return found == std::end(commands) ? nullptr : found;
}

} // namespace

std::span<const CImageCommand> GetImageCommands() { return commands; }
std::span<const CImageCommand> GetHiddenImageCommands() { return hiddenCommands; }

const CImageCommand* FindImageCommand(LONG nButton) {
    return Find([=](const CImageCommand& command) { return command.nButton == nButton; });
}
const CImageCommand* FindImageCommandByID(UINT nID) {
    return Find([=](const CImageCommand& command) { return command.nID == nID; });
}

// Fields are parted by '\n': of "Zoom in\nZoom", field 1 is "Zoom" and field 2 is empty. A missing
// string gives empty fields as well.
CString GetCommandText(UINT nID, int nField) {
    CString all, field;
    all.LoadString(nID);
    AfxExtractSubString(field, all, nField);
    return field;
}

CString GetCommandTitle(UINT nID) {
    const CString tip = GetCommandText(nID, 1);
    return tip.IsEmpty() ? GetCommandText(nID, 0) : tip;
}
