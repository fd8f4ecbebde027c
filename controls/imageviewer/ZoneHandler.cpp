#include "controls/imageviewer/ZoneHandler.h"

#include "frame/TraceScope.h"
#include "toolkit/framework/Ids.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr int TWIPS = 1440; // an inch

int WholePercent(double zoom) { return int(zoom * 100 + 0.5); }

// `scale(length, dpi)` for each side.
template <class Scale>
void ScaleRect(CRect& rect, int dpiX, int dpiY, Scale scale) {
    rect.SetRect(scale(rect.left, dpiX), scale(rect.top, dpiY), scale(rect.right, dpiX),
                 scale(rect.bottom, dpiY));
}

} // namespace

void ZoneHandler::ScaleRectFromTwips(CRect& rect, int dpiX, int dpiY, double zoom) {
    const int percent = WholePercent(zoom);
    ScaleRect(rect, dpiX, dpiY,
              [&](int length, int dpi) { return MulDiv(MulDiv(length, dpi, TWIPS), percent, 100); });
}

void ZoneHandler::ScaleRectToTwips(CRect& rect, int dpiX, int dpiY, double zoom) {
    const int percent = WholePercent(zoom);
    ScaleRect(rect, dpiX, dpiY, [&](int length, int dpi) {
        return percent && dpi ? MulDiv(MulDiv(length, 100, percent), TWIPS, dpi) : 0;
    });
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
    for (int k = 0; k < scaled.GetRectCount(); ++k) {
        CRect rect = scaled.GetRectArray()[k];
        ScaleRect(rect, dpi.cx, dpi.cy, [&](int length, int resolution) {
            return zoom > 0 && resolution ? int(length / zoom * TWIPS / resolution + 0.5) : 0;
        });
        scaled.GetRectArray()[k] = rect;
    }
    scaled.Normalize();
    scaled.Update();

    HM::IP<HM::IDLMManager> factory;
    if (FAILED(root->GetDLMManager(factory.Out())) ||
        FAILED(factory->CreateInstance(HM::CLSID_DocMgr, HM::IID_IShape,
                                       reinterpret_cast<void**>(out.Out())))) {
        TRACE_MESSAGE(Error, "ZoneHandler.ScaleShapeToTwips: CreateInstance(__uuidof(HM::_IDocMgrClassFactory), "
                             "__uuidof(HM::_IShape)) failed!");
        return;
    }
    out->SetShape(scaled.GetRecord());
}
