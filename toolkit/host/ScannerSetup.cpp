/*
 * Shows a dialog that lists the scanners found, with a simulated one at the end, and stores the
 * person's choice in the ChosenScanner. Two background jobs do the slow work: the search fills
 * `found`, the inquiry fills `answer` and `abilities`. Through the pump, take() notices that a job
 * is done, and only then are its results read. The inquiry replaces the search, so the two never
 * run for the dialog at the same time, and the choice is stored only after the inquiry has
 * succeeded.
 */
#include "toolkit/host/ScannerSetup.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/Static.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/RunPump.h"
#include "toolkit/host/ScanFailures.h"

#include <algorithm>
#include <optional>

using platform::tr;

namespace {

// After so long the notice says that the scanner doesn't answer. The job isn't ended by this; the
// person may go on waiting or cancel.
constexpr DWORD patience = 20000; // milliseconds

class ScannerSetup : platform::SharedDialog {
public:
    explicit ScannerSetup(ChosenScanner& scanner) : scanner(scanner), selected(scanner.device()) {}

    HRESULT show(HWND owner) {
        constexpr DWORD list = LBS_NOTIFY | WS_BORDER | WS_VSCROLL | WS_TABSTOP;
        const Description layout{
            tr(u"Scanner Setup"),
            260,
            130,
            {{IDC_STATIC, WC_STATICW, tr(u"&Scanners:"), SS_LEFT, 7, 7, 246, 8},
             {scannerList, WC_LISTBOXW, u"", list, 7, 18, 246, 66},
             {noticeText, WC_STATICW, u"", SS_LEFT | SS_NOPREFIX, 7, 88, 246, 17},
             {lookButton, WC_BUTTONW, tr(u"&Look Again"), WS_TABSTOP, 7, 109, 95, 14},
             {IDOK, WC_BUTTONW, tr(u"OK"), BS_DEFPUSHBUTTON | WS_TABSTOP, 149, 109, 50, 14},
             {IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 203, 109, 50, 14}}};
        return run(owner, platform::ModalLoop::Kind::Dialog, layout) == IDOK ? S_OK : S_FALSE;
    }

private:
    enum Item { scannerList = 100, noticeText, lookButton };

    HWND begin() override {
        look();
        // Shows the scanner in use and the simulated one at once, before the search has found
        // anything.
        list({});
        return item(scannerList);
    }

    void look() {
        search = inBackground([this](const ScanGoesOn& goesOn) { found = scanner.library->find(goesOn); });
        isListed = false;
        enable(lookButton, false);
        setText(noticeText, tr(u"Looking for scanners..."));
    }

    // The one in use is listed even when it doesn't answer; the simulated one stands at the end.
    void list(std::vector<FoundScanner> found) {
        // place() returns the size of the list for a scanner that isn't in it. With two others
        // found it returns 2, and the one in use becomes the first of three rows.
        if (const auto& used = scanner.device(); used && place(*used, found) == found.size())
            found.insert(found.begin(), *used);
        rows = std::move(found);
        send(scannerList, LB_RESETCONTENT);
        for (const FoundScanner& row : rows) {
            // Two rows labelled A with the names p and q are shown as "A (p)" and "A (q)"; a label
            // that occurs once stands alone.
            const bool isAlone = std::ranges::count(rows, row.label, &FoundScanner::label) == 1;
            addRow(platform::fromUtf8(isAlone ? row.label : row.label + " (" + row.name + ")"));
        }
        addRow(tr(simulatedModel));
        // A selected scanner that is no longer listed gives rows.size(), which is the row of the
        // simulated one. select() then stores the row's own entry, whose name may be newer than
        // the one remembered.
        const size_t row = selected ? place(*selected, rows) : rows.size();
        send(scannerList, LB_SETCURSEL, row);
        select(row);
    }
    // One that was plugged in again may have another name.
    static size_t place(const FoundScanner& scanner, const std::vector<FoundScanner>& all) {
        // The exact match goes first, so that two devices of the same model aren't mixed up while
        // their names still hold.
        auto same = std::ranges::find(all, scanner);
        if (same == all.end())
            same = std::ranges::find(all, scanner.label, &FoundScanner::label);
        return size_t(same - all.begin());
    }
    // The simulated scanner has no entry in `rows`: its index equals their number and becomes
    // "nothing". So does LB_ERR, which is huge as a size_t.
    void select(size_t row) { selected = row < rows.size() ? std::optional(rows[row]) : std::nullopt; }
    void addRow(const std::u16string& text) const {
        send(scannerList, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
    }

    // Both questions take many seconds. A driver that hangs answers nothing, and nobody would know why.
    template <class Question>
    std::unique_ptr<BackgroundJob> inBackground(Question question) {
        // The job outlives this call, so the question is captured by value. What it reports isn't
        // a real percentage but 0, or 1 once `patience` has passed, and isLate() looks for that 1.
        const auto work = [=](const BackgroundJob::Progress& progress) {
            question(
                [&, start = GetTickCount()](int) { return progress(GetTickCount() - start >= patience); });
        };
        return std::make_unique<BackgroundJob>(work, pump.requestFromAnyThread());
    }
    static bool isLate(BackgroundJob* job) { return job && std::ranges::count(job->takePercents(), 1) > 0; }

    void take() {
        if (search && search->isDone()) {
            search = nullptr;
            // Noted first, because list() takes the vector away and may add the scanner in use to
            // its own copy.
            const bool isNobodyThere = found.empty();
            list(std::move(found));
            isListed = true;
            enable(lookButton, true);
            setText(noticeText,
                    isNobodyThere ? tr(u"No scanner was found. Is it switched on and connected?") : u"");
        }
        if (inquiry && inquiry->isDone()) {
            inquiry = nullptr;
            if (SUCCEEDED(answer)) {
                // `selected` surely has a value here: ask() runs only with one, and the list is
                // disabled until the answer has come.
                scanner.choose(*selected, abilities);
                return end(IDOK);
            }
            enableAll(true);
            setText(noticeText, u"");
            // ask() may have dropped a search that wasn't finished, so it starts anew. This
            // follows enableAll(), as look() disables its button again.
            if (!isListed)
                look();
            return complain(scannerList, reasonOfScan(answer));
        }
        if (isLate(search.get()) || isLate(inquiry.get()))
            setText(noticeText, reasonOfScan(SCAN_E_NOANSWER));
    }

    void command(int id, UINT code) override {
        // The selection is read before anything else is decided, so a double click acts on the row
        // that it has just selected.
        if (id == scannerList)
            select(size_t(send(scannerList, LB_GETCURSEL)));
        if (id == IDCANCEL) {
            end(id);
        } else if (id == lookButton) {
            look();
        } else if (id == IDOK || (id == scannerList && code == LBN_DBLCLK)) {
            if (selected)
                return ask();
            // The simulated scanner has no driver to be asked, so the dialog can end at once.
            scanner.chooseSimulated();
            end(IDOK);
        }
    }

    void ask() {
        search = nullptr; // it would keep the scanner busy
        inquiry = inBackground([this](const ScanGoesOn& goesOn) {
            answer = askAbilities(*scanner.library, *selected, goesOn, abilities);
        });
        enableAll(false);
        setText(noticeText, tr(u"Asking the scanner what it can do..."));
    }
    // Cancel is left out on purpose: it must work while a driver hangs.
    void enableAll(bool enabled) const {
        for (const int each : {int(scannerList), int(lookButton), IDOK})
            enable(each, enabled);
    }

    ChosenScanner& scanner;
    std::optional<FoundScanner> selected; // nothing: the simulated one
    std::vector<FoundScanner> rows;       // without that
    std::vector<FoundScanner> found;      // by the search
    bool isListed = false;                // all that there is; a search may have been given up
    ScanAbilities abilities;              // of the selected one
    HRESULT answer = E_FAIL;              // to asking for them
    RunPump pump{[this] { take(); }};
    // Declared last and so destroyed first, while the pump and the members that the jobs write to
    // still exist.
    std::unique_ptr<BackgroundJob> search, inquiry;
};

} // namespace

HRESULT setUpScanner(ChosenScanner& scanner, HWND owner) { return ScannerSetup(scanner).show(owner); }
