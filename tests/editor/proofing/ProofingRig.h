// The editor control with the proofreading dialog open, as a host starts it: through a workflow step.
#pragma once

#include "editor/proofing/ResourceIds.h"
#include "tests/ScratchFolder.h"
#include "tests/editor/HostedTec.h"
#include "toolkit/engine/LLEProofing.h"

using Texts = std::vector<std::u16string>;

// Drives the proofreading dialog by robot input and reads back what it and the editor show. A test
// opens its pages, start() runs the workflow command, and the helpers then look the dialog up
// afresh by its title, so no handle is kept that could outlive it. Words and letters are read from
// the editor, the context line from the dialog.
struct ProofingTest : TecTest {
    ProofingTest() {
        tec.control->put_EnableProofReadDoneDialog(VARIANT_FALSE);
        tec.control->put_EnableNondictWordMarking(VARIANT_FALSE);
        tec.control->put_EnableSkillgraft(VARIANT_FALSE);
    }

    void start() {
        tec.run(TEC_CMD_PROOFREADDLG);
        robot.idle();
    }
    void proofread(std::initializer_list<std::u16string> pages) {
        open(pages);
        start();
    }

    // Null when the dialog is not shown.
    Seen dialog() const {
        for (const Seen window : robot.windows())
            if (window.text().starts_with(u"Proofreader"))
                return window;
        return HWND();
    }
    bool isOpen() const { return HWND(dialog()) != nullptr; }
    Seen item(int id) const { return dialog().item(id); }
    void press(int id) {
        // A failed assertion leaves just this method; the calling test runs on, so a later
        // mismatch may be a mere consequence.
        ASSERT_TRUE(isOpen());
        ASSERT_TRUE(item(id).enabled()) << id;
        robot.click(item(id));
        robot.idle();
    }
    // The bracketed text keeps a closed dialog from passing for an empty selection.
    std::u16string word() const { return isOpen() ? tec.selection() : u"(closed)"; }
    std::u16string line() const { return item(IDC_PROOF_CONTEXT).text(); }
    // Types over the first `former` in the line; without a text it deletes it.
    void edit(const std::u16string& former, const std::u16string& text) {
        const size_t start = line().find(former);
        ASSERT_NE(start, std::u16string::npos);
        // The end is exclusive: "cat" found at 4 selects 4 to 7.
        SendMessageW(item(IDC_PROOF_CONTEXT), EM_SETSEL, start, LPARAM(start + former.size()));
        text.empty() ? robot.key(VK_DELETE) : robot.type(text);
    }
    LLELetterArray letters() const {
        LLELetterArray result;
        tec.editorView().GetLLEDocument().GetPageLetters(0, int(tec.text().size()), result);
        return result;
    }
    int suspects() const { return tec.editorView().GetProofing()->GetSuspectWordCount(); }

    ScratchFolder folder;
};
