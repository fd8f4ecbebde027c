// How the classes of the library are registered. Controls share one script and property pages another; each
// class only says what is special about it, in its declaration:
//
//     DECLARE_CLASS_REGISTRATION({.script = IDR_TVC,
//                                 .name = u"Tvc",
//                                 .description = u"Quorval Glimmerkit Thumbnail View Control",
//                                 .bitmap = 150})
//     DECLARE_CLASS_REGISTRATION({.script = IDR_TVCPROPS, .name = u"TvcProps"})
//
// and module/Lumeric.rc has a row for each script id.
#pragma once

#include "platform/com/Ole.h"

struct ClassRegistration {
    UINT script;
    LPCWSTR name;                  // the middle of "Lumeric.Tvc.16"
    LPCWSTR description = nullptr; // without a version; none gives "<name> Class"
    int bitmap = 0;                // in the tool box of a designer
    DWORD miscStatus = OLEMISC_RECOMPOSEONRESIZE | OLEMISC_CANTLINKINSIDE | OLEMISC_INSIDEOUT |
                       OLEMISC_ACTIVATEWHENVISIBLE | OLEMISC_SETCLIENTSITEFIRST;
    LPCWSTR version = u"6.0";
};

HRESULT UpdateClassRegistration(REFCLSID clsid, const ClassRegistration& facts, BOOL enter);

#define DECLARE_CLASS_REGISTRATION(...)                                                                      \
    static HRESULT UpdateRegistry(BOOL enter) {                                                              \
        return UpdateClassRegistration(GetObjectCLSID(), __VA_ARGS__, enter);                                \
    }
