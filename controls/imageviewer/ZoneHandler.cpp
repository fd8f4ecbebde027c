/*
 * Converts lengths, rectangles and zone outlines between twips, 1440 to the inch, and pixels of
 * the scaled image. Single lengths use the zoom as it is, whereas rectangles, and shapes on their
 * way to pixels, go through toolkit functions that take a whole percentage. Shapes on their way to
 * twips are converted edge by edge with the length formula and then handed to a newly created
 * framework object.
 */
#include "controls/imageviewer/ZoneHandler.h"

#include "frame/control/TraceScope.h"
#include "frame/text/HLEMeasure.h"
#include "toolkit/framework/Ids.h"

#include <span>

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr int TWIPS = 1440; // an inch

// A zoom of 0.333 becomes 33; one below 0.005 becomes 0, which is why ScaleRectToTwips tests the
// percentage and not the zoom.
int WholePercent(double zoom) { return int(zoom * 100 + 0.5); }

} // namespace

// At 300 dpi and a zoom of 0.5, 1440 twips give 150 pixels, and ToTwips turns these 150 back into
// 1440.
int ZoneHandler::ToPixels(int twips, int dpi, double zoom) { return int(twips * zoom * dpi / TWIPS + 0.5); }
int ZoneHandler::ToTwips(int pixels, int dpi, double zoom) {
    return zoom > 0 && dpi ? int(pixels / zoom * TWIPS / dpi + 0.5) : 0;
}

void ZoneHandler::ScaleRectFromTwips(CRect& rect, int dpiX, int dpiY, double zoom) {
    ScaleTwipsRectToPixels(&rect, dpiX, dpiY, WholePercent(zoom));
}

void ZoneHandler::ScaleRectToTwips(CRect& rect, int dpiX, int dpiY, double zoom) {
    const int percent = WholePercent(zoom);
    if (percent && dpiX && dpiY)
        ScalePixelRectToTwips(&rect, dpiX, dpiY, percent);
    else
        rect.SetRectEmpty();
}

void ZoneHandler::ScaleShapeFromTwips(HM::IP<HM::IShape> shape, SIZE dpi, double zoom, LLEPolyShape& out) {
    _LS_SHAPE record{};
    if (shape && SUCCEEDED(shape->GetShape(&record)))
        out = LLEShape::ConvertFromTwips(LLEShape(record), dpi, WholePercent(zoom));
}

void ZoneHandler::ScaleShapeToTwips(const LLEShape& shape, SIZE dpi, double zoom, HM::IP<HM::IShape>& out,
                                    HM::IP<HM::IHollowmere> root) {
    if (!root) {
        TRACE_MESSAGE(Error, "ZoneHandler.ScaleShapeToTwips: HM::IHollowmere object is NULL!");
        return;
    }
    LLEShape scaled = shape;
    for (RECT& rect : std::span(scaled.GetRectArray(), size_t(scaled.GetRectCount())))
        rect = {ToTwips(rect.left, dpi.cx, zoom), ToTwips(rect.top, dpi.cy, zoom),
                ToTwips(rect.right, dpi.cx, zoom), ToTwips(rect.bottom, dpi.cy, zoom)};
    scaled.Normalize();
    scaled.Update();

    // The caller's earlier shape is let go before the new one is requested, so a failed creation
    // cannot leave the old outline in `out`.
    out.Release();
    HM::IP<HM::IDLMManager> factory;
    if (FAILED(root->GetDLMManager(factory.Out())) ||
        FAILED(
            factory->CreateInstance(HM::CLSID_DocMgr, HM::IID_IShape, reinterpret_cast<void**>(out.Out())))) {
        TRACE_MESSAGE(Error,
                      "ZoneHandler.ScaleShapeToTwips: CreateInstance(__uuidof(HM::_IDocMgrClassFactory), "
                      "__uuidof(HM::_IShape)) failed!");
        return;
    }
    out->SetShape(scaled.GetRecord());
}
