// The interfaces between a control and its container: sites, in-place activation, persistence, drawing,
// property pages. Interfaces only; the class library (platform/atl) implements them. Each has the
// methods that do something for a windowed control, and no others.
#pragma once

#include "platform/com/DataObject.h"
#include "platform/com/TypeTable.h"

struct tagMSG;
struct IOleClientSite;
struct IOleInPlaceFrame;
struct IOleInPlaceUIWindow;

using OLE_COLOR = DWORD; // a colour, or 0x80000000 + the number of a system colour
using OLE_HANDLE = UINT;
using OLE_XPOS_PIXELS = LONG;
using OLE_YPOS_PIXELS = LONG;
HRESULT OleTranslateColor(OLE_COLOR colour, HPALETTE palette, COLORREF* result);

// The standard properties of controls, and the ambient properties of containers.
inline constexpr DISPID DISPID_BACKCOLOR = -501, DISPID_BORDERSTYLE = -504, DISPID_FONT = -512,
                        DISPID_FORECOLOR = -513, DISPID_ENABLED = -514, DISPID_HWND = -515,
                        DISPID_TABSTOP = -516, DISPID_TEXT = -517, DISPID_CAPTION = -518,
                        DISPID_BORDERVISIBLE = -519, DISPID_REFRESH = -550;
inline constexpr DISPID DISPID_AMBIENT_BACKCOLOR = -701, DISPID_AMBIENT_DISPLAYNAME = -702,
                        DISPID_AMBIENT_FONT = -703, DISPID_AMBIENT_FORECOLOR = -704,
                        DISPID_AMBIENT_LOCALEID = -705, DISPID_AMBIENT_MESSAGEREFLECT = -706,
                        DISPID_AMBIENT_USERMODE = -709, DISPID_AMBIENT_UIDEAD = -710,
                        DISPID_AMBIENT_SHOWGRABHANDLES = -711, DISPID_AMBIENT_SHOWHATCHING = -712,
                        DISPID_AMBIENT_SUPPORTSMNEMONICS = -714;

inline constexpr HRESULT OLEOBJ_S_INVALIDVERB = 0x00040180;

inline constexpr LONG OLEIVERB_PRIMARY = 0, OLEIVERB_SHOW = -1, OLEIVERB_OPEN = -2, OLEIVERB_HIDE = -3,
                      OLEIVERB_UIACTIVATE = -4, OLEIVERB_INPLACEACTIVATE = -5, OLEIVERB_DISCARDUNDOSTATE = -6,
                      OLEIVERB_PROPERTIES = -7;
inline constexpr DWORD OLEMISC_RECOMPOSEONRESIZE = 0x1, OLEMISC_CANTLINKINSIDE = 0x10,
                       OLEMISC_INSIDEOUT = 0x80, OLEMISC_ACTIVATEWHENVISIBLE = 0x100,
                       OLEMISC_INVISIBLEATRUNTIME = 0x400, OLEMISC_SETCLIENTSITEFIRST = 0x20000;
inline constexpr DWORD OLECLOSE_NOSAVE = 1;

// ---- persistence ----

INTERFACE_ID(IPersist, "0000010c-0000-0000-c000-000000000046")
struct IPersist : IUnknown {
    virtual HRESULT GetClassID(CLSID* clsid) = 0;
};

INTERFACE_ID(IPersistStreamInit, "7fd52380-4e07-101b-ae2d-08002b2ec713")
struct IPersistStreamInit : IPersist {
    virtual HRESULT IsDirty() = 0;
    virtual HRESULT Load(IStream* stream) = 0;
    virtual HRESULT Save(IStream* stream, BOOL clearDirty) = 0;
    virtual HRESULT GetSizeMax(ULARGE_INTEGER* size) = 0;
    virtual HRESULT InitNew() = 0;
};

INTERFACE_ID(IPersistStorage, "0000010a-0000-0000-c000-000000000046")
struct IPersistStorage : IPersist {
    virtual HRESULT IsDirty() = 0;
    virtual HRESULT InitNew(IStorage* storage) = 0;
    virtual HRESULT Load(IStorage* storage) = 0;
    virtual HRESULT Save(IStorage* storage, BOOL sameAsLoad) = 0;
};

// ---- the object and its site ----

INTERFACE_ID(IOleObject, "00000112-0000-0000-c000-000000000046")
struct IOleObject : IUnknown {
    virtual HRESULT SetClientSite(IOleClientSite* site) = 0;
    virtual HRESULT GetClientSite(IOleClientSite** site) = 0;
    virtual HRESULT Close(DWORD save) = 0; // OLECLOSE_NOSAVE: a container saves its control beforehand
    virtual HRESULT DoVerb(LONG verb, tagMSG* message, IOleClientSite* site, LONG index, HWND parent,
                           const RECT* place) = 0;
    virtual HRESULT GetUserClassID(CLSID* clsid) = 0;
    virtual HRESULT GetUserType(DWORD form, LPOLESTR* name) = 0;
    virtual HRESULT SetExtent(DWORD aspect, SIZEL* size) = 0; // in 1/100 mm
    virtual HRESULT GetExtent(DWORD aspect, SIZEL* size) = 0;
    virtual HRESULT Advise(IAdviseSink* sink, DWORD* connection) = 0;
    virtual HRESULT Unadvise(DWORD connection) = 0;
    virtual HRESULT GetMiscStatus(DWORD aspect, DWORD* status) = 0;
};

INTERFACE_ID(IOleClientSite, "00000118-0000-0000-c000-000000000046")
struct IOleClientSite : IUnknown {
    virtual HRESULT ShowObject() = 0;
    virtual HRESULT OnShowWindow(BOOL show) = 0;
};

INTERFACE_ID(IOleControl, "b196b288-bab4-101a-b69c-00aa00341d07")
struct IOleControl : IUnknown {
    virtual HRESULT OnAmbientPropertyChange(DISPID property) = 0;
};

INTERFACE_ID(IOleControlSite, "b196b289-bab4-101a-b69c-00aa00341d07")
struct IOleControlSite : IUnknown {
    virtual HRESULT TranslateAccelerator(tagMSG* message, DWORD modifiers) = 0;
    virtual HRESULT OnFocus(BOOL got) = 0;
};

// ---- in-place activation ----

INTERFACE_ID(IOleWindow, "00000114-0000-0000-c000-000000000046")
struct IOleWindow : IUnknown {
    virtual HRESULT GetWindow(HWND* window) = 0;
};

INTERFACE_ID(IOleInPlaceObject, "00000113-0000-0000-c000-000000000046")
struct IOleInPlaceObject : IOleWindow {
    virtual HRESULT InPlaceDeactivate() = 0;
    virtual HRESULT UIDeactivate() = 0;
    virtual HRESULT SetObjectRects(const RECT* place, const RECT* clip) = 0;
};

INTERFACE_ID(IOleInPlaceObjectWindowless, "1c2056cc-5ef4-101b-8bc8-00aa003e3b29")
struct IOleInPlaceObjectWindowless : IOleInPlaceObject {};

INTERFACE_ID(IOleInPlaceActiveObject, "00000117-0000-0000-c000-000000000046")
struct IOleInPlaceActiveObject : IOleWindow {
    virtual HRESULT TranslateAccelerator(tagMSG* message) = 0;
};

INTERFACE_ID(IOleInPlaceUIWindow, "00000115-0000-0000-c000-000000000046")
struct IOleInPlaceUIWindow : IOleWindow {
    virtual HRESULT SetActiveObject(IOleInPlaceActiveObject* object, LPCOLESTR name) = 0;
};

struct OLEINPLACEFRAMEINFO {
    UINT cb;
    BOOL fMDIApp;
    HWND hwndFrame;
    HACCEL haccel;
    UINT cAccelEntries;
};
INTERFACE_ID(IOleInPlaceFrame, "00000116-0000-0000-c000-000000000046")
struct IOleInPlaceFrame : IOleInPlaceUIWindow {};

INTERFACE_ID(IOleInPlaceSite, "00000119-0000-0000-c000-000000000046")
struct IOleInPlaceSite : IOleWindow {
    virtual HRESULT CanInPlaceActivate() = 0;
    virtual HRESULT OnInPlaceActivate() = 0;
    virtual HRESULT OnUIActivate() = 0;
    virtual HRESULT GetWindowContext(IOleInPlaceFrame** frame, IOleInPlaceUIWindow** document, RECT* place,
                                     RECT* clip, OLEINPLACEFRAMEINFO* info) = 0;
    virtual HRESULT OnUIDeactivate(BOOL undoable) = 0;
    virtual HRESULT OnInPlaceDeactivate() = 0;
};

// ---- drawing ----

INTERFACE_ID(IViewObject, "0000010d-0000-0000-c000-000000000046")
struct IViewObject : IUnknown {
    virtual HRESULT Draw(DWORD aspect, LONG index, void* info, DVTARGETDEVICE* device, HDC target,
                         HDC context, const RECT* bounds, const RECT* windowBounds,
                         BOOL (*proceed)(DWORD_PTR), DWORD_PTR argument) = 0;
    virtual HRESULT SetAdvise(DWORD aspects, DWORD flags, IAdviseSink* sink) = 0;
    virtual HRESULT GetAdvise(DWORD* aspects, DWORD* flags, IAdviseSink** sink) = 0;
};

INTERFACE_ID(IViewObject2, "00000127-0000-0000-c000-000000000046")
struct IViewObject2 : IViewObject {
    virtual HRESULT GetExtent(DWORD aspect, LONG index, DVTARGETDEVICE* device, SIZEL* size) = 0;
};

inline constexpr DWORD HITRESULT_OUTSIDE = 0, HITRESULT_TRANSPARENT = 1, HITRESULT_CLOSE = 2,
                       HITRESULT_HIT = 3;
inline constexpr DWORD VIEWSTATUS_OPAQUE = 1, VIEWSTATUS_SOLIDBKGND = 2;
struct DVEXTENTINFO {
    ULONG cb;
    DWORD dwExtentMode;
    SIZEL sizelProposed;
};
INTERFACE_ID(IViewObjectEx, "3af24292-0c96-11ce-a0cf-00aa00600ab8")
struct IViewObjectEx : IViewObject2 {
    virtual HRESULT GetViewStatus(DWORD* status) = 0;
    virtual HRESULT QueryHitPoint(DWORD aspect, const RECT* bounds, POINT point, LONG closeness,
                                  DWORD* hit) = 0;
    virtual HRESULT QueryHitRect(DWORD aspect, const RECT* bounds, const RECT* place, LONG closeness,
                                 DWORD* hit) = 0;
    virtual HRESULT GetNaturalExtent(DWORD aspect, LONG index, DVTARGETDEVICE* device, HDC target,
                                     DVEXTENTINFO* info, SIZEL* size) = 0;
};

// ---- properties and their pages ----

INTERFACE_ID(IPropertyNotifySink, "9bfbbc02-eff1-101a-84ed-00aa00341d07")
struct IPropertyNotifySink : IUnknown {
    virtual HRESULT OnChanged(DISPID property) = 0;
    virtual HRESULT OnRequestEdit(DISPID property) = 0;
};

struct CAUUID {
    ULONG cElems;
    GUID* pElems; // freed by CoTaskMemFree
};
INTERFACE_ID(ISpecifyPropertyPages, "b196b28b-bab4-101a-b69c-00aa00341d07")
struct ISpecifyPropertyPages : IUnknown {
    virtual HRESULT GetPages(CAUUID* pages) = 0;
};

INTERFACE_ID(IPerPropertyBrowsing, "376bd3aa-3845-101b-84ed-08002b2ec713")
struct IPerPropertyBrowsing : IUnknown {
    virtual HRESULT MapPropertyToPage(DISPID property, CLSID* page) = 0;
};

inline constexpr DWORD PROPPAGESTATUS_DIRTY = 1, PROPPAGESTATUS_VALIDATE = 2, PROPPAGESTATUS_CLEAN = 4;
struct PROPPAGEINFO {
    ULONG cb;
    LPOLESTR pszTitle; // texts are freed by CoTaskMemFree
    SIZE size;
    LPOLESTR pszDocString;
    LPOLESTR pszHelpFile;
    DWORD dwHelpContext;
};
INTERFACE_ID(IPropertyPageSite, "b196b28c-bab4-101a-b69c-00aa00341d07")
struct IPropertyPageSite : IUnknown {
    virtual HRESULT OnStatusChange(DWORD flags) = 0;
};
INTERFACE_ID(IPropertyPage, "b196b28d-bab4-101a-b69c-00aa00341d07")
struct IPropertyPage : IUnknown {
    virtual HRESULT SetPageSite(IPropertyPageSite* site) = 0;
    virtual HRESULT Activate(HWND parent, const RECT* place, BOOL modal) = 0;
    virtual HRESULT Deactivate() = 0;
    virtual HRESULT GetPageInfo(PROPPAGEINFO* info) = 0;
    virtual HRESULT SetObjects(ULONG count, IUnknown** objects) = 0;
    virtual HRESULT Show(UINT command) = 0;
    virtual HRESULT Move(const RECT* place) = 0;
    virtual HRESULT IsPageDirty() = 0;
    virtual HRESULT Apply() = 0;
    virtual HRESULT TranslateAccelerator(tagMSG* message) = 0;
};
// A property sheet around the pages; returns when the user has closed it.
HRESULT OleCreatePropertyFrame(HWND owner, UINT x, UINT y, LPCOLESTR caption, ULONG objectCount,
                               IUnknown** objects, ULONG pageCount, CLSID* pages, LCID locale, DWORD reserved,
                               void* reserved2);

// ---- facts about an object ----

INTERFACE_ID(IProvideClassInfo, "b196b283-bab4-101a-b69c-00aa00341d07")
struct IProvideClassInfo : IUnknown {
    virtual HRESULT GetClassInfo(ITypeInfo** info) = 0;
};
inline constexpr DWORD GUIDKIND_DEFAULT_SOURCE_DISP_IID = 1;
INTERFACE_ID(IProvideClassInfo2, "a6bc3ac0-dbaa-11ce-9de3-00aa004bb851")
struct IProvideClassInfo2 : IProvideClassInfo {
    virtual HRESULT GetGUID(DWORD kind, GUID* guid) = 0;
};

INTERFACE_ID(ISupportErrorInfo, "df0b3d60-548f-101b-8e65-08002b2bd119")
struct ISupportErrorInfo : IUnknown {
    virtual HRESULT InterfaceSupportsErrorInfo(REFIID iid) = 0;
};

// Everything a container and a control exchange at the start, in one call.
struct QACONTAINER {
    ULONG cbSize;
    IOleClientSite* pClientSite;
    IAdviseSink* pAdviseSink;
    IPropertyNotifySink* pPropertyNotifySink;
    IUnknown* pUnkEventSink;
    DWORD dwAmbientFlags;
    OLE_COLOR colorFore;
    OLE_COLOR colorBack;
};
struct QACONTROL {
    ULONG cbSize;
    DWORD dwMiscStatus;
    DWORD dwViewStatus;
    DWORD dwEventCookie;
    DWORD dwPropNotifyCookie;
    DWORD dwPointerActivationPolicy;
};
INTERFACE_ID(IQuickActivate, "cf51ed10-62fe-11cf-bf86-00a0c9034836")
struct IQuickActivate : IUnknown {
    virtual HRESULT QuickActivate(QACONTAINER* container, QACONTROL* control) = 0;
    virtual HRESULT SetContentExtent(SIZEL* size) = 0;
    virtual HRESULT GetContentExtent(SIZEL* size) = 0;
};
