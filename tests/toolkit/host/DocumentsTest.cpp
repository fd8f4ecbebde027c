// The application's collection of documents, and what its listeners hear.
#include "toolkit/host/Documents.h"

#include "platform/com/Connect.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>

namespace {

// Writes down each event with the title of its document.
class Listener final : public platform::Object<IDocumentsEvents> {
public:
    std::u16string heard;
    // Does nothing unless a test replaces it, so DocumentActivated can call it unchecked.
    std::function<void(IHDocument&)> onActivated = [](IHDocument&) {};

    // Empties the record as well, so the next comparison starts from here.
    std::string take() { return platform::toUtf8(std::exchange(heard, {})); }
    // The comma appends first and then yields S_OK. No title is noted, as add() gives the document
    // its title only after this event.
    HRESULT DocumentAdded(IDispatch*) override { return heard += u"added;", S_OK; }
    HRESULT DocumentClosed(IDispatch*) override { return heard += u"closed;", S_OK; }
    HRESULT FlashDocument(IDispatch* document) override { return hear(u"flash ", document); }
    HRESULT DocumentRenamed(IDispatch* document, BSTR) override { return hear(u"renamed ", document); }
    HRESULT DocumentDeactivated(IDispatch* document) override { return hear(u"left ", document); }
    // Notes the event before it calls the test's function, which may close the document.
    HRESULT DocumentActivated(IDispatch* document) override {
        hear(u"active ", document);
        onActivated(*CComQIPtr<IHDocument>(document));
        return S_OK;
    }

private:
    // Reads the title from the document's store at the time of the event, so a renaming shows the
    // new one.
    HRESULT hear(const char16_t* event, IDispatch* document) {
        heard += event + StoreOf(CComQIPtr<IHDocument>(document))->data.title + u";";
        return S_OK;
    }
};

struct DocumentCollection : testing::Test {
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<Listener> listener = new Listener;
    CComPtr<IDocuments> documents;

    // Not a constructor, because ASSERT_EQ returns from the function it stands in, which a
    // constructor doesn't allow.
    void SetUp() override {
        application->GetDocuments(&documents);
        DWORD cookie;
        ASSERT_EQ(AtlAdvise(documents, listener, IID_IDocumentsEvents, &cookie), S_OK);
    }
    // Leaves "added;renamed X;" in the record, since the title is set after the document has
    // joined the collection.
    CComQIPtr<IHDocument> add(LPCWSTR title) {
        CComPtr<IDispatch> added;
        EXPECT_EQ(documents->Add(&added), S_OK);
        CComQIPtr<IHDocument> document(added);
        document->put_Title(CComBSTR(title));
        return document;
    }
    LONG count() const {
        LONG result = -1;
        documents->get_Count(&result);
        return result;
    }
};

// Activating B first deactivates A, and both are heard. Closing A, which is no longer active, is
// heard as one event without another activation.
TEST_F(DocumentCollection, EachChangeIsAnnouncedOnce) {
    const auto first = add(u"A"), second = add(u"B");
    EXPECT_EQ(listener->take(), "added;renamed A;added;renamed B;");
    first->put_Active(VARIANT_TRUE);
    listener->take();
    second->put_Active(VARIANT_TRUE);
    EXPECT_EQ(listener->take(), "left A;active B;");
    first->Close();
    EXPECT_EQ(listener->take(), "closed;");
    EXPECT_EQ(count(), 1);
    second->Close();
    EXPECT_EQ(count(), 0);
}

// The document is closed from inside its own put_Active. The call must survive that and not mark
// the closed document as active afterwards.
TEST_F(DocumentCollection, AListenerMayCloseTheDocument) {
    const auto document = add(u"A");
    listener->onActivated = [](IHDocument& active) { active.Close(); };
    document->put_Active(VARIANT_TRUE);
    VARIANT_BOOL active = VARIANT_TRUE;
    document->get_Active(&active);
    EXPECT_EQ(active, VARIANT_FALSE);
    EXPECT_EQ(count(), 0);
}

// Destroyed with the other globals during exit, when other static objects may already be gone. The
// assignment happens in the child process of EXPECT_EXIT, so it stays empty in the test process
// itself.
CComPtr<IHDocument> leftInAGlobal;

TEST(HostDocument, MayBeReleasedAfterTheEndOfMain) {
    EXPECT_EXIT((leftInAGlobal = CreateHostDocument(CreateHostApplication()), std::exit(0)),
                testing::ExitedWithCode(0), "");
}

TEST(HostDocument, KeepsTheLayoutThatItBeganWith) {
    // The kernel's settings are shared by the whole process, so they are reset before the test and
    // again after it, lest they influence others.
    KernelForgetSettings();
    const CComPtr<IHDocument> document = CreateHostDocument(CreateHostApplication());
    KernelSetProcessingMode(0, PROCESSING_FORM); // as a choice for another document does
    int mode = 0;
    // The change above went to settings 0 after the document was made. The document has an id of
    // its own and must still read the automatic mode.
    KernelGetProcessingMode(StoreOf(document)->data.settingsId, &mode);
    EXPECT_EQ(mode, PROCESSING_AUTOMATIC);
    KernelForgetSettings();
}

} // namespace
