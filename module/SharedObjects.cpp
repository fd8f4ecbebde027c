/*
 * Runs one ordered table of steps when the library starts and undoes it when the library ends. A
 * row either asks Windows for the number that belongs to a text name and stores it in a global
 * variable, or calls a function that creates something, with an optional counterpart that removes
 * it. StartSharedObjects walks the table forwards and EndSharedObjects walks it backwards.
 * Registered numbers are not given back: Windows keeps them for the session and answers the same
 * name with the same number.
 */
#include "module/SharedObjects.h"

#include "frame/control/RegisteredNames.h"
#include "frame/text/HLEGlobals.h"
#include "platform/com/DataObject.h"
#include "platform/user/Message.h"

#include <iterator>

namespace {

// A name to register, or an object to create and destroy.
struct Step {
    // The first three fields go together and are null in a row that creates an object.
    UINT* number = nullptr;
    LPCWSTR name = nullptr;
    UINT (*enter)(LPCWSTR name) = nullptr;
    void (*start)() = nullptr;
    void (*end)() = nullptr;
};
// Only the variable's address goes into the table, so the table is a compile-time constant
// although the number is known only at run time.
constexpr Step Message(UINT& number, LPCWSTR name) { return {&number, name, RegisterWindowMessageW}; }
constexpr Step Format(UINT& number, LPCWSTR name) { return {&number, name, RegisterClipboardFormatW}; }
// Without an `end` the row is passed over when the library ends.
constexpr Step Object(void (*start)(), void (*end)() = nullptr) { return {.start = start, .end = end}; }

// A step that needs a registered number comes after the row that registers it.
constexpr Step steps[] = {
    Message(MSG_TVC_DOCUMENTCDCHANGE, u"CTvc::MSG_DOCUMENTCDCHANGE"),
    Message(MSG_DMC_DOCUMENTCDCHANGE, u"CDmc::MSG_DOCUMENTCDCHANGE"),
    Message(MSG_WFVC_DOCUMENTCDCHANGE, u"CWfvc::MSG_DOCUMENTCDCHANGE"),
    Message(MSG_FINDFIRST, u"MSG_FINDFIRST"),
    Message(MSG_ISPROOFDLG, u"MSG_ISPROOFDLG"),
    Message(MSG_UPDATECMDUI, u"MSG_UPDATECMDUI"),
    Message(MSG_EXECPROOFING, u"MSG_EXECPROOFING"),
    Message(MSG_EXECREDACTING, u"MSG_EXECREDACTING"),
    Message(MSG_TRNFILECHANGE, u"MSG_TRNFILECHANGE"),
    Message(MSG_USERDICTREQUIRED, u"MSG_USERDICTREQUIRED"),
    Message(MSG_ISADDTOUSERDICTENABLED, u"MSG_ISADDTOUSERDICTENABLED"),
    Message(QUORVAL_CHECK_PARENTWND_ENABLED, u"QUORVAL_CHECK_PARENTWND_ENABLED"),
    Message(MSG_ON_DESTROY_BAR, u"CEditorToolBar::MSG_ON_DESTROY_BAR"),
    Message(MSG_TEC_DOCUMENTCDCHANGE, u"CTec::MSG_DOCUMENTCDCHANGE"),
    Message(MSG_ZOOMCLICKED, u"MSG_ZOOMCLICKED"),
    Message(MSG_SHOW_LAYOUTREORDERBAR, u"MSG_SHOW_LAYOUTREORDERBAR"),
    Message(MSG_SHOW_FORMTABORDERBAR, u"MSG_SHOW_FORMTABORDERBAR"),
    Message(MSG_SHOW_ZONEVALIDATIONBAR, u"MSG_SHOW_ZONEVALIDATIONBAR"),
    Message(HLE_UPDATESTYLELIST, u"HLE_UPDATESTYLELIST"),
    Message(HLE_PRINTERCHANGED, u"HLE_PRINTERCHANGED"),
    Message(HLE_SHOWMARKERS, u"HLE_SHOWMARKERS"),
    Object(CreateHLEGlobals, DeleteHLEGlobals),
    Message(MSG_UNICODECHAR, u"CHLEUnicodeEdit::MSG_UNICODECHAR"),
    Message(MSG_DELAYED_UPDATE, u"MSG_DELAYED_UPDATE"),
    Message(MSG_ENTERMODAL, u"MSG_ENTERMODAL"),
    Message(MSG_LEAVEMODAL, u"MSG_LEAVEMODAL"),
    Format(CF_RTF, u"Rich Text Format"),
    Format(CF_CSV, u"Csv"),
    Message(MSG_IVC_DOCUMENTCDCHANGE, u"CIvc::MSG_DOCUMENTCDCHANGE"),
};

} // namespace

void StartSharedObjects() {
    for (const Step& step : steps) {
        // A registration that fails yields 0, which is stored like any other number, and the walk
        // goes on.
        if (step.enter)
            *step.number = step.enter(step.name);
        if (step.start)
            step.start();
    }
}

void EndSharedObjects() {
    // Reverse order, so that an object goes before those it may have been built on. Rows with a
    // name have no `end`.
    for (auto step = std::rbegin(steps); step != std::rend(steps); ++step)
        if (step->end)
            step->end();
}
