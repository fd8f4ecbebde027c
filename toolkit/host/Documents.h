// The application's open documents. A document is the same pointer as IUnknown, IDispatch and IHDocument.
#pragma once

#include "platform/com/Connect.h"
#include "toolkit/host/HostDocument.h"

// A connection point container, for IDocumentsEvents.
INTERFACE_ID(IDocuments, "3f6ac320-5a01-446e-bd9b-39a2bb9de536")
struct IDocuments : IUnknown {
    virtual HRESULT get_Item(LONG index, IDispatch** document) = 0;
    virtual HRESULT get_Count(LONG* count) = 0;
    // The collection keeps the document until it is closed. DocumentAdded is fired before the call returns.
    virtual HRESULT Add(IDispatch** document) = 0;
};

INTERFACE_ID(IDocumentsEvents, "951b60c1-a768-464a-b0e8-4dc97159d99c")
struct IDocumentsEvents : IUnknown {
    virtual HRESULT DocumentAdded(IDispatch* document) = 0;
    virtual HRESULT DocumentClosed(IDispatch* document) = 0;
    // A run has ended in a document that isn't active, or waits for it to be.
    virtual HRESULT FlashDocument(IDispatch* document) = 0;
    virtual HRESULT DocumentRenamed(IDispatch* document, BSTR title) = 0;
    virtual HRESULT DocumentDeactivated(IDispatch* document) = 0;
    virtual HRESULT DocumentActivated(IDispatch* document) = 0;
};
