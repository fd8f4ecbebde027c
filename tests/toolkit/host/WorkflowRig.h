// An application with one document, picture files to load, and the questions that tests ask about a run.
#pragma once

#include "platform/com/Arrays.h"
#include "platform/core/Files.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Window.h"
#include "tests/ScratchFolder.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/framework/WorkflowView.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

// The members are initialized in the order in which they stand, and each needs one before it: the
// document the application, the model the document. Moving them would hand on an empty pointer.
struct WorkflowRig {
    ScratchFolder folder;
    CComPtr<IHApplication> application = CreateHostApplication();
    CComPtr<IHDocument> document = CreateHostDocument(application);
    std::shared_ptr<HM::DocumentModel> model = StoreOf(document);
    CComPtr<IWFHandler> handler;

    WorkflowRig() { document->GetWorkflowHost(&handler); }
    // Joins an application and a document that exist already. These initializers replace the
    // defaults above, so no second application is created, while the model still comes from the
    // given document.
    WorkflowRig(IHApplication* owner, IHDocument* existing) : application(owner), document(existing) {
        document->GetWorkflowHost(&handler);
    }

    void addPage(const std::u16string& text) {
        PageDraft draft({5000, 2000});
        draft.text({300, 300, 4700, 1500}, text);
        std::shared_ptr<store::Picture> picture;
        KernelComposePage(*draft.finish(), 100, picture);
        model->insert(-1, {model->newPage(picture)});
    }
    // Replaces a file of the same name and returns the full path, so that a call can stand where a
    // path is wanted.
    std::u16string write(const std::u16string& name, const std::string& contents) const {
        EXPECT_TRUE(platform::replaceFile(folder.file(name), std::as_bytes(std::span(contents))));
        return folder.file(name);
    }
    // A file that can't be read gives an empty string and no failure of its own.
    std::string read(const std::u16string& name) const {
        const auto bytes = platform::readFile(folder.file(name)).value_or(std::vector<std::byte>());
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }
    std::u16string picture(const std::u16string& name) const {
        const auto pixels = platform::Surface::create(40, 40, platform::PixelFormat::Rgb32);
        platform::savePng(*pixels, platform::toUtf8(folder.file(name)));
        return folder.file(name);
    }

    void setInput(const std::vector<std::u16string>& files) const {
        // The variant owns the array and frees it with its strings at the end. SafeArrayPutElement
        // copies each string, so the temporary ones may go at once.
        CComVariant list;
        list.vt = VT_ARRAY | VT_BSTR;
        list.parray = SafeArrayCreateVector(VT_BSTR, 0, ULONG(files.size()));
        for (LONG i = 0; i < LONG(files.size()); ++i)
            SafeArrayPutElement(list.parray, &i, CComBSTR(files[size_t(i)].c_str()).m_str);
        EXPECT_EQ(handler->SetInput(list, CComVariant()), S_OK);
    }
    // Writes the steps to the same file each time, below the heading line. The callers give whole
    // lines, a step's name at the margin and its parameters indented by two spaces.
    void load(const std::string& steps) const {
        EXPECT_EQ(handler->Load(CComBSTR(write(u"steps.xwf", "workflow 1\n" + steps).c_str()), 0), S_OK);
    }
    LONG state() const {
        CComPtr<IWFProcInfo> info;
        LONG value = 0;
        handler->GetProcInfo(&info);
        info->GetState(&value);
        return value;
    }
    // Makes an object through the factory of the model's root. A failure is only recorded, so the
    // caller then gets whatever pointer is left, which may be null.
    template <class Interface>
    CComPtr<Interface> create(REFCLSID clsid) const {
        CComPtr<HM::IDLMManager> factory;
        CComPtr<Interface> object;
        model->root->GetDLMManager(&factory);
        EXPECT_EQ(factory->CreateInstance(clsid, __uuidof(Interface), reinterpret_cast<void**>(&object)),
                  S_OK);
        return object;
    }
    // The objects of the last run's results, as "a.png;Page 2;".
    std::u16string reported(LONG severities) const {
        CComPtr<HM::IWFDescription> description;
        CComPtr<HM::IDSC_Vector> results;
        handler->GetWorkflow(&description);
        // The severities choose which results are listed; the view is needed just for this call.
        create<HM::IWFView>(HM::CLSID_WFView)->GetResults(description.p, severities, &results, nullptr);
        std::u16string text;
        CComPtr<HM::IDSVar> value;
        // Nothing asks for the number of results: the loop ends at the first index that GetItem
        // refuses.
        for (LONG i = 0; SUCCEEDED(results->GetItem(i, &value, 0)); ++i) {
            CComPtr<IUnknown> entry;
            const WCHAR* object = nullptr;
            value->GetObject(&entry);
            // A result is itself a vector, and the name of the page or file stands at
            // WFRESULT_OBJECT in it.
            CComQIPtr<HM::IDSC_Vector>(entry)->GetItem(HM::WFRESULT_OBJECT, &value, 0);
            value->GetWide(&object);
            text += object + std::u16string(u";");
        }
        return text;
    }
};

// Types into the open file dialog's name field, which has the focus, and confirms.
inline void answerFileDialog(platform::Robot& robot, const std::u16string& path) {
    // To be called before the dialog opens, as it only says what is done with the next one. The
    // path is captured by value because it is needed after this function has returned; the robot
    // is held by reference and must still exist then.
    robot.next(platform::Robot::File, [&robot, path] {
        robot.type(path);
        robot.key(VK_RETURN);
    });
}
