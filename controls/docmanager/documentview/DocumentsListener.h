// Listens to a collection of documents for a control. The collection holds this small object instead of the
// control, which can therefore end while it is attached.
#pragma once

#include "frame/control/Platform.h"
#include "platform/com/Connect.h"
#include "toolkit/host/Documents.h"

class CDocumentsListener final : public ground::Object<IDocumentsEvents> {
public:
    explicit CDocumentsListener(IDocumentsEvents* pOwner) : m_pOwner(pOwner) {}

    HRESULT Advise(IDocuments* pDocuments) {
        return AtlAdvise(pDocuments, this, IID_IDocumentsEvents, &m_dwDocumentsCookie);
    }
    // From then on nothing reaches the owner, even if the collection keeps the listener.
    void Unadvise(IDocuments* pDocuments) {
        m_pOwner = nullptr;
        if (m_dwDocumentsCookie)
            AtlUnadvise(pDocuments, IID_IDocumentsEvents, std::exchange(m_dwDocumentsCookie, 0));
    }

    HRESULT DocumentAdded(IDispatch* document) override {
        return Pass(&IDocumentsEvents::DocumentAdded, document);
    }
    HRESULT DocumentClosed(IDispatch* document) override {
        return Pass(&IDocumentsEvents::DocumentClosed, document);
    }
    HRESULT FlashDocument(IDispatch* document) override {
        return Pass(&IDocumentsEvents::FlashDocument, document);
    }
    HRESULT DocumentRenamed(IDispatch* document, BSTR title) override {
        return Pass(&IDocumentsEvents::DocumentRenamed, document, title);
    }
    HRESULT DocumentDeactivated(IDispatch* document) override {
        return Pass(&IDocumentsEvents::DocumentDeactivated, document);
    }
    HRESULT DocumentActivated(IDispatch* document) override {
        return Pass(&IDocumentsEvents::DocumentActivated, document);
    }

private:
    template <class... Arguments>
    HRESULT Pass(HRESULT (IDocumentsEvents::*event)(Arguments...), Arguments... arguments) {
        const CComPtr<IDocumentsEvents> owner(m_pOwner);
        return owner ? (owner.p->*event)(arguments...) : S_OK;
    }

    IDocumentsEvents* m_pOwner;
    DWORD m_dwDocumentsCookie = 0;
};
