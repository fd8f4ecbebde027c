/*
 * Shows the languages with check boxes and returns the numbers of the ticked ones. The constructor
 * fixes which languages are listed and in what order, and from then on a row number is an index
 * into `languages`. begin() fills the list, notified() takes back ticks for languages that can't
 * be read and explains what is missing, and command() collects the ticks on OK. namesOfLanguages
 * also serves callers outside the dialog.
 */
#include "toolkit/framework/dialogs/LanguagesDialog.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/core/Unicode.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/Static.h"
#include "toolkit/kernel/InstalledLanguages.h"

#include <algorithm>

using platform::tr;

namespace HM {
namespace {

// A list view with check boxes uses state image 1 for an empty box and 2 for a ticked one, kept in
// bits 12 to 15: 0x1000 and 0x2000.
constexpr UINT unticked = INDEXTOSTATEIMAGEMASK(1), ticked = INDEXTOSTATEIMAGEMASK(2);

class LanguagesDialog : platform::SharedDialog {
public:
    LanguagesDialog(const std::vector<int>& chosen, bool mayBeNone)
        : languages(inOrder(chosen)), chosen(chosen), mayBeNone(mayBeNone) {}

    std::optional<std::vector<int>> show(HWND owner) {
        const DWORD list =
            LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS | LVS_NOSORTHEADER | WS_BORDER | WS_TABSTOP;
        const Description layout{
            tr(u"Recognition Languages"),
            320,
            240,
            {{IDC_STATIC, WC_STATICW, tr(u"&Languages of the pages:"), SS_LEFT, 7, 7, 306, 8},
             {languageList, WC_LISTVIEWW, u"", list, 7, 18, 306, 155},
             {noticeText, WC_STATICW, u"", SS_LEFT | SS_NOPREFIX, 7, 178, 306, 36},
             {IDOK, WC_BUTTONW, tr(u"OK"), BS_DEFPUSHBUTTON | WS_TABSTOP, 209, 219, 50, 14},
             {IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 263, 219, 50, 14}}};
        // `chosen` holds the new numbers only after OK, so any other ending returns nothing and
        // the caller keeps its own list.
        return run(owner, platform::ModalLoop::Kind::Dialog, layout) == IDOK ? std::optional(chosen)
                                                                             : std::nullopt;
    }

private:
    enum Item { languageList = 100, noticeText };

    // Those that can be read come first, each group by its names.
    std::vector<int> inOrder(const std::vector<int>& needed) const {
        std::vector<int> order;
        // A language without reader data is left out unless the caller already has it chosen; then
        // it is listed, so the user can see it and untick it.
        for (int language = 0; language < LANGUAGE_COUNT; ++language)
            if (*KernelFindLanguage(language)->readerData || std::ranges::count(needed, language))
                order.push_back(language);
        // Two readable languages, or two unreadable ones, are compared by translated name;
        // otherwise the readable one wins.
        std::ranges::sort(order, [&](int one, int other) {
            const bool canRead = installed.canRead(one);
            return canRead != installed.canRead(other)
                       ? canRead
                       : platform::collateNoCase(namesOfLanguages({one}), namesOfLanguages({other})) < 0;
        });
        return order;
    }

    HWND begin() override {
        RECT area;
        GetClientRect(item(languageList), &area);
        // The width of the scroll bar is set aside at once, so the columns still fit when it
        // appears. With 500 pixels and a bar of 17, room is 483 and the columns get 193 and 290.
        const int room = area.right - GetSystemMetrics(SM_CXVSCROLL), names = room * 2 / 5;
        addColumn(0, tr(u"Language"), names);
        addColumn(1, tr(u"Missing packages"), room - names);
        // Must come before the rows, because tick() relies on the state images that this style
        // creates.
        send(languageList, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
        for (int row = 0; row < int(languages.size()); ++row)
            addRow(row, languages[size_t(row)]);
        // Filling the list sends change notifications of its own. Until this is set notified()
        // ignores them, so a chosen language that can't be read keeps its tick when the dialog
        // opens.
        filled = true;
        return item(languageList);
    }

    void addColumn(int index, const char16_t* title, int width) const {
        LVCOLUMNW column{.mask = LVCF_TEXT | LVCF_WIDTH, .cx = width, .pszText = const_cast<WCHAR*>(title)};
        send(languageList, LVM_INSERTCOLUMNW, WPARAM(index), reinterpret_cast<LPARAM>(&column));
    }

    void addRow(int row, int language) const {
        std::u16string name = namesOfLanguages({language}), packages;
        // With data and dictionary both missing the cell reads "one, two"; with neither missing it
        // stays empty.
        for (const std::string& package :
             {installed.missingData(language), installed.missingDictionary(language)})
            if (!package.empty())
                packages += (packages.empty() ? u"" : u", ") + platform::widen(package);
        LVITEMW entry{.mask = LVIF_TEXT, .iItem = row, .pszText = name.data()};
        send(languageList, LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&entry));
        // LVM_INSERTITEM creates only the first column, so the second needs a call of its own.
        entry = {.mask = LVIF_TEXT, .iItem = row, .iSubItem = 1, .pszText = packages.data()};
        send(languageList, LVM_SETITEMW, 0, reinterpret_cast<LPARAM>(&entry));
        tick(row, std::ranges::count(chosen, language) > 0);
    }

    void tick(int row, bool on) const {
        // The mask limits the change to the check box and leaves selection and focus alone.
        LVITEMW state{.state = on ? ticked : unticked, .stateMask = LVIS_STATEIMAGEMASK};
        send(languageList, LVM_SETITEMSTATE, WPARAM(row), reinterpret_cast<LPARAM>(&state));
    }
    bool isTicked(int row) const {
        return send(languageList, LVM_GETITEMSTATE, WPARAM(row), LVIS_STATEIMAGEMASK) == LRESULT(ticked);
    }

    // What can't be read can't be chosen; the line below the list says why.
    void notified(const NMHDR& notification) override {
        if (!filled || notification.code != LVN_ITEMCHANGED)
            return;
        const auto& change = reinterpret_cast<const NMLISTVIEW&>(notification);
        const int language = languages[size_t(change.iItem)];
        // A tick changes the state from 0x1000 to 0x2000, so the bit 0x2000 is new. A mere
        // selection change leaves no new bit there and isn't taken for a tick.
        const bool isNewlyTicked = (change.uNewState & ~change.uOldState & ticked) && isTicked(change.iItem);
        // tick() causes another notification from within this one. Its new state is 0x1000, which
        // isn't a new tick, so the nesting ends there.
        if (isNewlyTicked && !installed.canRead(language))
            tick(change.iItem, false);
        // Written for any change of a row, so selecting a language is enough to read what it
        // lacks.
        const std::u16string data = installed.dataNotice(language),
                             dictionary = installed.dictionaryNotice(language);
        setText(noticeText,
                data.empty() || dictionary.empty() ? data + dictionary : data + u"\n" + dictionary);
    }

    void command(int id, UINT code) override {
        if (id == IDCANCEL)
            return end(id);
        if (id != IDOK)
            return;
        // Overwriting `chosen` before the check is harmless to the caller: if the dialog stays
        // open and is then cancelled, show() returns nothing.
        chosen.clear();
        for (int row = 0; row < int(languages.size()); ++row)
            if (isTicked(row))
                chosen.push_back(languages[size_t(row)]);
        if (chosen.empty() && !mayBeNone)
            return complain(languageList, tr(u"Please choose at least one language."));
        // The rows stand in order of names; callers get ascending language numbers.
        std::ranges::sort(chosen);
        end(id);
    }

    // Must stay declared before `languages`: members are initialised in this order, and inOrder()
    // asks `installed` while it builds the rows.
    const InstalledLanguages installed;
    const std::vector<int> languages; // of the rows
    std::vector<int> chosen;
    const bool mayBeNone;
    bool filled = false;
};

} // namespace

std::optional<std::vector<int>> chooseLanguages(HWND owner, const std::vector<int>& chosen, bool mayBeNone) {
    return LanguagesDialog(chosen, mayBeNone).show(owner);
}

std::u16string namesOfLanguages(const std::vector<int>& languages) {
    std::u16string names;
    // Numbers that the kernel doesn't know are passed over, and an empty list gives an empty text.
    for (const int language : languages)
        if (const KernelLanguage* const row = KernelFindLanguage(language))
            names += (names.empty() ? u"" : u", ") + std::u16string(tr(row->name));
    return names;
}

} // namespace HM
