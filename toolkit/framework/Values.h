// Values and collections in which the framework passes parameters. Collections store copies: callers reuse
// one value. A failing operation leaves its outputs alone.
#pragma once

#include "toolkit/framework/IP.h"

namespace HM {

inline constexpr LONG DSV_LONG = 1, DSV_BOOL = 2, DSV_TEXT = 3, DSV_OBJECT = 4;

// Long and bool read as each other, and so do the two kinds of text; anything else fails. Texts belong to the
// value and hold until it is written or released.
INTERFACE_ID(IDSVar, "c6ff1cb6-e420-40ae-a1c5-b0240ac43e2b")
struct IDSVar : IUnknown {
    virtual HRESULT GetLong(LONG* value) = 0;
    virtual HRESULT GetBool(BYTE* value) = 0;
    virtual HRESULT GetString(const char** text) = 0;
    virtual HRESULT GetWide(const WCHAR** text) = 0;
    virtual HRESULT GetObject(IUnknown** object) = 0;
    virtual HRESULT SetAsLong(LONG value) = 0;
    virtual HRESULT SetAsBool(BYTE value) = 0;
    virtual HRESULT SetAsWide(const WCHAR* text) = 0;
    virtual HRESULT Convert(LONG type) = 0;
};

INTERFACE_ID(IDSC_Vector, "21e145d0-da54-402c-95db-b41e0b25fc8a")
struct IDSC_Vector : IUnknown {
    virtual HRESULT GetCount(LONG* count) = 0;
    virtual HRESULT GetItem(LONG index, IDSVar** value, LONG reserved) = 0;
    virtual HRESULT PushBack(IDSVar* value, LONG reserved) = 0;
};

// In order of insertion.
INTERFACE_ID(IDSC_Map, "116c6e9c-8f71-49d0-aa8b-8995b92bfd1f")
struct IDSC_Map : IUnknown {
    virtual HRESULT Insert(const WCHAR* key, IDSVar* value, LONG reserved, LONG reserved2) = 0;
    virtual HRESULT GetCount(LONG* count) = 0;
    virtual HRESULT GetEntry(LONG index, const WCHAR** key, IDSVar** value) = 0;
};

// Parameters of a workflow step, by name.
INTERFACE_ID(IHMParams, "00524b8c-4311-49f3-8f77-8e21393bbb0e")
struct IHMParams : IUnknown {
    virtual HRESULT GetBool(const char* name, BYTE* value) = 0;
    virtual HRESULT GetLong(const char* name, LONG* value) = 0;
    virtual HRESULT GetString(const char* name, const WCHAR** text) = 0;
    virtual HRESULT GetList(const char* name, IDSC_Vector** list) = 0;
    virtual HRESULT PutItem(const char* name, IDSVar* value) = 0;
    virtual HRESULT PutString(const char* name, const WCHAR* text) = 0;
    virtual HRESULT PutObject(const char* name, IUnknown* object) = 0;
};

} // namespace HM
