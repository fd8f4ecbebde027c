// Looking up window classes. For this folder only.
#pragma once

#include "platform/user/WindowRecord.h"

inline constexpr DWORD ERROR_TLW_WITH_WSCHILD = 1406, ERROR_CANNOT_FIND_WND_CLASS = 1407,
                       ERROR_CLASS_ALREADY_EXISTS = 1410, ERROR_CLASS_DOES_NOT_EXIST = 1411;

namespace platform {

// The class of that module, else a global one. A name may be an atom cast to a pointer.
std::shared_ptr<WindowClass> findClass(LPCWSTR name, HINSTANCE instance);

// The system's own classes, registered when a class is first looked for. The folders that implement them
// define these two.
void registerDialogs(); // dialogs and menus
void registerWidgets();

} // namespace platform
