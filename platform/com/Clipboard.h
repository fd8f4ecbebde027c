// The clipboard: blocks of data by format with the window that owns them, or a data object that renders on
// demand. CF_TEXT and CF_UNICODETEXT are each made from the other where only one was given.
#pragma once

#include "platform/com/DataObject.h"

inline constexpr HRESULT CLIPBRD_E_CANT_OPEN = HRESULT(0x800401D0);
inline constexpr HRESULT CLIPBRD_E_BAD_DATA = HRESULT(0x800401D3);

BOOL OpenClipboard(HWND window); // FALSE while another window has it open
BOOL CloseClipboard();
BOOL EmptyClipboard();                             // the window that opened the clipboard becomes its owner
HANDLE SetClipboardData(UINT format, HANDLE data); // the clipboard takes ownership of the block
HANDLE GetClipboardData(UINT format);              // the clipboard keeps ownership
BOOL IsClipboardFormatAvailable(UINT format);
int CountClipboardFormats();
HWND GetClipboardOwner();
HWND GetOpenClipboardWindow();
DWORD GetClipboardSequenceNumber(); // changes whenever the contents are replaced

HRESULT OleSetClipboard(IDataObject* data); // null empties it
HRESULT OleGetClipboard(IDataObject** data);
HRESULT OleFlushClipboard(); // renders every format now; nobody owns the clipboard afterwards
HRESULT OleIsCurrentClipboard(IDataObject* data); // S_OK or S_FALSE

namespace platform {
// What an object that came from the clipboard or a drop gives in that format; nothing without it.
std::vector<uint8_t> bytesOf(IDataObject& data, UINT format);
} // namespace platform
