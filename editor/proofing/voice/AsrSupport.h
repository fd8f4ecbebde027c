// An embedded speech engine as the proofreading dialog uses it. Results go to one window: VoiceMessages.h.
//
// Initialize; then for each grammar Init, CreateCtxFromGrammar, OpenRecognizer, LoadContext,
// OpenRecAcqChannel, StartRec, and back by StopRec, CloseRecAcqChannel, DestroyCtxAndGrammar,
// CloseRecognizer; at last UnInitialize. Paths are in UTF-8.
#pragma once

#include "editor/proofing/voice/AsrLibrary.h"

#include <memory>
#include <vector>

enum { ASR_MERLOW, ASR_QUINDLE };

inline constexpr LPCWSTR ASR_GRAMMAR_SOURCE = u"GRMAGENT.bnf", ASR_GRAMMAR_COMPILED = u"GRMAGENT.grm";

class CAsrSupport {
public:
    // Marks the operations that return true when they FAIL. The others return true when they succeed.
    using Failed = bool;

    static std::unique_ptr<CAsrSupport> Create(int nType, HWND hWnd); // null for an unknown type

    virtual ~CAsrSupport() = default;
    virtual Failed Initialize(const char* pszFolder) = 0;
    virtual bool Init(const char* pszBnfPath, const char* pszGrmPath, int nUILanguage) = 0;
    virtual bool UnInitialize() = 0;
    virtual Failed OpenRecognizer() = 0;
    virtual bool CloseRecognizer() = 0;
    virtual Failed OpenRecAcqChannel() = 0;
    virtual bool CloseRecAcqChannel() = 0;
    virtual Failed CreateCtxFromGrammar(const char* pszFolder) = 0;
    virtual bool DestroyCtxAndGrammar() = 0;
    virtual Failed LoadContext() = 0;
    virtual bool GetCompileError(CString& strErrors, DWORD& nCount) = 0;
    virtual void DoRecognition() = 0; // recognises on the caller's thread until StopRec
    virtual bool GetEngineFlag() const = 0;
    virtual bool StopRec() = 0;
    virtual bool StartRec() = 0;

protected:
    static constexpr int CALLBACKS_VERSION = 100;
    static constexpr DWORD BUFFER_SAMPLES = 1100;
    static constexpr LPCWSTR NO_RECOGNITION = u"--- NO RECOGNITION ---";

    explicit CAsrSupport(HWND hWnd) : m_hWnd(hWnd) {}

    // Both show a message box when they fail.
    bool Post(UINT nMessage, LPCWSTR pszConstant = nullptr) const;
    bool PostResult(const CString& text) const;

    // Sizes come from the engine or from a file. One beyond all reason counts as a lack of memory too.
    template <class Buffer>
    static bool Allocate(Buffer& buffer, size_t nCount) {
        constexpr size_t MOST_BYTES = 64 << 20;
        if (nCount > MOST_BYTES / sizeof(typename Buffer::value_type))
            return false;
        try {
            buffer.resize(nCount);
        } catch (const std::bad_alloc&) {
            return false;
        }
        return true;
    }

    // `getString(&score, buffer, &length)` is the engine's function for one utterance. The text stays empty
    // when the engine is too unsure of it. Returns the engine's error, or VQR_OUT_OF_MEMORY.
    template <class GetString>
    static int ReadUtterance(GetString getString, CString& text) {
        constexpr int LEAST_SCORE = 3001;
        int nScore = 0;
        DWORD nLength = 0;
        int nError = getString(&nScore, nullptr, &nLength);
        std::u16string buffer;
        if (nError == 0 && !Allocate(buffer, nLength))
            nError = VQR_OUT_OF_MEMORY;
        if (nError == 0 && nLength > 0)
            nError = getString(&nScore, buffer.data(), &nLength);
        text = nError == 0 && nScore >= LEAST_SCORE ? buffer.c_str() : u"";
        return nError;
    }

    // `list(records, &count)` is asked for the count, then for the records. Returns its error, or
    // VQR_OUT_OF_MEMORY.
    template <class Record, class List>
    static int ReadList(List list, std::vector<Record>& records) {
        DWORD nCount = 0;
        if (const int nError = list(nullptr, &nCount))
            return nError;
        if (!Allocate(records, nCount))
            return VQR_OUT_OF_MEMORY;
        return nCount > 0 ? list(records.data(), &nCount) : 0;
    }
    static const VqrEngineRecord* FindEngine(const std::vector<VqrEngineRecord>& engines, LPCWSTR pszName);

    const HWND m_hWnd;
    CAsrLibrary m_audio;

private:
    bool CheckPosted(BOOL bPosted) const;
};
