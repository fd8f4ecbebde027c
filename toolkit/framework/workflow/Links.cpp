/*
 * Presents the step types that are links as objects. The registry walks the table of step types,
 * picks those that fit the wanted category and direction, and has makeLinkStep build an object for
 * each by its id. Such an object holds just a reference to its step type and takes names,
 * description and pictures from it whenever it is asked.
 */
#include "toolkit/framework/workflow/Links.h"

#include "platform/core/Translation.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Surface.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/framework/workflow/StepTypes.h"
#include "toolkit/support/Outputs.h"

namespace HM {
namespace {

using toolkit::give;
using toolkit::giveText;

class Link : public platform::Object<ILinkStep, ILink> {
public:
    explicit Link(const StepType& type) : type(type) {}

    HRESULT GetId(GUID* id) override { return give(id, type.id); }
    HRESULT SetLanguage(LONG language) override {
        return S_OK; // texts follow the language of the process
    }
    HRESULT GetName(BSTR* name) override { return giveText(name, platform::tr(type.name)); }
    HRESULT GetDescription(BSTR* description) override {
        return giveText(description, platform::tr(type.summary));
    }
    HRESULT GetLargeBitmaps(HBITMAP* colour, HBITMAP* alpha) override {
        return giveBitmaps({28, 28}, colour, alpha);
    }
    HRESULT GetSmallBitmaps(HBITMAP* colour, HBITMAP* alpha) override {
        // Wider than high: the icon is drawn 20 by 20, with 3 transparent columns on each side.
        return giveBitmaps({26, 20}, colour, alpha);
    }

private:
    HRESULT giveBitmaps(SIZE size, HBITMAP* colour, HBITMAP* alpha) const {
        // Both pointers are checked before any bitmap is made, so a refused call leaves none
        // behind.
        if (!colour || !alpha)
            return E_POINTER;
        // Splits the picture with its four channels into two bitmaps of 24 bits: the colours, and
        // the opacity as a grey value.
        const auto picture = renderIcon(type.icon, size);
        const auto colours = platform::Surface::create(size.cx, size.cy, platform::PixelFormat::Rgb24);
        const auto opacities = platform::Surface::create(size.cx, size.cy, platform::PixelFormat::Rgb24);
        for (int y = 0; y < size.cy; ++y)
            for (int x = 0; x < size.cx; ++x) {
                const BYTE opacity = picture->row(y)[4 * x + 3];
                // Pixels without opacity are black in the picture. They are made white here, for
                // whoever draws the colours without the second bitmap.
                colours->setPixel(x, y, opacity ? picture->pixel(x, y) : RGB(255, 255, 255));
                opacities->setPixel(x, y, RGB(opacity, opacity, opacity));
            }
        *colour = platform::addBitmap(colours);
        *alpha = platform::addBitmap(opacities);
        return S_OK;
    }

    // Not a copy, so the step type must outlive the link.
    const StepType& type;
};

class LinkRegistry : public platform::Object<ILinkRegistry> {
public:
    // `direction` is a set of bits: with both LINK_IN and LINK_OUT, links of either kind are
    // listed. Another category gives an empty list, not an error.
    HRESULT GetLinks(REFGUID category, LONG direction, IDSC_Vector** links) override {
        const auto found = makeVector();
        for (const StepType& type : stepTypes())
            if (category == LINKCATEGORY_WORKFLOW && type.isLink() &&
                (direction & (type.code == WF_LINKIN ? LINK_IN : LINK_OUT)))
                found->PushBack(makeValue(CComPtr<IUnknown>(makeLinkStep(type.id).p)), 1);
        return found.CopyTo(links);
    }
};

} // namespace

CComPtr<ILinkRegistry> makeLinkRegistry() { return new LinkRegistry; }

CComPtr<ILinkStep> makeLinkStep(REFGUID id) {
    // An id can be unknown, or belong to a step type that is no link; both give null.
    const StepType* const type = findStepType(id);
    return type && type->isLink() ? new Link(*type) : nullptr;
}

} // namespace HM
