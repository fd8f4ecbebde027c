// Saving a control into a storage without risk to what the storage holds. The class library replaces the
// stream first and only then writes, so that a failure leaves neither the old contents nor the new.
#pragma once

#include "platform/atl/Persist.h"

// Writes a new stream beside the control's, and swaps the two once it is complete. Does not change the dirty
// flag.
HRESULT ReplaceContents(IStorage* pStorage, IPersistStreamInit& control);

template <class T>
class CSafePersistStorage : public IPersistStorageImpl<T> {
public:
    HRESULT Save(IStorage* pStorage, BOOL fSameAsLoad) override {
        T& control = *static_cast<T*>(this);
        const HRESULT result = ReplaceContents(pStorage, control);
        if (SUCCEEDED(result) && fSameAsLoad)
            control.m_bRequiresSave = FALSE;
        return result;
    }
};
