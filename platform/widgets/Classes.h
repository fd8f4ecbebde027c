// The window procedures of all controls: each is defined in the file that is named after its control.
#pragma once

#include "platform/core/Types.h"

namespace platform {

// Declares the window procedures that the table in Classes.cpp joins to class names. They share
// the signature of WNDPROC, so one column of the table can hold them, and messages reach them
// through the registered class. A new control needs a declaration here and a row there.
LRESULT buttonProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT staticProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT editProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// Registered under two names, RICHEDIT_CLASS and RICHEDIT_CLASS10.
LRESULT richEditProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// Serves ordinary list boxes and, as comboListClass, the list that drops down from a combo box.
LRESULT listBoxProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT comboBoxProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT comboBoxExProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT headerProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT listViewProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT treeViewProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT toolBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT toolTipsProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT tabProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT scrollBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT statusBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT progressBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT upDownProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT trackBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

} // namespace platform
