#include "desktop/RichClipboard.h"

#include "platform/com/Clipboard.h"

#include <algorithm>

namespace desktop {

namespace {

constexpr DWORD patience = 5000; // of other programs with this one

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
    : owner("CLIPBOARD", patience,
            [this](const std::string& type) { return given ? DataAs(type, *given.p) : Bytes(); }) {}

RichClipboard::~RichClipboard() {
    if (taken && OleIsCurrentClipboard(taken) == S_OK)
        OleSetClipboard(nullptr); // nobody will be asked any more
    given.Release();              // whoever asks from now on gets nothing
}

// Contents that only this program can use are offered, too: whoever owns the desktop's clipboard afterwards
// has newer ones.
void RichClipboard::give() {
    CComPtr<IDataObject> data;
    if (CountClipboardFormats() == 0 || FAILED(OleGetClipboard(&data)))
        return;
    std::vector<std::string> types = TypesOf(*data.p);
    if (types.empty())
        types = {"application/x-lumeric"};
    given = data;
    owner.Offer(std::move(types), reader->Now());
}

bool RichClipboard::take() {
    const xcb_window_t other = reader->Owner();
    if (!other || other == owner.Window().window)
        return false;
    const std::vector<std::string> offered = reader->Types();
    if (isOurs(offered))
        return false;
    given.Release();
    std::vector<TakenType> types = TakenTypes(offered);
    taken.Release();
    if (!types.empty())
        taken = platform::make<OutsideData>(reader, std::move(types));
    return SUCCEEDED(OleSetClipboard(taken)); // null: nothing that can be used here
}

// A clipboard manager may have taken over what was given, without some of its formats.
bool RichClipboard::isOurs(const std::vector<std::string>& offered) {
    if (!given)
        return false;
    for (const std::string& type : TypesOf(*given.p))
        if (std::ranges::count(offered, type))
            return reader->Read(type) == DataAs(type, *given.p);
    return false;
}

} // namespace desktop
