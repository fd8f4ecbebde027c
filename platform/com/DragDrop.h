// Drag and drop between windows: targets register with their window, the source runs the drag as a loop on
// its own thread.
#pragma once

#include "platform/com/DataObject.h"

inline constexpr DWORD DROPEFFECT_NONE = 0, DROPEFFECT_COPY = 1, DROPEFFECT_MOVE = 2, DROPEFFECT_LINK = 4,
                       DROPEFFECT_SCROLL = 0x80000000;
using DROPEFFECT = DWORD;

inline constexpr HRESULT DRAGDROP_S_DROP = 0x00040100;
inline constexpr HRESULT DRAGDROP_S_CANCEL = 0x00040101;
inline constexpr HRESULT DRAGDROP_S_USEDEFAULTCURSORS = 0x00040102;
inline constexpr HRESULT DRAGDROP_E_NOTREGISTERED = HRESULT(0x80040100);
inline constexpr HRESULT DRAGDROP_E_ALREADYREGISTERED = HRESULT(0x80040101);
inline constexpr HRESULT DRAGDROP_E_INVALIDHWND = HRESULT(0x80040102);

INTERFACE_ID(IDropSource, "00000121-0000-0000-c000-000000000046")
struct IDropSource : IUnknown {
    virtual HRESULT QueryContinueDrag(BOOL escape, DWORD keys) = 0;
    virtual HRESULT GiveFeedback(DWORD effect) = 0;
};

INTERFACE_ID(IDropTarget, "00000122-0000-0000-c000-000000000046")
struct IDropTarget : IUnknown {
    virtual HRESULT DragEnter(IDataObject* data, DWORD keys, POINTL point, DWORD* effect) = 0;
    virtual HRESULT DragOver(DWORD keys, POINTL point, DWORD* effect) = 0;
    virtual HRESULT DragLeave() = 0;
    virtual HRESULT Drop(IDataObject* data, DWORD keys, POINTL point, DWORD* effect) = 0;
};

// A registration ends with its window.
HRESULT RegisterDragDrop(HWND window, IDropTarget* target);
HRESULT RevokeDragDrop(HWND window);
// At each step, even while the pointer is still, the innermost registered window under it gets Enter or Over,
// the source GiveFeedback. `allowed` limits the effects; returns DRAGDROP_S_DROP or DRAGDROP_S_CANCEL.
HRESULT DoDragDrop(IDataObject* data, IDropSource* source, DWORD allowed, DWORD* effect);

namespace platform {
// The registered target of exactly this window; empty when none.
CComPtr<IDropTarget> dropTarget(HWND window);
} // namespace platform
