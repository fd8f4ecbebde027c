/*
 * Picks the engine class for a type number and holds the posting that the engines share. Post
 * sends a bare pointer, so its text must outlive the call, while PostResult hands its text to
 * PostVoiceText. Both end in CheckPosted, which shows a failed post and passes it on as false.
 */
#include "editor/proofing/voice/AsrSupport.h"

#include "editor/proofing/voice/AsrMerlow.h"
#include "editor/proofing/voice/AsrQuindle.h"
#include "editor/proofing/voice/VoiceMessages.h"
#include "platform/dialogs/MessageBox.h"

std::unique_ptr<CAsrSupport> CAsrSupport::Create(int nType, HWND hWnd) {
    if (nType == ASR_MERLOW)
        return std::make_unique<CMerlow>(hWnd);
    if (nType == ASR_QUINDLE)
        return std::make_unique<CQuindle>(hWnd);
    return nullptr;
}

bool CAsrSupport::Post(UINT nMessage, LPCWSTR pszConstant) const {
    return CheckPosted(PostMessageW(m_hWnd, nMessage, 0, reinterpret_cast<LPARAM>(pszConstant)));
}

bool CAsrSupport::PostResult(const CString& text) const {
    return CheckPosted(PostVoiceText(m_hWnd, WM_VOICE_RESULT, text));
}

bool CAsrSupport::CheckPosted(BOOL bPosted) const {
    if (!bPosted)
        MessageBoxW(m_hWnd, u"Function PostThreadMessage failed.", nullptr, MB_OK);
    return bPosted;
}

// The result points into the vector and is valid only while that stays unchanged.
const VqrEngineRecord* CAsrSupport::FindEngine(const std::vector<VqrEngineRecord>& engines, LPCWSTR pszName) {
    for (const VqrEngineRecord& engine : engines)
        if (std::u16string_view(engine.name) == pszName)
            return &engine;
    return nullptr;
}
