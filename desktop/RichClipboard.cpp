#include "desktop/RichClipboard.h"

#include "platform/com/Clipboard.h"

#include <algorithm>

namespace desktop {

namespace {

// What another program offers. It is asked only when somebody here wants it.
class OutsideData : public platform::Object<IDataObject> {
public:
    OutsideData(std::shared_ptr<SelectionReader> reader, std::vector<TakenType> types)
        : reader(std::move(reader)), types(std::move(types)) {}

    HRESULT GetData(FORMATETC* format, STGMEDIUM* medium) override {
        const HRESULT offered = QueryGetData(format);
        if (offered != S_OK)
            return offered;
        const Bytes data = reader->Read(find(format->cfFormat)->type);
        if (data.empty())
            return DV_E_FORMATETC;
        *medium = {};
        medium->tymed = TYMED_HGLOBAL;
        medium->hGlobal = platform::makeGlobal(FromOutside(format->cfFormat, data));
        return S_OK;
    }
    HRESULT QueryGetData(FORMATETC* format) override {
        const auto found = find(format->cfFormat);
        return found == types.end() ? DV_E_CLIPFORMAT
                                    : platform::matches(platform::globalFormat(found->format), *format);
    }
    HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** formats) override {
        std::vector<FORMATETC> list;
        if (direction == DATADIR_GET)
            for (const TakenType& each : types)
                list.push_back(platform::globalFormat(each.format));
        return platform::makeFormatList(std::move(list)).CopyTo(formats);
    }

private:
    std::vector<TakenType>::const_iterator find(UINT format) const {
        return std::ranges::find(types, format, &TakenType::format);
    }

    const std::shared_ptr<SelectionReader> reader;
    const std::vector<TakenType> types;
};

} // namespace

RichClipboard::RichClipboard()
    : owner([this](const std::string& type) { return given ? DataAs(type, *given.p) : Bytes(); }) {}

RichClipboard::~RichClipboard() {
    if (taken && OleIsCurrentClipboard(taken) == S_OK)
        OleSetClipboard(nullptr); // nobody will be asked any more
}

void RichClipboard::give() {
    CComPtr<IDataObject> data;
    if (FAILED(OleGetClipboard(&data)))
        return;
    if (std::vector<std::string> types = TypesOf(*data.p); !types.empty()) {
        given = data;
        owner.Offer(std::move(types), reader->Now());
    }
}

bool RichClipboard::take() {
    const xcb_window_t other = reader->Owner();
    if (!other || other == owner.Window())
        return false;
    std::vector<TakenType> types = TakenTypes(reader->Types());
    // A clipboard manager may have taken over our text, without its formats.
    const bool textAlone =
        std::ranges::all_of(types, [](const TakenType& each) { return each.format == CF_UNICODETEXT; });
    if (types.empty() ||
        (textAlone && given && reader->Read(types[0].type) == DataAs(types[0].type, *given.p)))
        return false;
    given.Release();
    taken = platform::make<OutsideData>(reader, std::move(types));
    return SUCCEEDED(OleSetClipboard(taken));
}

} // namespace desktop
