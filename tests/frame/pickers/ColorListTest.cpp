// The colours of a control, edited in a list with two pickers.
#include "frame/pickers/ColorListCtrl.h"
#include "frame/text/HLEColors.h"
#include "platform/mfc/Dialog.h"
#include "tests/frame/Inside.h"

#include <map>

using namespace platform;

namespace {

// The coloured control; notes what is written.
struct Palette : IColorCallback {
    // The own colour is kept while the property is automatic; whenAutomatic is what it then looks
    // like.
    struct Entry {
        COLORREF colour, whenAutomatic;
        BOOL automatic;
    };
    std::map<LONG, Entry> entries = {{1, {RGB(255, 0, 0), RGB(9, 9, 9), FALSE}},
                                     {2, {RGB(0, 255, 0), RGB(200, 230, 255), TRUE}},
                                     {3, {RGB(0, 0, 255), RGB(7, 7, 7), FALSE}}};
    std::string log;

    // An id that is not in the map gives FALSE and leaves the output alone, which is how property
    // 99 becomes unreadable.
    BOOL GetColor(LONG id, COLORREF* colour) override {
        if (const auto entry = entries.find(id); entry != entries.end())
            return *colour = entry->second.colour, TRUE;
        return FALSE;
    }
    // Unlike the readers, the writers use at, which throws for an unknown id, so a write to
    // property 99 or -1 cannot pass unnoticed.
    BOOL SetColor(LONG id, COLORREF colour) override {
        log += "set " + std::to_string(id) + " ";
        entries.at(id).colour = colour;
        return TRUE;
    }
    BOOL IsAutoColor(LONG id, BOOL* automatic) override {
        if (const auto entry = entries.find(id); entry != entries.end())
            return *automatic = entry->second.automatic, TRUE;
        return FALSE;
    }
    // The flag changes alone, so a property that becomes automatic still has its own colour behind
    // it.
    BOOL ResetAutoColor(LONG id, BOOL automatic) override {
        log += (automatic ? "auto " : "own ") + std::to_string(id) + " ";
        entries.at(id).automatic = automatic;
        return TRUE;
    }
    BOOL GetAutoColor(LONG id, COLORREF* colour) override {
        return *colour = entries.at(id).whenAutomatic, TRUE;
    }
};

struct ColorDialog : CDialog {
    CColorListCtrl list;
    CColorPropertCombobox first, second;
    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Control(exchange, 201, list);
        DDX_Control(exchange, 203, first);
        DDX_Control(exchange, 205, second);
    }
};

class ColorList : public InsideLibrary {
protected:
    ColorList() {
        open(dialog, 200);
        dialog.list.InsertColumn(0, u"", LVCFMT_LEFT, 145);
        dialog.list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
        // The list refuses rows before it knows its labels, pickers and callback, so these have to
        // be connected before the first add.
        EXPECT_FALSE(dialog.list.AddColorItem(u"Too early", u"", u"", 1, -1, 3));
        dialog.list.m_hwndLabelClr1 = *dialog.GetDlgItem(202);
        dialog.list.m_hwndLabelClr2 = *dialog.GetDlgItem(204);
        dialog.list.m_pComboClr1 = &dialog.first;
        dialog.list.m_pComboClr2 = &dialog.second;
        dialog.list.m_pColorCallback = &palette;
        // Each picker gets a pointer back to the list, since a choice in it has to change the
        // property of the selected row.
        for (CColorPropertCombobox* const picker : {&dialog.first, &dialog.second}) {
            picker->m_pColorList = &dialog.list;
            picker->Fill(TRUE, TRUE);
        }
        // The numbers are the two properties and the state. State 3 enables both pickers, 1 the
        // first and 0 neither. Property 99 cannot be read, so its picker stays disabled in spite
        // of state 3.
        add(u"Station", 1, 2, 3);
        add(u"Selected station", 2, 3, 3);
        add(u"Frame", 1, -1, 1);
        add(u"Fixed", 3, 1, 0);
        add(u"Unreadable", 99, 3, 3);
        EXPECT_EQ(dialog.list.GetItemCount(), 5);
    }
    void add(LPCWSTR title, LONG first, LONG second, DWORD state) {
        EXPECT_TRUE(dialog.list.AddColorItem(title, u"Line:", u"Ground:", first, second, state));
    }
    Seen item(int id) { return Seen(dialog).item(id); }
    void select(std::u16string_view row) { robot.click(item(201).row(row)); }
    // Empties the log as it returns it, so each call reports what was written since the previous
    // one.
    std::string written() {
        EXPECT_TRUE(dialog.list.SaveColorItems());
        return std::exchange(palette.log, {});
    }

    // Declared before the dialog so that it is destroyed after it, because the list keeps a
    // pointer to it.
    Palette palette;
    ColorDialog dialog;
};

} // namespace

TEST_F(ColorList, PickersShowTheSelectedRow) {
    // No row has been clicked yet: the first one added is selected by itself.
    EXPECT_EQ(item(202).text(), u"Line:");
    EXPECT_EQ(GetComboSelItemData(dialog.first), int(RGB(255, 0, 0)));
    // Property 2 is automatic, so the picker has the automatic entry and not the green stored for
    // it.
    EXPECT_EQ(COLORREF(GetComboSelItemData(dialog.second)), HLE_AUTO_TEXT);
    robot.idle();
    Robot::save(*Seen(dialog).picture(), "colour-list");
    EXPECT_EQ(item(205).pixel(12, 10), RGB(200, 230, 255)); // what automatic means for this property

    // The walk ends on Station again, which shows that pickers disabled by the rows before are
    // enabled once more.
    const struct {
        const char16_t* row;
        bool first, second;
    } rows[] = {{u"Selected station", true, true},
                {u"Frame", true, false},
                {u"Fixed", false, false},
                {u"Unreadable", false, true},
                {u"Station", true, true}};
    for (const auto& row : rows) {
        select(row.row);
        EXPECT_EQ(item(203).enabled(), row.first) << toUtf8(row.row);
        EXPECT_EQ(item(202).enabled(), row.first);
        EXPECT_EQ(item(205).enabled(), row.second) << toUtf8(row.row);
        if (row.row == std::u16string_view(u"Unreadable"))
            Robot::save(*Seen(dialog).picture(), "colour-list-missing");
    }
}

TEST_F(ColorList, ChoicesHoldForEveryRowWithThatProperty) {
    EXPECT_EQ(written(), "");
    robot.choose(item(205), u"Gold"); // property 2, which was automatic
    // Property 2 is the second of Station and the first of this row, so the new colour must show
    // here before anything is saved.
    select(u"Selected station");
    EXPECT_EQ(GetComboSelItemData(dialog.first), int(RGB(255, 204, 0)));
    EXPECT_EQ(palette.log, "");
    // Leaving automatic takes two writes, first the flag and then the colour.
    EXPECT_EQ(written(), "own 2 set 2 ");
    EXPECT_EQ(palette.entries[2].colour, RGB(255, 204, 0));

    // The selected row has property 3 as its second. Only the flag is written, with no set, so the
    // blue survives.
    robot.choose(item(205), u"Automatic"); // property 3 keeps its own colour behind it
    EXPECT_EQ(written(), "auto 3 ");
    EXPECT_EQ(palette.entries[3].colour, RGB(0, 0, 255));

    // The colour dialog runs inside choose, so the key that closes it has to be queued first.
    robot.next(Robot::Colour, [&] { robot.key(VK_ESCAPE); });
    robot.choose(item(205), u"Other Color...");
    EXPECT_EQ(written(), "");
}

TEST_F(ColorList, DefaultsAreWrittenAtOnce) {
    // This goes straight to the callback without SaveColorItems, so the save further down has
    // nothing left to write.
    dialog.list.SetAllToDefaults();
    for (const auto& [id, entry] : palette.entries)
        EXPECT_TRUE(entry.automatic) << id;
    EXPECT_EQ(COLORREF(GetComboSelItemData(dialog.first)), HLE_AUTO_TEXT);
    palette.log.clear();
    EXPECT_EQ(written(), "");
}
