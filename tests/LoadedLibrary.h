// The library as a host has it: loaded as long as this stands. Tests that call its classes directly need it
// too, since texts, registered messages and type descriptions are there only while it is loaded.
#pragma once

#include "frame/control/LumericModule.h"

#include <gtest/gtest.h>

class LoadedLibrary {
public:
    LoadedLibrary() { EXPECT_NE(module, nullptr); }
    ~LoadedLibrary() { FreeLibrary(module); }
    LoadedLibrary(const LoadedLibrary&) = delete;
    LoadedLibrary& operator=(const LoadedLibrary&) = delete;

    template <class Function>
    Function* entry(const char* name) const {
        return reinterpret_cast<Function*>(GetProcAddress(module, name));
    }
    HRESULT call(const char* name) const { return entry<HRESULT()>(name)(); }
    AFX_MODULE_STATE* state() const {
        return platform::moduleState(reinterpret_cast<void*>(entry<HRESULT()>("DllCanUnloadNow")));
    }

    const HMODULE module = LoadLibrary(u"Lumeric.dll");
};
