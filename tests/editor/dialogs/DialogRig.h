// An editing view, and the hands with which a person works in its dialogs.
#pragma once

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"
#include "frame/text/HLEMeasure.h"
#include "tests/editor/view/ViewRig.h"
#include "toolkit/kernel/PageDraft.h"

class DialogTest : public ViewTest {
public:
    using ViewTest::expectMessage;
    using ViewTest::robot;

    // Two paragraphs with lengths that no field shows exactly, a table and a picture. "quick" is selected.
    void openPage() {
        PageDraft draft;
        draft.text({1000, 1000, 9000, 3000}, u"The quick fox\nThe lazy dog");
        draft.table({1000, 4000, 9000, 6000}, {{u"north", u"east"}, {u"west", u"south"}}, {});
        draft.picture({1000, 7000, 4000, 9000});
        open({draft.finish()}, HLE_VIEW_FACSIVIEW);
        view->SetMeasurementUnit(HLE_INCHES);
        select(u"quick");
        view->SetParaFormat({.mask = LLE_PARA_LEFT | LLE_PARA_FIRSTLINE | LLE_PARA_TABS,
                             .firstLine = -333,
                             .left = 1001,
                             .tabs = {{1999, LLE_TAB_RIGHT, LLE_LEADER_THICKLINE}}});
        engine().EmptyUndoRedoBuffer();
    }
    void select(const char16_t* first, const char16_t* last = nullptr) {
        const CString all = view->GetPageText();
        last = last ? last : first;
        view->SetSelectionByTextPos(all.Find(first), all.Find(last) + lstrlen(last), TRUE);
        robot.idle();
    }
    const LLEContext& context() { return view->GetSelection()->GetContext(); }

    // The dialog must be closed when `work` ends.
    void inDialog(UINT command, std::function<void(Seen)> work) {
        robot.next(Robot::Dialog, work);
        run(command);
    }
    // A sheet has a control once on each page: this is the one that can be seen.
    static Seen shownItem(Seen dialog, int id) {
        const HWND page = HWND(SendMessage(dialog, PSM_GETCURRENTPAGEHWND, 0, 0));
        return page && GetDlgItem(page, id) ? GetDlgItem(page, id) : HWND(dialog.item(id));
    }
    void click(Seen dialog, int id) { robot.click(shownItem(dialog, id)); }
    void clickPicture(Seen dialog, int id) { robot.click(shownItem(dialog, id).at(12, 22)); }
    void turnTo(Seen sheet, int page) { robot.click(sheet.item(AFX_IDC_TAB_CONTROL).row(page)); }
    void enter(Seen dialog, int id, std::u16string_view text) {
        robot.click(shownItem(dialog, id).at(4, 8));
        robot.key(VK_HOME);
        robot.key(VK_END, {VK_SHIFT});
        text.empty() ? robot.key(VK_DELETE) : robot.type(text);
    }
    void spinUp(Seen dialog, int id) { robot.click(shownItem(dialog, id).at(5, 3)); }
    static void picture(Seen window, const std::string& name) {
        Robot::save(*window.picture(), "dialog-" + name);
    }
};
