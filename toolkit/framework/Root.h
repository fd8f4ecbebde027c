// The root of a document or of the application: its event manager, its properties and the factory of
// framework objects. A document's root inherits properties from the application's.
#pragma once

#include "toolkit/framework/Events.h"

namespace HM {

// Entries of the property store: two objects (IDocument, IWFDescription), longs, and a text.
inline constexpr char PROP_DOCUMENT[] = "wfdoc";
inline constexpr char PROP_WORKFLOW[] = "wfd";
inline constexpr char PROP_EXPORTMANAGER[] = "expmgr";
inline constexpr char PROP_UILANGUAGE[] = "uilang";
inline constexpr char PROP_SETTINGSID[] = "crsid";
inline constexpr char PROP_WORKFLOWFLAGS[] = "cwfpf";
inline constexpr char PROP_APPWINDOW[] = "uapphwnd";
inline constexpr char PROP_OLEWINDOW[] = "olehwnd";
inline constexpr char PROP_APPNAME[] = "uappname";
inline constexpr LONG WFFLAG_BUILTIN = 0x20; // in PROP_WORKFLOWFLAGS: proofing follows PROP_SETTINGSID

// Getters return S_OK exactly when the entry exists here or in a parent.
INTERFACE_ID(IPropertyStore, "7de0809a-d22a-4f04-a819-72c6f2771350")
struct IPropertyStore : IUnknown {
    virtual HRESULT GetItem(const char* name, IDSVar** value) = 0;
    virtual HRESULT GetLong(const char* name, LONG* value) = 0;
    virtual HRESULT GetString(const char* name, const WCHAR** text) = 0;
    virtual HRESULT GetObject(const char* name, IUnknown** object) = 0;
    virtual HRESULT AddLong(const char* name, LONG value) = 0; // fails when the name exists here
    virtual HRESULT SetLong(const char* name, LONG value) = 0; // only an existing entry, where it stands
    virtual HRESULT PutString(const char* name, const WCHAR* text) = 0;
    virtual HRESULT PutObject(const char* name, IUnknown* object) = 0; // null removes the entry here
    virtual HRESULT SetParent(IPropertyStore* parent) = 0;
    virtual HRESULT Hide(const char* name) = 0; // stops inheriting that name
};

INTERFACE_ID(IDLMManager, "85077f7e-623b-4c38-8ede-5f804d7b0108")
struct IDLMManager : IUnknown {
    virtual HRESULT CreateInstance(REFCLSID clsid, REFIID iid, void** object) = 0;
    virtual HRESULT GetTypeCode(REFGUID activityClass, REFGUID activityInterface, LONG* code) = 0;
    virtual HRESULT GetClassId(LONG code, GUID* activityClass) = 0;
};

INTERFACE_ID(IHollowmere, "eb1354be-b878-4a86-b99b-b851d7258c47")
struct IHollowmere : IUnknown {
    virtual HRESULT GetEventManager(IUnknown** manager) = 0;
    virtual HRESULT GetPropertyStore(IPropertyStore** store) = 0;
    virtual HRESULT GetDLMManager(IDLMManager** manager) = 0;
    // Only for a private root made by the factory.
    virtual HRESULT Initialize(LONG reserved) = 0;
    virtual HRESULT Terminate() = 0;
};

} // namespace HM
