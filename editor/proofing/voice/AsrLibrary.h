// One library of a speech engine, loaded at run time.
#pragma once

#include "platform/core/Modules.h"
#include "platform/core/Text.h"
#include "toolkit/speech/SpeechEngines.h"

#include <map>
#include <span>
#include <type_traits>

class CAsrLibrary {
public:
    CAsrLibrary() = default;
    ~CAsrLibrary() { Free(); }
    CAsrLibrary(const CAsrLibrary&) = delete;
    CAsrLibrary& operator=(const CAsrLibrary&) = delete;

    // Loads by the full path and looks the entry points up. The folder is in UTF-8 and ends with a separator.
    bool Load(const char* pszFolder, LPCWSTR pszName, std::span<const VqrEntryPoint> entryPoints);
    void Free();
    bool Has(const VqrEntryPoint& entryPoint) const { return Find(entryPoint) != nullptr; }

    // Calls a function. One that is missing gives VQR_FAILED, or no text.
    template <class Result, class... Parameters>
    Result operator()(const VqrFunction<Result(Parameters...)>& function,
                      std::type_identity_t<Parameters>... arguments) const {
        const auto pfnCall = reinterpret_cast<Result (*)(Parameters...)>(Find(function));
        if constexpr (std::is_same_v<Result, int>)
            return LogResult(function.name, pfnCall ? pfnCall(arguments...) : VQR_FAILED);
        else
            return pfnCall ? pfnCall(arguments...) : nullptr;
    }

private:
    FARPROC Find(const VqrEntryPoint& entryPoint) const;
    static int LogResult(const char* pszFunction, int nResult);

    HMODULE m_hModule = nullptr;
    std::map<std::string_view, FARPROC> m_entryPoints; // by their plain names
};

CString PathFromUtf8(const char* pszPath);
