// Opens every dialog of the running sample in every language, as a person or a host does, and fails on a text
// that is cut off (see DialogTour.h). A dialog template that no row of the table reaches fails it too.
#include "controls/auxiliary/AuxiliaryTypes.h"
#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/scanner/SpcTypes.h"
#include "controls/workflow/bar/BarItems.h"
#include "controls/workflow/bar/ResourceIds.h"
#include "editor/control/TecTypes.h"
#include "editor/proofing/ResourceIds.h"
#include "editor/shell/EditorViewIds.h"
#include "editor/shell/FrameResourceIds.h"
#include "editor/view/CommandIds.h"
#include "frame/control/ResourceIds.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/DialogOrigin.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Frame.h"
#include "platform/mfc/View.h"
#include "platform/user/Resource.h"
#include "sample/Dialogs.h"
#include "sample/Menus.h"
#include "tests/editor/RecognisedDocument.h"
#include "tests/resources/CutTexts.h"
#include "tests/sample/DialogTour.h"
#include "tests/sample/SampleRig.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/framework/workflow/AssistantDialog.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/Converter.h"
#include "toolkit/host/Engine.h"

namespace {

using enum Place;

// The document's pages. On those from TablePage on, one element covers the middle.
enum Page { SuspectsPage, TrainingPage, SecondTrainingPage, TablePage, PicturePage, RulePage, FormPage };

// Changes only the first paragraph of the first box, so the page needs at least one of both. The
// paragraph is copied before its letters change, and the page passed in keeps its own.
store::TextRef misread(const store::PageText& page) {
    auto read = std::make_shared<store::PageText>(page);
    read->body = engine::changed(*page.body, [](store::TextNode& body) {
        body.children[0] = engine::changed(*body.children[0], [](store::TextNode& box) {
            const auto paragraph = std::make_shared<store::Paragraph>(*box.paragraphs[0]);
            // In "gulls, a big dog" three letters match, which gives "9ulls, a bi9 do9". The first
            // of them stands at position 0, where train() selects it.
            for (LLELetter& letter : paragraph->letters)
                if (letter.unit == u'g') {
                    letter.unit = u'9';
                    letter.confidence = LLE_DOUBT_MOST;
                }
            box.paragraphs[0] = paragraph;
        });
    });
    return read;
}

// The additions have to follow the enum Page, whose values serve as page indices: suspects 0,
// training 1 and 2, table 3, picture 4, rule 5, form 6. A page added after the form would shift
// the indices that proofread() and useProofBar() count on.
void addPages(const RecognisedDocument& document) {
    document.add(u"A *qnick and bruwn f~x ju^mps over *tbe dog");
    for (const Page page : {TrainingPage, SecondTrainingPage}) {
        PageDraft draft({4000, 1500});
        draft.text({300, 300, 3700, 1200}, u"gulls, a big dog", {12, false, false, u"Arial"});
        document.add(*draft.finish(), 300);
        document[page].text = misread(*document[page].text);
    }
    // The sheet is square because middle() takes half the view's width for both directions. Its
    // centre, 3000, 3000, lies inside most and inside the rule, which runs from 2950 to 3050.
    constexpr SIZE sheet{6000, 6000};
    constexpr RECT most{300, 300, 5700, 5700};
    PageDraft table(sheet), picture(sheet), rule(sheet);
    table.table(most, {{u"one cell"}}, {});
    picture.picture(most);
    rule.rule({300, 2950, 5700, 3050});
    for (const PageDraft* draft : {&table, &picture, &rule})
        document.add(*draft->finish(), 50);
    store::PageText form = *PageDraft(sheet).finish();
    form.body = engine::changed(*form.body, [&](store::TextNode& body) {
        body.children = {engine::newNode({}, store::LayoutKind::Form, most, store::FormKind::Form)};
    });
    document.add(form, 50);
}

bool isStepName(std::u16string_view text) {
    return std::ranges::any_of(HM::stepTypes(),
                               [&](const auto& type) { return text == platform::tr(type.name); });
}

// Tells the tour which cut texts to accept. The dialog decides first, and its cases return at
// once, so the general rules at the end do not apply there: in IDD_WBC_RESULTS "/tmp/a.png" is not
// accepted, while in a dialog without a case it is.
bool mayBeCut(const platform::DrawnText& drawn) {
    switch (platform::templateIdOf(GetParent(drawn.window))) {
    // These columns have fixed widths. A tip shows the whole text of a cell.
    case IDD_TEC_TOOLTIPS:
    case IDD_IVC_TOOLTIPS:
        return drawn.text.starts_with(u"TEC_") || drawn.text.starts_with(u"IVC_"); // names of constants
    case IDD_WBC_RESULTS:
        return isStepName(drawn.text);
    case IDD_EDITWITH:
        return GetDlgCtrlID(drawn.window) == IDC_EDITWITH_LIST; // the machine's programs
    }
    const bool isPath = drawn.text.starts_with(u'/');
    const bool isScrolledAway =
        !drawn.missing && isOfClass(drawn.window, u"WorkflowView"); // has no scroll bar
    return isPath || isScrolledAway;
}

// The rows of the table share this object, its window and its document for a whole language, so
// what one row leaves behind, such as an added page or a changed selection, is there for the next.
// Another language gets a new object.
struct EveryDialog : SampleRig, testing::WithParamInterface<UILanguage> {
    // The members below exist already when this body runs. The language is set before open(), so
    // the window is created in it rather than switched to it, and the editor can be asked for only
    // once open() has made it.
    EveryDialog() {
        std::filesystem::current_path(folder.path()); // where file dialogs start
        tour.mayBeCut = mayBeCut;
        addPages(document);
        document.goTo(SuspectsPage);
        session.SetLanguage(GetParam().id);
        open();
        editor()->put_EnableNondictWordMarking(VARIANT_TRUE);
    }

    // For the editor's commands that only its own bars and menus offer.
    void runInEditor(UINT command) {
        // A modal dialog runs inside this call, which returns only after the dialog has closed. A
        // handler for it must therefore be given to the robot beforehand.
        SendMessageW(editorView(), WM_COMMAND, command, 0);
        robot.idle();
    }
    CComPtr<ITec> editor() { return control<ITec>(Text); }
    Seen editorView() { return pane(Text).item(AFX_IDW_PANE_FIRST); }
    Seen pageList() { return pane(PageList).child(u"SysListView32"); }

    void select(Page page, LONG start, LONG length) {
        document.goTo(page);
        robot.idle();
        SetFocus(editorView());
        editor()->put_SelStart(start);
        editor()->put_SelLength(length);
        robot.idle();
    }
    // The middle of the page, or that many pixels beside it.
    platform::Spot middle(int dx = 0, int dy = 0) {
        // In a view 600 pixels wide this is 300, and middle(-88, -20) is the spot 212, 280,
        // however high the view is.
        const int half = editorView().size().cx / 2; // the page is square and as wide as the view
        return editorView().at(half + dx, half + dy);
    }
    void clickElement(Page page) {
        document.goTo(page);
        robot.idle();
        robot.click(middle());
    }

    template <class Interface>
    CComPtr<Interface> create(REFCLSID clsid) {
        CComPtr<Interface> created;
        created.CoCreateInstance(clsid);
        return created;
    }
    LONG_PTR owner() { return reinterpret_cast<LONG_PTR>(window->m_hWnd); }

    // Explores and closes the modeless windows.
    void visitFloatingWindows() {
        // Gives windows that a command has only asked for the time to appear. The main window and
        // windows without a title are passed over; the others are explored while they are still
        // open, then dismissed.
        robot.idle();
        for (const Seen floating : robot.windows())
            if (floating != window->m_hWnd && !floating.text().empty()) {
                tour.explore(floating);
                tour.dismiss(floating);
            }
    }

    // ---- the rows that need more than a line ----

    void chooseMenuLines(const MenuLines& lines) {
        // Goes into the submenus first, then runs a line only if it is enabled, has no submenu and
        // contains three dots. So an enabled "Open..." is run and "Exit" is not.
        for (const MenuLine& line : lines) {
            chooseMenuLines(line.submenu);
            if (!line.enabled || !line.submenu.empty() || line.text.find(u"...") == line.text.npos)
                continue;
            tour.stop = "menu line " + inQuotes(line.text);
            select(SuspectsPage, 2, 5);
            line.run();
            visitFloatingWindows();
        }
    }

    // Its label names the kind of the word, and it has another first button after the person has left it.
    void proofread() {
        document.add(u"A *qnick and bruwn f~x ju^mps over *tbe dog");
        // Index 7, the page just added after the seven of addPages(). This holds as long as no
        // earlier row adds one.
        document.goTo(FormPage + 1);
        robot.idle();
        run(Text, TEC_CMD_PROOFREADDLG);
        const Seen dialog = robot.active();
        robot.click(dialog.item(IDC_PROOF_MORE));
        std::set<std::u16string> kinds;
        // The first word is there as soon as the dialog opens, so this loop reads before it
        // clicks. Ignoring a word moves on to the next. The set drops repeats, so a size of 4
        // means four different labels.
        for (int word = 0; word < 4; ++word) {
            tour.look(dialog);
            kinds.insert(dialog.item(IDC_PROOF_KIND).text());
            robot.click(dialog.item(IDC_PROOF_IGNORE));
        }
        EXPECT_EQ(kinds.size(), 4u);
        SetActiveWindow(*window);
        tour.look(dialog);
    }

    void useProofBar() {
        document.add(u"A *qnick and grean f~x ju^mps over *tbe dog");
        // Index 8, which is right only if proofread() has added index 7 before, so the row of the
        // proof bar has to stay after that of the proofreader.
        document.goTo(FormPage + 2);
        robot.idle();
        run(Text, TEC_CMD_RECHECKPAGE);
        run(Text, TEC_CMD_TOGGLE_PROOFBAR);
        const Seen bar = pane(Text).item(IDW_TEC_PROOFBAR);
        std::set<std::u16string> kinds;
        for (int word = 0; word < 4; ++word) {
            robot.click(bar.item(IDC_PROOFBAR_FINDNEXT));
            kinds.insert(bar.item(IDC_PROOFBAR_KIND).text());
        }
        editor()->put_SelText(CComBSTR(u"other")); // the word can no longer be changed
        robot.click(bar.item(IDC_PROOFBAR_CHANGE));
        kinds.insert(bar.item(IDC_PROOFBAR_KIND).text());
        EXPECT_EQ(kinds.size(), 5u) << testing::PrintToString(kinds);
        tour.explore(bar);
        run(Text, TEC_CMD_TOGGLE_PROOFBAR);
    }

    // The check of the changed words follows. Leaving the page offers the training to the others.
    void train() {
        select(TrainingPage, 0, 1);
        // The handlers are given before the commands, because a modal dialog keeps its command
        // from returning. The first two answer what TEC_CMD_TRAINCHARDLG brings up; the third
        // waits for the change of page further down.
        robot.next(Robot::Dialog, IDD_TRAINING, [&] {
            robot.type(u"g");
            robot.key(VK_RETURN);
        });
        robot.next(Robot::Dialog, IDD_CHECKTRAINING, [&](Seen dialog) {
            tour.look(dialog);
            robot.click(dialog.item(IDOK));
        });
        robot.next(Robot::Dialog, IDD_APPLYTRAINING, [&](Seen dialog) {
            tour.explore(dialog);
            robot.click(dialog.item(IDC_APPLY_ALL));
            robot.click(dialog.item(IDOK));
        });
        run(Text, TEC_CMD_TRAINCHARDLG);
        document.goTo(SuspectsPage);
        robot.idle();
        run(Text, TEC_CMD_EDITTRAININGDLG);
    }

    void editFormFields() {
        clickElement(FormPage);
        // The ids of the drawing tools have to follow one another without a gap from text to data
        // field. The number in the stop counts from 0 for text.
        for (UINT tool = ID_TEC_FORMDRAW_TEXT; tool <= ID_TEC_FORMDRAW_DATAFIELD; ++tool) {
            tour.stop = "form field " + std::to_string(tool - ID_TEC_FORMDRAW_TEXT);
            runInEditor(tool);
            robot.drag({middle(-100, -30), middle(100, -30), middle(100, 30)});
            run(Text, TEC_CMD_FORM_PROPSDLG);
            run(Text, TEC_CMD_FORM_APPEARANCEDLG);
            if (tool == ID_TEC_FORMDRAW_FILLTEXT || tool == ID_TEC_FORMDRAW_COMB) {
                // The field was drawn from -100, -30, so this is 12 pixels right of its left edge
                // and 10 below its top.
                robot.click(middle(-88, -20)); // its first line or element
                run(Text, TEC_CMD_FORM_APPEARANCEDLG);
            }
            if (tool == ID_TEC_FORMDRAW_COMB)
                run(Text, TEC_CMD_FORM_PROPSDLG);
            run(Text, TEC_CMD_UNDO);
        }
    }

    void print(Place place, LONG command) {
        // A handler serves one dialog, so the second round needs its own. The first tours the
        // print dialog and dismisses it; the second accepts it, so that the printing goes ahead
        // and its own windows can appear.
        robot.next(Robot::Print, [&](Seen dialog) {
            tour.explore(dialog);
            tour.dismiss(dialog);
        });
        run(place, command);
        robot.next(Robot::Print, [&] { robot.key(VK_RETURN); });
        run(place, command);
    }

    // Each kind of step has settings of its own.
    void addEveryStep() {
        using Assistant = HM::AssistantDialog;
        // The dialog stays open for the whole round. A double click adds a step of the type, whose
        // settings are toured, and removing it again leaves the next type's step alone in the
        // workflow.
        robot.next(Robot::Dialog, [&](Seen dialog) {
            const Seen types = dialog.item(Assistant::typeList);
            for (int type = 0; type < int(types.rows().size()); ++type) {
                robot.doubleClick(types.row(type));
                EnableWindow(types, FALSE); // the tour need not go through it each time
                tour.explore(dialog);
                EnableWindow(types, TRUE);
                robot.click(dialog.item(Assistant::removeButton));
            }
            tour.dismiss(dialog);
        });
        run(WorkflowBar, WBC_CMD_CREATEWORKFLOW);
    }

    // The buttons have texts in the compact form and in the two-step bar, otherwise the boxes.
    void chooseEverythingInTheBar() {
        const auto chooseAll = [&] {
            for (LONG choice = WBC_CMD_SOURCE_LOAD; choice <= WBC_CMD_TARGET_CONVERT; ++choice) {
                window->PaneAt(WorkflowBar).commands->ExecuteCommand(choice);
                tour.look(pane(WorkflowBar));
            }
        };
        // The button switches between the two forms, so after two rounds the bar is back in the
        // one it began with. The two-step mode that follows is likewise taken back at the end.
        for (int form = 0; form < 2; ++form) {
            chooseAll();
            robot.click(pane(WorkflowBar).item(IDC_COMPACTBUTTON));
        }
        window->bar.SetMode(WBC_MODE_1_23);
        chooseAll();
        window->bar.SetMode(WBC_MODE_123);
    }

    // Of a run in which one file was good and one was not.
    void showResults() {
        const WorkflowRig rig(session.application, session.document);
        session.Load({rig.picture(u"good.png"), rig.write(u"bad.png", "no picture")}, EXECUTE);
        waitForTheRun();
        run(WorkflowBar, WBC_CMD_WFRESULT);
    }

    // With the stations of all kinds of steps in the bar and in the viewer.
    void startWorkflowFile() {
        // A workflow file is a header line, a name and one key per line. A step type with the key
        // zone adds the line "zone" below "name=All".
        std::string steps = "workflow 1\nname=All\n";
        for (const HM::StepType& type : HM::stepTypes())
            steps += type.key + std::string("\n");
        const std::u16string file = folder.file(u"All.xwf");
        platform::replaceFile(file, std::as_bytes(std::span(steps)));
        window->bar.FileWritten(RES_TYPE_WORKFLOW, file.c_str());
        EXPECT_EQ(control<IWbc>(WorkflowBar)->SelectWorkflow(CComBSTR(file.c_str())), S_OK);
        window->workflows.ShowViewer(*window);
        run(WorkflowBar, WBC_CMD_START);
    }

    void showAllColumns() {
        EXPECT_FALSE(pageList().scroll(SB_HORZ).shown) << "the usual columns fit the window";
        const CComPtr<IDmc> list = control<IDmc>(PageList);
        // Counts on the columns' switches having consecutive ids that end just before
        // DISPID_DMC_WIDTH. They are set one by one as properties, then SetColumnFlags() is called
        // once for them together.
        for (DISPID column = DISPID_DMC_SHOW; column < DISPID_DMC_WIDTH; ++column)
            platform::putProperty(list, column, CComVariant(true));
        control<IHDmc>(PageList)->SetColumnFlags();
        for (int page = 0; page < 5; ++page) {
            tour.look(pageList());
            SendMessageW(pageList(), WM_HSCROLL, SB_PAGERIGHT, 0);
        }
    }

    void showScannerSettings(VARIANT_BOOL tabs) {
        const auto scanner = create<ISpc>(CLSID_Spc);
        scanner->put_MultiPageInterface(tabs);
        scanner->Attach(ScannerOf(session.application).identity());
        for (const eUnitType unit : {UT_INCHES, UT_CENTIMETERS}) {
            scanner->put_MeasurementUnits(unit);
            scanner->ShowCtrl(owner());
        }
    }

    // The engine hands out a factory, the factory makes a model for the session's export format,
    // and the manager has to be attached to that model before it is asked for a converter.
    void createConverter() {
        CComPtr<IUnknown> factory, model, created;
        CComQIPtr<IEngine>(session.application)->GetConverterFactory(&factory);
        CComQIPtr<IConverterFactory>(factory)->Create(CComVariant(session.ExportFormat()), &model);
        const auto manager = create<ICmc>(CLSID_Cmc);
        manager->Attach(model);
        manager->CreateConverter(owner(), &created);
    }

    // The page is registered, but the control does not offer it.
    void showConverterProperties() {
        const auto manager = create<IUnknown>(CLSID_Cmc);
        IUnknown* objects[] = {manager};
        CLSID page = CLSID_CmcProps;
        OleCreatePropertyFrame(*window, 0, 0, programName, 1, objects, 1, &page, 0, 0, nullptr);
    }

    // The editor shows it only if a run takes a page away in the middle of a search, which cannot be
    // arranged.
    void showWaitDialog() {
        // Without a dialog procedure nothing fills in the text, so it is set here from the same
        // language module, and the window is shown, explored and destroyed by hand.
        const HWND dialog = CreateDialog(module.handle, MAKEINTRESOURCE(IDD_WAIT), *window, nullptr);
        SetDlgItemText(dialog, IDC_WAIT_TEXT, platform::findText(module.handle, IDS_WAIT_PAGE).c_str());
        ShowWindow(dialog, SW_SHOW);
        tour.explore(dialog);
        DestroyWindow(dialog);
    }

    void previewPrinting() {
        struct EmptyView final : CView {
            using CView::OnFilePrintPreview;
            void OnDraw(CDC*) override {}
            // CView's own version prepares nothing, but the preview needs the device context that
            // DoPreparePrinting() makes. With 999 as the last page there are page numbers of up to
            // three digits.
            BOOL OnPreparePrinting(CPrintInfo* info) override {
                info->SetMaxPage(999);
                return DoPreparePrinting(info);
            }
        };
        EmptyView().OnFilePrintPreview();
    }

    // Made in this order after SampleRig and destroyed in reverse: the folder, which is the
    // current directory, goes last of the four.
    const ScratchFolder folder;
    const LanguageModule module{GetParam()};
    const RecognisedDocument document{session.application, session.document};
    DialogTour tour{robot, GetParam().catalogue};
};

using Test = EveryDialog;

// Dialogs behind a dialog's own buttons need no row: the tour finds them.
const struct {
    // The name is also the tour's stop and the trace of a failure. open is a plain function
    // pointer, so a row cannot capture anything and gets the fixture as its argument.
    const char* name;
    void (*open)(Test& test);
} dialogs[] = {
    {"every line of the menu bar that ends in an ellipsis",
     [](Test& t) {
         t.select(SuspectsPage, 2, 5);
         for (int menu = 0; menu < MenuCount(); ++menu)
             t.chooseMenuLines(MakeMenu(*t.window, menu));
     }},
    {"closing a changed document", [](Test& t) { t.window->documents.Close(t.session.document); }},

    {"outline", [](Test& t) { t.runInEditor(ID_TEC_OUTLINEDLG); }},
    {"correcting a word", [](Test& t) { t.select(SuspectsPage, 3, 0), t.runInEditor(ID_TEC_FIX_WORDS); }},
    {"correcting a page", [](Test& t) { t.runInEditor(ID_TEC_FIX_SUSPECTWORDS); }},
    {"redacting",
     [](Test& t) {
         t.select(SuspectsPage, 0, 1);
         t.run(Text, TEC_CMD_MARKTEXT_MARKREDACT);
         t.run(Text, TEC_CMD_MARKTEXT_REDACTDOCUMENT);
     }},
    {"table", [](Test& t) { t.clickElement(TablePage), t.run(Text, TEC_CMD_LAYOUT_FORMAT_TABLEDLG); }},
    {"picture", [](Test& t) { t.clickElement(PicturePage), t.run(Text, TEC_CMD_EDITPICTUREDLG); }},
    {"rule", [](Test& t) { t.clickElement(RulePage), t.run(Text, TEC_CMD_LAYOUT_FORMAT_RULELINEDLG); }},
    {"form fields", [](Test& t) { t.editFormFields(); }},
    {"training", [](Test& t) { t.train(); }},
    {"proofreader", [](Test& t) { t.proofread(); }},
    {"proof bar", [](Test& t) { t.useProofBar(); }},
    {"the editor's other bars",
     [](Test& t) {
         for (const LONG bar : {TEC_CMD_TOGGLE_VERIFIER, TEC_CMD_TOGGLE_VERIFIERDYNAMIC,
                                TEC_CMD_TOGGLE_CHARMAPBAR, TEC_CMD_TOGGLE_STATUSBAR})
             t.run(Text, bar);
         t.tour.look(t.pane(Text));
     }},
    {"speech settings",
     [](Test& t) {
         for (const LONG command :
              {TEC_CMD_TTS_TOGGLE_SPEECHMODE, TEC_CMD_TTS_SPEECHSETTINGSDLG, TEC_CMD_TTS_TOGGLE_SPEECHMODE})
             t.run(Text, command);
     }},
    {"waiting for a page", [](Test& t) { t.showWaitDialog(); }},
    {"printing the text", [](Test& t) { t.print(Text, TEC_CMD_PRINT); }},
    {"the overview of an upright page",
     [](Test& t) {
         // Earlier rows have added pages, so the index of the new one is taken from the count.
         t.document.add(*PageDraft().finish(), 20);
         t.document.goTo(int(t.document.model().data.pages.size()) - 1);
         t.robot.idle();
         t.run(Image, IVC_CMD_TOGGLE_OVERVIEW);
     }},
    {"printing the image", [](Test& t) { t.print(Image, IVC_CMD_PRINT); }},

    {"the page list's columns", [](Test& t) { t.run(PageList, DMC_CUSTOMIZE); }},
    {"the page list's headers", [](Test& t) { t.showAllColumns(); }},
    {"a page's note", [](Test& t) { t.robot.click(t.pageList().row(0)), t.robot.key(VK_F2); }},

    {"scanner settings on tabs", [](Test& t) { t.showScannerSettings(VARIANT_TRUE); }},
    {"scanner settings in one window", [](Test& t) { t.showScannerSettings(VARIANT_FALSE); }},
    {"the scanner control in a window",
     [](Test& t) {
         ShowFloatingControl(*t.window, programName, u"Lumeric.Spc", {200, 100});
     }},
    {"a new converter", [](Test& t) { t.createConverter(); }},
    {"the converter manager's properties", [](Test& t) { t.showConverterProperties(); }},

    {"the workflow bar", [](Test& t) { t.chooseEverythingInTheBar(); }},
    {"starting the three steps", [](Test& t) { t.run(WorkflowBar, WBC_CMD_START); }},
    {"workflow results", [](Test& t) { t.showResults(); }},
    {"importing a workflow", [](Test& t) { t.run(WorkflowBar, WBC_CMD_IMPORTWORKFLOW); }},
    {"the workflow assistant", [](Test& t) { t.addEveryStep(); }},
    {"starting a workflow file", [](Test& t) { t.startWorkflowFile(); }},

    {"print preview", [](Test& t) { t.previewPrinting(); }},
    {"message boxes",
     [](Test& t) {
         for (const UINT buttons : {MB_OKCANCEL, MB_ABORTRETRYIGNORE, MB_YESNOCANCEL, MB_RETRYCANCEL})
             Tell(*t.window, u"?", buttons);
     }},
};

} // namespace

TEST_P(EveryDialog, ShowsAllItsTexts) {
    for (const auto& [name, openDialog] : dialogs) {
        SCOPED_TRACE(name);
        tour.stop = name;
        // This count has to grow during the row or the visit after it. The visit also closes
        // windows that the row left open, so the next row begins without them.
        const int before = tour.windowsSeen;
        openDialog(*this);
        visitFloatingWindows();
        EXPECT_GT(tour.windowsSeen, before) << name << ": nothing has opened";
    }
    // Judged after the last row, since a template may be reached from any of them. A new dialog
    // template therefore needs a row, or a button in a dialog that is already reached.
    for (const auto& [id, description] : module.dialogs())
        EXPECT_TRUE(tour.templatesSeen.contains(id))
            << "no row opens dialog " << id << " " << inQuotes(description.title);
}

// The printed form of a language becomes part of the test's name, so it must be unique and consist
// of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(, EveryDialog, testing::ValuesIn(UI_LANGUAGES), testing::PrintToStringParamName());
