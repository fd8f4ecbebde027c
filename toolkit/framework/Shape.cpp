#include "toolkit/framework/Shape.h"

#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

namespace HM {
namespace {

using toolkit::give;

class Shape : public platform::Object<IShape> {
public:
    explicit Shape(const LLEShape& shape) : shape(shape) {}

    HRESULT GetShape(_LS_SHAPE* record) override {
        TOOLKIT_CALL("IShape::GetShape");
        return give(record, shape.GetRecord());
    }
    HRESULT SetShape(const _LS_SHAPE& record) override {
        TOOLKIT_CALL("IShape::SetShape");
        shape = LLEShape(record);
        return S_OK;
    }
    HRESULT GetBoundRectangle(RECT* rectangle) override {
        TOOLKIT_CALL("IShape::GetBoundRectangle");
        return give(rectangle, shape.bound);
    }
    HRESULT GetRectangles(LONG* count, const RECT** rectangles) override {
        TOOLKIT_CALL("IShape::GetRectangles");
        *count = shape.GetRectCount();
        return give(rectangles, shape.GetRectArray());
    }
    HRESULT IsIrregular(BOOL* irregular) override {
        TOOLKIT_CALL("IShape::IsIrregular");
        return give(irregular, shape.IsIrregular());
    }
    HRESULT IntersectsRect(const RECT& rectangle, BOOL* intersects) override {
        TOOLKIT_CALL("IShape::IntersectsRect");
        return give(intersects, shape.IsIntersect(rectangle));
    }

private:
    LLEShape shape;
};

} // namespace

CComPtr<IShape> makeShape(const LLEShape& shape) { return new Shape(shape); }

} // namespace HM
