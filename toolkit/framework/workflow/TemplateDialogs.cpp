/*
 * Leads the user through making or finding a template file. The four public functions pick a
 * TemplateKind, which supplies the titles and file filter, and pass it to create or browse with
 * the function that writes or reads that kind. Both helpers ask for a path, try the file at once
 * and complain if that fails, so a path that comes back belongs to a file that was just written or
 * read. Making an enhancement template first shows a small dialog with its options.
 */
#include "toolkit/framework/workflow/TemplateDialogs.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/CommonDialog.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Static.h"
#include "toolkit/framework/workflow/FileDialogs.h"

namespace HM {
namespace {

using platform::tr;
using platform::translatable;

// The texts are English and go through tr only when they are shown. The extension includes its
// dot.
struct TemplateKind {
    const char16_t *title, *files, *extension;
};
constexpr TemplateKind zones{translatable(u"Zone Template"), translatable(u"Zone templates"),
                             ZONETEMPLATE_EXTENSION};
constexpr TemplateKind enhancement{translatable(u"Enhancement Template"),
                                   translatable(u"Enhancement templates"), ENHANCEMENT_EXTENSION};

void complain(HWND owner, const TemplateKind& kind, const std::u16string& text) {
    MessageBoxW(owner, text.c_str(), tr(kind.title), MB_OK | MB_ICONEXCLAMATION);
}

// For zones the filter becomes "Zone templates (*.zon)|*.zon|", and the default extension is
// "zon": adding 1 to the pointer skips the dot. The result is empty when no file was chosen.
std::u16string askFor(HWND owner, const TemplateKind& kind, const std::u16string& folder, bool saving) {
    FileQuestion question{
        .owner = owner,
        .saving = saving,
        .title = tr(kind.title),
        .filter = platform::format(u"%s (*%s)|*%s|", {tr(kind.files), kind.extension, kind.extension}),
        .folder = folder,
        .extension = kind.extension + 1};
    question.flags = OFN_NOCHANGEDIR; // the next dialog for documents must not start here
    return askForFile(question);
}

// An empty path returns before write is called, so a user who chooses no file gets no message.
// Only a failed write leads to one.
std::u16string create(HWND owner, const TemplateKind& kind, const std::u16string& folder, auto write) {
    const std::u16string path = askFor(owner, kind, folder, true);
    if (path.empty() || write(path))
        return path;
    complain(owner, kind,
             tr(u"The template could not be written. Check that its folder is not write-protected or full."));
    return {};
}

// Reads the template only to prove that it can be read; the contents are dropped and the caller
// gets the path.
std::u16string browse(HWND owner, const TemplateKind& kind, const std::u16string& folder, auto read) {
    const std::u16string path = askFor(owner, kind, folder, false);
    if (path.empty() || read(path))
        return path;
    complain(owner, kind, unreadableTemplateText(path));
    return {};
}

// Asks which cleaning steps a template shall contain. The check boxes, their labels and the flags
// they set all come from the options table, so the three stay in step.
class CleaningDialog : platform::SharedDialog {
public:
    std::optional<Cleaning> show(HWND owner) {
        Description layout{
            tr(enhancement.title),
            190,
            90,
            {{IDC_STATIC, WC_STATICW, tr(u"What is done to each picture:"), SS_LEFT, 7, 7, 176, 8}}};
        // The boxes get the ids 100, 101 and 102 and stand at 22, 35 and 48. The last ends at 58,
        // above the buttons at 69; a fourth would end at 71 and overlap them, so the buttons and
        // the height of 90 would have to move too.
        for (int i = 0; i < int(std::size(options)); ++i)
            layout.rows.push_back({firstOption + i, WC_BUTTONW, tr(options[i].label),
                                   BS_AUTOCHECKBOX | WS_TABSTOP, 14, 22 + 13 * i, 169, 10});
        layout.rows.push_back({IDOK, WC_BUTTONW, tr(u"OK"), BS_DEFPUSHBUTTON | WS_TABSTOP, 79, 69, 50, 14});
        layout.rows.push_back({IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 133, 69, 50, 14});
        return run(owner, platform::ModalLoop::Kind::Dialog, layout) == IDOK ? std::optional(cleaning)
                                                                             : std::nullopt;
    }

private:
    // Well clear of IDOK and IDCANCEL, which are 1 and 2, so that command can tell the boxes from
    // the buttons.
    static constexpr int firstOption = 100;
    static constexpr struct {
        const char16_t* label;
        bool Cleaning::*flag;
    } options[] = {{translatable(u"&Straighten the page"), &Cleaning::straighten},
                   {translatable(u"&Whiten the paper"), &Cleaning::whitenPaper},
                   {translatable(u"&Remove specks"), &Cleaning::removeSpecks}};

    HWND begin() override {
        // Numbers the boxes in the order of the table, just as show and command do; all three must
        // count alike.
        for (int id = firstOption; const auto& option : options)
            CheckDlgButton(dialog, id++, cleaning.*option.flag);
        return item(firstOption);
    }
    void command(int id, UINT code) override {
        // Clicks on the check boxes end here: BS_AUTOCHECKBOX makes them change their own state.
        if (id != IDOK && id != IDCANCEL)
            return;
        // The boxes are read on Cancel too, which does no harm because show then returns nothing.
        for (int box = firstOption; const auto& option : options)
            cleaning.*option.flag = checked(box++);
        end(id);
    }

    // Its default values decide which boxes are ticked at first.
    Cleaning cleaning;
};

} // namespace

std::u16string createZoneTemplate(HWND owner, const std::u16string& folder, const store::PageRef& page) {
    // The null test must come first, as the page is dereferenced after it.
    if (!page || page->zones->order.empty()) {
        complain(owner, zones,
                 tr(u"A template is made from the zones of the current page. Please draw them first."));
        return {};
    }
    return create(owner, zones, folder,
                  [&](const std::u16string& path) { return writeZoneTemplate(path, *page); });
}

std::u16string createEnhancementTemplate(HWND owner, const std::u16string& folder) {
    const std::optional<Cleaning> cleaning = CleaningDialog().show(owner);
    // Dereferences the optional only when it is called, and create is reached only if the user
    // pressed OK.
    const auto write = [&](const std::u16string& path) { return writeEnhancementTemplate(path, *cleaning); };
    return cleaning ? create(owner, enhancement, folder, write) : u"";
}

std::u16string browseForZoneTemplate(HWND owner, const std::u16string& folder) {
    return browse(owner, zones, folder, readZoneTemplate);
}

std::u16string browseForEnhancementTemplate(HWND owner, const std::u16string& folder) {
    return browse(owner, enhancement, folder, readEnhancementTemplate);
}

std::u16string unreadableTemplateText(const std::u16string& path) {
    return platform::format(tr(u"The template %s is missing or damaged."), {platform::fileName(path)});
}

} // namespace HM
