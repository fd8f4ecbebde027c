// Choosing a printer, the pages and the copies.
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/gdi/Printer.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Static.h"

#include <algorithm>
#include <mutex>
#include <utility>

namespace platform {

// Packs the driver, device and port into one movable block as DEVNAMES expects, or gives null for
// an unknown printer. The caller owns the block; `deliver` hands it on in the request.
HGLOBAL printerNames(const std::u16string& wanted) {
    const PrinterFact* const printer = findPrinter(wanted);
    if (!printer)
        return nullptr;
    constexpr size_t header = sizeof(DEVNAMES) / sizeof(WCHAR);
    // Offsets count characters from the start of the block, not bytes. With a header of 4, a
    // driver name of 3 and a device name of 5, the device begins at 4 + 3 + 1 = 8 and the port at
    // 8 + 5 + 1 = 14.
    const size_t device = header + printer->driver.size() + 1;
    const size_t port = device + printer->name.size() + 1;
    // Each text ends in a zero, which is the + 1 in the offsets.
    const std::u16string texts = printer->driver + u'\0' + printer->name + u'\0' + printer->port + u'\0';
    const HGLOBAL memory = GlobalAlloc(GHND, (header + texts.size()) * sizeof(WCHAR));
    auto* const names = static_cast<DEVNAMES*>(GlobalLock(memory));
    *names = {WORD(header), WORD(device), WORD(port), WORD(wanted == machine().defaultPrinter)};
    std::copy(texts.begin(), texts.end(), reinterpret_cast<LPWSTR>(names) + header);
    GlobalUnlock(memory);
    return memory;
}

namespace {

// The ids that programs expect in this dialog.
enum : int {
    toFileBox = 1040,
    collateBox = 1041,
    // The ids of a radio group have to be consecutive, as CheckRadioButton clears the range from
    // first to last. That holds here and for allButton to pagesButton.
    portraitButton = 1042,
    landscapeButton = 1043,
    pageShapeButton = 1044,
    allButton = 1056,
    selectionButton = 1057,
    pagesButton = 1058,
    printerCombo = 1139,
    fromField = 1152,
    toField = 1153,
    copiesField = 1154,
};

// Where the next dialog begins; empty: with the default printer.
std::mutex lastPrinterLock;
// Shared by the whole process; read and written under the lock above.
std::u16string lastPrinter;

// A block that can't be locked gives an empty name. The name is copied before the block is
// unlocked.
std::u16string deviceIn(HGLOBAL memory) {
    const auto* const names = static_cast<const DEVNAMES*>(GlobalLock(memory));
    const std::u16string device = names ? reinterpret_cast<LPCWSTR>(names) + names->wDeviceOffset : u"";
    if (names)
        GlobalUnlock(memory);
    return device;
}

// `run` shows the dialog, unless the caller asks just for the default printer. `begin` fills the
// controls from the request, `command` reacts to them, `accept` checks the input and writes it
// back, and `deliver` replaces the handles in the request. Nothing here writes to the request
// before `accept`, so cancelling leaves it as it was.
class PrintDialog : public SharedDialog {
public:
    explicit PrintDialog(PRINTDLGW& request) : request(request) {}

    BOOL run() {
        setDialogError(0);
        // No dialog opens in this case. Without a default printer the error is set and `deliver`
        // returns FALSE.
        if (isSet(PD_RETURNDEFAULT)) {
            printer = machine().defaultPrinter;
            if (printer.empty())
                setDialogError(PDERR_NODEFAULTPRN);
        } else if (SharedDialog::run(request.hwndOwner, ModalLoop::Kind::Print, description()) != IDOK) {
            return FALSE;
        }
        return deliver();
    }

private:
    bool isSet(DWORD flag) const { return request.Flags & flag; }

    // The order of the items is the tab order, and each label stands right before its field so
    // that its mnemonic leads there. WS_GROUP starts a new group; on "from" it ends the radio
    // buttons above.
    static Description description() {
        constexpr DWORD radio = BS_AUTORADIOBUTTON, number = ES_NUMBER | WS_BORDER | WS_TABSTOP;
        return {tr(u"Print"),
                320,
                160,
                {
                    {-1, WC_STATICW, tr(u"&Printer:"), SS_LEFT, 10, 12, 50, 8},
                    {printerCombo, WC_COMBOBOXW, u"", CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP, 62, 10, 251,
                     100},
                    {-1, WC_BUTTONW, tr(u"Pages"), BS_GROUPBOX, 7, 30, 170, 66},
                    {allButton, WC_BUTTONW, tr(u"&All", u"pages"), radio | WS_TABSTOP | WS_GROUP, 14, 43, 156,
                     10},
                    {selectionButton, WC_BUTTONW, tr(u"&Selection"), radio, 14, 59, 156, 10},
                    {pagesButton, WC_BUTTONW, tr(u"Pa&ges"), radio, 14, 76, 52, 10},
                    {-1, WC_STATICW, tr(u"&from"), SS_RIGHT | WS_GROUP, 67, 77, 22, 8},
                    {fromField, WC_EDITW, u"", number, 92, 75, 26, 12},
                    {-1, WC_STATICW, tr(u"&to"), SS_RIGHT, 120, 77, 20, 8},
                    {toField, WC_EDITW, u"", number, 143, 75, 26, 12},
                    {-1, WC_BUTTONW, tr(u"Copies"), BS_GROUPBOX | WS_GROUP, 183, 30, 130, 66},
                    {-1, WC_STATICW, tr(u"&Number:"), SS_LEFT, 190, 45, 52, 8},
                    {copiesField, WC_EDITW, u"", number, 244, 43, 26, 12},
                    {collateBox, WC_BUTTONW, tr(u"C&ollate"), BS_AUTOCHECKBOX | WS_TABSTOP, 190, 61, 118, 10},
                    {toFileBox, WC_BUTTONW, tr(u"Print to fi&le"), BS_AUTOCHECKBOX | WS_TABSTOP, 190, 77, 118,
                     10},
                    {-1, WC_BUTTONW, tr(u"Orientation"), BS_GROUPBOX | WS_GROUP, 7, 102, 306, 28},
                    {pageShapeButton, WC_BUTTONW, tr(u"As ea&ch page lies"), radio | WS_TABSTOP | WS_GROUP,
                     14, 114, 106, 10},
                    {portraitButton, WC_BUTTONW, tr(u"Po&rtrait"), radio, 122, 114, 92, 10},
                    {landscapeButton, WC_BUTTONW, tr(u"Lan&dscape"), radio, 216, 114, 92, 10},
                    {IDOK, WC_BUTTONW, tr(u"OK"), BS_DEFPUSHBUTTON | WS_TABSTOP | WS_GROUP, 205, 139, 52, 14},
                    {IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 261, 139, 52, 14},
                }};
    }

    HWND begin() override {
        tellPrinterChoice();
        listPrinters(firstPrinter());
        enable(selectionButton, !isSet(PD_NOSELECTION));
        for (const int id : {int(pagesButton), int(fromField), int(toField)})
            enable(id, !isSet(PD_NOPAGENUMS));
        // Pages win over a selection when both flags are set, and a choice that is disabled is
        // never preselected.
        const int range = isSet(PD_PAGENUMS) && !isSet(PD_NOPAGENUMS)     ? pagesButton
                          : isSet(PD_SELECTION) && !isSet(PD_NOSELECTION) ? selectionButton
                                                                          : allButton;
        CheckRadioButton(dialog, allButton, pagesButton, range);
        // 0xFFFF from the caller leaves both fields empty.
        if (request.nFromPage != 0xFFFF && !isSet(PD_NOPAGENUMS)) {
            SetDlgItemInt(dialog, fromField, request.nFromPage, FALSE);
            SetDlgItemInt(dialog, toField, request.nToPage, FALSE);
        }
        SetDlgItemInt(dialog, copiesField, std::max<WORD>(request.nCopies, 1), FALSE);
        // Settings that name no orientation select the button for each page's own shape.
        CheckRadioButton(dialog, portraitButton, pageShapeButton,
                         !(settings.dmFields & DM_ORIENTATION)          ? pageShapeButton
                         : settings.dmOrientation == DMORIENT_LANDSCAPE ? landscapeButton
                                                                        : portraitButton);
        CheckDlgButton(dialog, collateBox, isSet(PD_COLLATE));
        CheckDlgButton(dialog, toFileBox, isSet(PD_PRINTTOFILE));
        ShowWindow(item(toFileBox), isSet(PD_HIDEPRINTTOFILE) ? SW_HIDE : SW_SHOW);
        // Set last, because filling the page fields above sends EN_CHANGE, which `command` would
        // otherwise take for typing and switch to pagesButton.
        ready = true;
        return item(printerCombo);
    }

    // The caller's printer comes first, then the one chosen last; if both are empty, listPrinters
    // falls back to the default.
    std::u16string firstPrinter() const {
        const std::u16string given = deviceIn(request.hDevNames);
        const std::lock_guard guard(lastPrinterLock);
        return given.empty() ? lastPrinter : given;
    }
    void listPrinters(const std::u16string& current) {
        // Fetched anew on every call, as the list is refilled whenever it drops down.
        printers = machine().printers;
        const std::u16string& selected = findPrinter(current) ? current : machine().defaultPrinter;
        send(printerCombo, CB_RESETCONTENT);
        for (const PrinterFact& each : printers) {
            addEntry(printerCombo, tr(each.name.c_str()));
            // The position in `printers` is also the position in the combo box, which isn't
            // sorted; chosenPrinter relies on this too.
            if (sameText(each.name, selected))
                send(printerCombo, CB_SETCURSEL, WPARAM(&each - printers.data()));
        }
        enable(printerCombo, !printers.empty());
    }
    std::u16string chosenPrinter() const {
        // Without a selection CB_GETCURSEL gives -1, which becomes the largest size_t and so an
        // empty name.
        const size_t chosen = size_t(send(printerCombo, CB_GETCURSEL));
        return chosen < printers.size() ? printers[chosen].name : u"";
    }

    void command(int id, UINT code) override {
        if (id == IDCANCEL)
            end(IDCANCEL);
        else if (id == IDOK)
            accept();
        else if (id == printerCombo && code == CBN_DROPDOWN)
            listPrinters(chosenPrinter());
        else if ((id == fromField || id == toField) && code == EN_CHANGE && ready)
            CheckRadioButton(dialog, allButton, pagesButton,
                             pagesButton); // typing a number means these pages
    }

    // Checks everything before the first write, so a complaint leaves the request unchanged and
    // the dialog open.
    void accept() {
        const auto number = [&](int id) { return GetDlgItemInt(dialog, id, nullptr, FALSE); };
        // A maximum below the minimum is raised to it: a minimum of 1 and a maximum of 0 allow
        // just page 1.
        const UINT least = request.nMinPage, most = std::max(request.nMaxPage, request.nMinPage);
        const bool pages = checked(pagesButton);
        // An empty field reads as 0, which would pass where the least page is 0, so its text is
        // tested too.
        for (const int id : {int(fromField), int(toField)})
            if (pages && (textOf(id).empty() || number(id) < least || number(id) > most)) {
                complain(id, format(tr(u"Please enter a page from %u to %u."), {least, most}));
                return;
            }
        if (number(copiesField) < 1 || number(copiesField) > 9999) {
            complain(copiesField, tr(u"Please enter a number of copies from 1 to 9999."));
            return;
        }
        if (pages) {
            // Pages typed backwards are put in order: 9 to 4 becomes 4 to 9.
            request.nFromPage = WORD(std::min(number(fromField), number(toField)));
            request.nToPage = WORD(std::max(number(fromField), number(toField)));
        }
        request.nCopies = WORD(number(copiesField));
        // Cleared first, so that choices taken back in the dialog don't linger.
        request.Flags &= ~(PD_SELECTION | PD_PAGENUMS | PD_COLLATE | PD_PRINTTOFILE);
        request.Flags |= (pages ? PD_PAGENUMS : 0) | (checked(selectionButton) ? PD_SELECTION : 0) |
                         (checked(collateBox) ? PD_COLLATE : 0) | (checked(toFileBox) ? PD_PRINTTOFILE : 0);
        settings.dmFields = checked(pageShapeButton) ? 0 : DM_ORIENTATION;
        settings.dmOrientation = checked(landscapeButton) ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
        if (isSet(PD_USEDEVMODECOPIES)) { // the printer makes them, not the program
            settings.dmFields |= DM_COPIES | DM_COLLATE;
            // Three copies become dmCopies 3 and nCopies 1, so that the program doesn't repeat
            // what the printer repeats.
            settings.dmCopies = int16_t(std::exchange(request.nCopies, WORD(1)));
            settings.dmCollate = checked(collateBox);
        }
        printer = chosenPrinter();
        {
            const std::lock_guard guard(lastPrinterLock);
            // The default is remembered as empty, so a later dialog follows a changed default.
            lastPrinter = printer == machine().defaultPrinter ? u"" : printer;
        }
        end(IDOK);
    }

    BOOL deliver() {
        if (printer.empty())
            return !isSet(PD_RETURNDEFAULT); // chosen without any printer: no names and no context
        // The old handles are freed and replaced. `settings` was filled from hDevMode when this
        // object was made, so it can be written to the new block after the old one is gone.
        GlobalFree(request.hDevNames);
        request.hDevNames = printerNames(printer);
        GlobalFree(request.hDevMode);
        request.hDevMode = GlobalAlloc(GHND, sizeof settings);
        *static_cast<DEVMODEW*>(GlobalLock(request.hDevMode)) = settings;
        GlobalUnlock(request.hDevMode);
        if (isSet(PD_RETURNDC))
            request.hDC = CreateDCW(nullptr, printer.c_str(), nullptr, &settings);
        return TRUE;
    }

    PRINTDLGW& request;
    // Initialised from `request`, which therefore has to be declared first.
    DEVMODEW settings = printerSettings(request.hDevMode);
    std::vector<PrinterFact> printers; // as the list has them
    std::u16string printer;
    bool ready = false;
};

} // namespace
} // namespace platform

// A null request gives FALSE.
BOOL PrintDlgW(PRINTDLGW* request) { return request && platform::PrintDialog(*request).run(); }
