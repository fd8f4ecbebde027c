#include "toolkit/framework/Shape.h"

#include "toolkit/support/Calls.h"

namespace HM {
namespace {

class Shape : public platform::Object<IShape> {
public:
    explicit Shape(const LLEShape& shape) : shape(shape) {}

    HRESULT GetShape(_LS_SHAPE* record) override {
        TOOLKIT_CALL("IShape::GetShape");
        *record = shape.GetRecord();
        return S_OK;
    }
    HRESULT SetShape(const _LS_SHAPE& record) override {
        TOOLKIT_CALL("IShape::SetShape");
        shape = LLEShape(record);
        return S_OK;
    }
    HRESULT GetBoundRectangle(RECT* rectangle) override {
        TOOLKIT_CALL("IShape::GetBoundRectangle");
        *rectangle = shape.bound;
        return S_OK;
    }
    HRESULT GetRectangles(LONG* count, const RECT** rectangles) override {
        TOOLKIT_CALL("IShape::GetRectangles");
        *count = shape.GetRectCount();
        *rectangles = shape.GetRectArray();
        return S_OK;
    }
    HRESULT IsIrregular(BOOL* irregular) override {
        TOOLKIT_CALL("IShape::IsIrregular");
        *irregular = shape.IsIrregular();
        return S_OK;
    }
    HRESULT IntersectsRect(const RECT& rectangle, BOOL* intersects) override {
        TOOLKIT_CALL("IShape::IntersectsRect");
        *intersects = shape.IsIntersect(rectangle);
        return S_OK;
    }

private:
    LLEShape shape;
};

} // namespace

CComPtr<IShape> makeShape(const LLEShape& shape) { return new Shape(shape); }

} // namespace HM
