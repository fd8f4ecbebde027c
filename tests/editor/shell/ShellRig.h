// What the tests of the shell view need beyond the hosted editor: workflows, files and message boxes.
#pragma once

#include "editor/view/CommandIds.h"
#include "tests/editor/HostedTec.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/framework/DocumentFiles.h"

// Base of the shell tests. The document comes from TecTest and exists before the rig and the model
// reference that are made from it. Since message boxes are modal, expectMessage() has to be called
// before the action that opens one; said() then searches what was collected.
struct ShellTest : TecTest {
    WorkflowRig rig{document.application, document.host};
    HM::DocumentModel& model = document.model();
    std::string message;

    bool has(int page, LONG state) const { return document[page].state & state; }
    void addUnrecognisedPage() { rig.addPage(u"not read yet"); }
    void command(UINT id) const { SendMessageW(tec.frame(), WM_COMMAND, id, 0); } // one that hosts don't know

    void run(LONG step, const std::u16string& output = {}, LPCWSTR converter = nullptr) {
        ASSERT_EQ(rig.handler->SelectStep(step, nullptr, nullptr), S_OK);
        // Without an output name the rig's output stays as it is.
        if (!output.empty())
            rig.handler->SetOutput(CComBSTR(rig.folder.file(output).c_str()), CComBSTR(converter));
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        robot.idle();
    }
    static std::u16string textInFile(const std::u16string& file, int page) {
        // Opens the file in a document of its own, so the one under test is not touched; a file
        // that does not open gives "damaged".
        const RecognisedDocument other;
        return HM::openDocument(other.model(), file) == S_OK ? other.text(page) : u"damaged";
    }
    static void usePrinter(platform::PrinterFact::Failure failure = {}) {
        platform::changeMachine([=](platform::Machine& machine) {
            // Replaces all printers by this one.
            machine.printers = {
                {.name = u"Laser", .dpi = 100, .paper = {850, 1100}, .margin = {10, 10}, .failure = failure}};
            machine.defaultPrinter = u"Laser";
        });
    }

    // Closes the next message box and remembers its text.
    void expectMessage() {
        robot.next(Robot::MessageBox, [this](Seen box) {
            // Adds the text of each child window, and successive boxes pile up in message until a
            // test clears it.
            for (HWND child = GetWindow(box, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
                message += platform::toUtf8(Seen(child).text());
            robot.key(VK_RETURN);
        });
    }
    bool said(const std::string& part) const { return message.find(part) != message.npos; }
    void snapshot(const std::string& name) const { Robot::save(*robot.picture(), name); }
};
