// The document view control as its hosts know it: how they drive it, what they hear from it, and how they
// draw its headers.
#pragma once

#include "controls/thumbnails/TvcTypes.h"

// The control fills a header's parts flatly and writes the title. For glyphs and state colours it sends its
// parent window NM_CUSTOMDRAW for each part, with one of these as the item and a CDIS_ state; the answer
// CDRF_SKIPDEFAULT leaves the background to the parent.
enum DVCITEMSPEC : LONG {
    DVC_IS_SELECT = 0, // the title; its rectangle is the whole header
    DVC_IS_DROP = 1,   // the button, which shows the document's pages without activating it
    DVC_IS_CLOSE = 2,  // the button of the document that is both active and shown
    DVC_IS_PANE = 3,   // the whole control, while it has no documents
};
TYPE_ID(DVCITEMSPEC, "6d20c8b3-f517-49ae-83c6-b49e0a7d51f2")

// A VARIANT names a document by its pointer, or else by its index.
INTERFACE_ID(IDvc, "38f4e1a9-0c6d-4b72-a5e8-7d19c3b6f024")
struct IDvc : IDispatch {
    virtual HRESULT Attach(IUnknown* Documents) = 0; // an IDocuments
    virtual HRESULT Detach(VARIANT_BOOL CloseAll) = 0;
    virtual HRESULT Add(BSTR Name, IDispatch** Document) = 0;
    virtual HRESULT Remove(VARIANT Document, VARIANT_BOOL Close) = 0;
    virtual HRESULT Select(VARIANT Document) = 0; // asks the document to become active
    virtual HRESULT get_Title(VARIANT Document, BSTR* Title) = 0;
    virtual HRESULT put_Title(VARIANT Document, BSTR Title) = 0;
    virtual HRESULT get_ThumbnailView(ITvc** ThumbnailView) = 0; // the one that is shown
    virtual HRESULT get_Count(LONG* Count) = 0;
    virtual HRESULT get_Current(LONG* Current) = 0; // the index of the active document, or -1
};

inline constexpr DISPID DISPID_DVC_ACTIVEDOCUMENTCHANGED = 0x64, DISPID_DVC_DOCUMENTTITLECHANGED = 0x65,
                        DISPID_DVC_CLOSEDOCUMENT = 0x66, DISPID_DVC_REGISTERDOCUMENT = 0x67,
                        DISPID_DVC_UNREGISTERDOCUMENT = 0x68;

// By number for automation clients, which get only the first three events.
EVENTS_ID(_IDvcEvents, "b17a5d60-e983-4c2f-9b04-26f8d5e3a7c1")

INTERFACE_ID(IDvcEvents, "f5c392e7-1b48-4a6d-80f9-ce7403b95d18")
struct IDvcEvents : IUnknown {
    virtual HRESULT ActiveDocumentChanged(LONG lIndex, IDispatch* Document) = 0; // -1 and null: none
    virtual HRESULT DocumentTitleChanged(LONG lIndex, IDispatch* Document, BSTR Title) = 0;
    virtual HRESULT CloseDocument(LONG lIndex, IDispatch* Document) = 0; // the user's wish; the host decides
    virtual HRESULT RegisterDocument(BSTR WorkingFileName) = 0;
    virtual HRESULT UnregisterDocument(BSTR WorkingFileName) = 0;
};

CLASS_ID(Dvc, "2e8b70d4-a5c1-4f36-9d72-815fb0c4e9a3")

DECLARE_TYPE_LIST(GetDvcTypes)
