// A source of texts that counts how often it is asked.
#pragma once

#include "platform/com/DataObject.h"

#include <map>
#include <string>

// Offers each text under its clipboard format, in a global memory block. The tests compare asked
// before and after an operation to see whether data was really rendered or only offered.
class TextData final : public platform::Object<IDataObject> {
public:
    explicit TextData(std::map<UINT, std::string> texts) : texts(std::move(texts)) {}

    HRESULT GetData(FORMATETC* format, STGMEDIUM* medium) override {
        const HRESULT offered = QueryGetData(format);
        // A refused request returns before the counter, so asked counts only the texts handed out.
        if (offered != S_OK)
            return offered;
        asked++;
        // QueryGetData has found the format already, so the brackets can't add an empty entry.
        const std::string& text = texts[format->cfFormat];
        *medium = {};
        medium->tymed = TYMED_HGLOBAL;
        // A new block for each request, which the receiver releases with the medium.
        medium->hGlobal = platform::makeGlobal({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
        return S_OK;
    }
    HRESULT QueryGetData(FORMATETC* format) override {
        // An unknown format has its own error; for a known one the rest of the request is compared
        // with what a memory block offers.
        return texts.count(format->cfFormat)
                   ? platform::matches(platform::globalFormat(format->cfFormat), *format)
                   : DV_E_CLIPFORMAT;
    }
    HRESULT EnumFormatEtc(DWORD, IEnumFORMATETC** formats) override {
        std::vector<FORMATETC> list;
        for (const auto& text : texts)
            list.push_back(platform::globalFormat(text.first));
        return platform::makeFormatList(list).CopyTo(formats);
    }

    std::map<UINT, std::string> texts;
    int asked = 0;
};
