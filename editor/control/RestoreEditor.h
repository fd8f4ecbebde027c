// For hosts that keep the editor's properties (IPersistStreamInit) from one session to the next. With its
// window the editor takes several of them from the library's profile instead, which is as new unless the host
// keeps the registry in a file. A control without a window still has the saved ones.
#pragma once

#include "editor/control/TecTypes.h"
#include "platform/com/Streams.h"

// Call it once the editor has its window. `saved` is what IPersistStreamInit::Save wrote.
inline HRESULT RestoreEditor(ITec* editor, IStream* saved) {
    CComPtr<ITec> windowless;
    HRESULT result = windowless.CoCreateInstance(CLSID_Tec);
    if (SUCCEEDED(result))
        result = CComQIPtr<IPersistStreamInit>(windowless)->Load(saved);
    if (FAILED(result))
        return result;
    const auto copy = [&]<class Value>(HRESULT (ITec::*get)(Value*), HRESULT (ITec::*put)(Value)) {
        Value value{};
        if (SUCCEEDED((windowless.p->*get)(&value)))
            (editor->*put)(value);
    };
    copy(&ITec::get_BorderVisible, &ITec::put_BorderVisible);
    copy(&ITec::get_HeaderFooterVisible, &ITec::put_HeaderFooterVisible);
    copy(&ITec::get_CustomMenuVisible, &ITec::put_CustomMenuVisible);
    copy(&ITec::get_ReadOnly, &ITec::put_ReadOnly);
    copy(&ITec::get_EnablePrintDialog, &ITec::put_EnablePrintDialog);
    copy(&ITec::get_EnableVerifier, &ITec::put_EnableVerifier);
    copy(&ITec::get_ProofStopOn, &ITec::put_ProofStopOn);
    copy(&ITec::get_SuspectCharConfidenceThreshold, &ITec::put_SuspectCharConfidenceThreshold);
    copy(&ITec::get_SuspectWordColor, &ITec::put_SuspectWordColor);
    copy(&ITec::get_NondictWordColor, &ITec::put_NondictWordColor);
    copy(&ITec::get_RejectCharColor, &ITec::put_RejectCharColor);
    copy(&ITec::get_SuspectCharColor, &ITec::put_SuspectCharColor);
    copy(&ITec::get_MissingCharColor, &ITec::put_MissingCharColor);
    copy(&ITec::get_LearntCharColor, &ITec::put_LearntCharColor);
    return S_OK;
}
