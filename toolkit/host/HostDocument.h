// The document as the host program sees it, and hands it to a control. The same pages, selection and order as
// the framework's, through automation-like interfaces.
#pragma once

#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"
#include "toolkit/framework/Document.h"
#include "toolkit/framework/Root.h"
#include "toolkit/store/EmbeddedKinds.h"

struct IWFHandler; // WorkflowHandler.h
struct IDocuments; // Documents.h
struct IHDocument;

INTERFACE_ID(IRootAccess, "814d2c11-010a-4548-b670-2b2baa444da9")
struct IRootAccess : IUnknown {
    virtual HRESULT GetRoot(IUnknown** root) = 0;
};

// A page as the host sees it. CopyPage and MovePage: the page ends at `index`, also in its own document.
INTERFACE_ID(IPage, "eb314964-a327-41c8-8106-0116ce79ed07")
struct IPage : IUnknown {
    virtual HRESULT get_Selected(VARIANT_BOOL* selected) = 0;
    virtual HRESULT put_Selected(VARIANT_BOOL selected) = 0;
    virtual HRESULT get_Recognized(VARIANT_BOOL* recognised) = 0;
    virtual HRESULT get_Modified(VARIANT_BOOL* modified) = 0;
    virtual HRESULT CopyPage(IHDocument* target, VARIANT index) = 0;
    virtual HRESULT MovePage(IHDocument* target, VARIANT index) = 0;
};

inline constexpr LONG RUNPAGES_ALL = 0, RUNPAGES_SELECTED = 1;

INTERFACE_ID(IPages, "93dc4cb0-cddb-44b7-b9d8-137246910a64")
struct IPages : IUnknown {
    virtual HRESULT get_Item(LONG index, IPage** page) = 0;
    virtual HRESULT get_Count(LONG* count) = 0;
    virtual HRESULT SelectAll() = 0;
    virtual HRESULT UnselectAll() = 0;
    // The page lands before the one that was at `to`, counted before it is taken out.
    virtual HRESULT Move(VARIANT from, VARIANT to) = 0;
    // Of RUNPAGES_ALL or RUNPAGES_SELECTED the first ends at `index`, the rest behind it; beyond the end, -1
    // or empty: at the end.
    virtual HRESULT CopyPages(LONG run, IHDocument* target, VARIANT index) = 0;
    virtual HRESULT MovePages(LONG run, IHDocument* target, VARIANT index) = 0;
};

INTERFACE_ID(IHApplication, "275722be-75db-425b-a76e-05066504bca7")
struct IHApplication : IUnknown {
    virtual HRESULT GetProcessId(DWORD* id) = 0;
    virtual HRESULT GetDocuments(IDocuments** documents) = 0;
};

INTERFACE_ID(IThumbnailSettings, "4808b5eb-6e91-4f8c-a696-dea826e96c8d")
struct IThumbnailSettings : IUnknown {
    virtual HRESULT GetExtent(LONG side, LONG* pixels) = 0; // 0 width, 1 height
};

// The object's first base: one pointer serves as IUnknown, IDispatch and IHDocument. It never implements
// HM::IHollowmere.
INTERFACE_ID(IHDocument, "dc6cb348-cc3b-4805-afab-9b5919aa9513")
struct IHDocument : IDispatch {
    virtual HRESULT GetHMPtr(IUnknown** root) = 0;
    virtual HRESULT GetDocument(IUnknown** document) = 0;
    virtual HRESULT GetOwner(IHApplication** application) = 0;
    virtual HRESULT GetPages(IPages** pages) = 0;
    virtual HRESULT GetCurrentPage(IPage** page) = 0; // none: fails
    virtual HRESULT GetWorkflowHost(IWFHandler** handler) = 0;
    virtual HRESULT GetSettingsId(LONG* id) = 0;
    virtual HRESULT GetEngine(IUnknown** engine) = 0;
    virtual HRESULT GetThumbnailSettings(IThumbnailSettings** settings, COLORREF* background) = 0;
    virtual HRESULT get_Title(BSTR* title) = 0;
    virtual HRESULT put_Title(BSTR title) = 0;
    virtual HRESULT get_WorkingFileName(BSTR* path) = 0;
    virtual HRESULT get_Active(VARIANT_BOOL* active) = 0;
    virtual HRESULT put_Active(VARIANT_BOOL active) = 0;
    virtual HRESULT Initialize() = 0;
    virtual HRESULT Close() = 0; // unsaved pages stay in the working file

    // The name of an embedded template, or the path of a file; empty: none.
    virtual HRESULT GetZoneTemplate(BSTR* name, VARIANT_BOOL* embedded) = 0;
    virtual HRESULT SetZoneTemplate(BSTR name, VARIANT_BOOL embedded) = 0;
    // Files that are saved with the document. Kinds: HM::EMBEDDED_ of toolkit/store/EmbeddedKinds.h.
    virtual HRESULT GetEmbeddedCount(LONG kind, LONG* count) = 0;
    virtual HRESULT GetEmbeddedName(LONG kind, LONG index, BSTR* name) = 0;
    virtual HRESULT AddEmbedded(LONG kind, BSTR file, BSTR name) = 0; // replaces one of that name
    // The training data in use: the name of embedded ones, or the path of their file.
    virtual HRESULT GetTrainingName(BSTR* name, VARIANT_BOOL* embedded) = 0;
    virtual HRESULT TakeTraining(LONG kind, BSTR name, BSTR path) = 0; // embeds the file and uses it
};
