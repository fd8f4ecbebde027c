// The objects of a dictation product, which a machine may have installed, and the sinks that it calls.
// The product fixes the slot of each method. A deleted `Slot` holds the place of one that nobody here calls;
// the sinks' `Unused` methods are notifications that need no action.
#pragma once

#include "platform/com/Unknown.h"

// Class ids name what can be created, interface ids what an object can be asked for.
// DictationProduct registers each of these classes.
CLASS_ID(VytVersion, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b101")
CLASS_ID(VytVCmd, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b102")
CLASS_ID(VytDictCustom, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b103")
CLASS_ID(VytDictMode, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b104")

INTERFACE_ID(IVytVCmdNotifySinkW, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b111")
struct IVytVCmdNotifySinkW : IUnknown {
    // Slots count from 0 and IUnknown takes 0 to 2, so this is slot 3. A sink has to implement
    // only the pure methods; the others have a default.
    virtual HRESULT OnCommandRecognize(LPCWSTR command, DWORD number, DWORD flags, DWORD dataSize,
                                       void* data) = 0;
    virtual HRESULT Unused4(DWORD, DWORD, DWORD) { return S_OK; }
    virtual HRESULT Unused5(DWORD, DWORD) { return S_OK; }
};

INTERFACE_ID(IVytDictCustomNotifySinkW, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b112")
struct IVytDictCustomNotifySinkW : IUnknown {
    // Keeps OnTextChange in slot 4. Without it, calls meant for one method would reach another,
    // and the compiler would not notice.
    virtual HRESULT Unused3() { return S_OK; }
    virtual HRESULT OnTextChange(DWORD start, DWORD length, LPCWSTR text, DWORD selectionStart,
                                 DWORD selectionLength) = 0;
    virtual HRESULT Unused5() { return S_OK; }
    virtual HRESULT Unused6() { return S_OK; }
    // The unnamed parameters matter too: the signature has to match what the caller passes.
    virtual HRESULT Unused7(DWORD, DWORD) { return S_OK; }
    virtual HRESULT Unused8(DWORD, DWORD) { return S_OK; }
    virtual HRESULT Unused9() { return S_OK; }
};

INTERFACE_ID(IVytVersion, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b113")
struct IVytVersion : IUnknown {
    // A deleted virtual function still takes its place in the table, but a call to it does not
    // compile. It is not pure either, so a class can implement the interface without mentioning
    // it. Two of them put GetVersion in slot 5.
    virtual void Slot3() = delete;
    virtual void Slot4() = delete;
    virtual HRESULT GetVersion(WORD* major, WORD* minor, WORD* build) = 0;
};

INTERFACE_ID(IVytVMenu, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b114")
struct IVytVMenu : IUnknown {
    virtual HRESULT Add(DWORD number, LPCWSTR command, LPCWSTR category, LPCWSTR description, LPCWSTR action,
                        DWORD flags) = 0;
    virtual void Slot4() = delete;
    virtual HRESULT Activate(BOOL active) = 0;
};

INTERFACE_ID(IVytVCmd, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b115")
struct IVytVCmd : IUnknown {
    virtual HRESULT Register(LPCWSTR application, DWORD flags, REFIID sinkId, IUnknown* sink) = 0;
    // `menuId` must name the interface as which the caller will use the pointer returned in
    // `menu`.
    virtual HRESULT CreateMenu(LPCWSTR application, LPCWSTR state, WORD language, LPCWSTR dialect,
                               DWORD flags, REFIID menuId, void** menu) = 0;
};

INTERFACE_ID(IVytDictCustom, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b116")
struct IVytDictCustom : IUnknown {
    virtual HRESULT Register(DWORD flags, REFIID sinkId, IUnknown* sink) = 0;
    virtual void Slot4() = delete;
    virtual void Slot5() = delete;
    virtual void Slot6() = delete;
    virtual void Slot7() = delete;
    virtual void Slot8() = delete;
    virtual void Slot9() = delete;
    // Register is slot 3 and six placeholders follow, so this is slot 10.
    virtual HRESULT Activate(BOOL active) = 0;
};

// Unscoped, so the values convert without a cast to both the DWORD flags and the int mode below.
enum { VYT_MODE_OFF = 1, VYT_MODE_ON = 2, VYT_REGISTER_MODE = 4 };

INTERFACE_ID(IVytDictMode, "3f1d6a20-7c54-4b0e-9a31-52e8c0d7b117")
struct IVytDictMode : IUnknown {
    virtual HRESULT Register(DWORD flags, REFIID sinkId, IUnknown* sink) = 0;
    virtual void Slot4() = delete;
    virtual void Slot5() = delete;
    virtual HRESULT SetMode(int mode) = 0;
};
