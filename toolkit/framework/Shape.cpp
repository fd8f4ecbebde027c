/*
 * Answers questions about a shape by asking the virtual shape() anew on each call, so the answers
 * follow the shape's present state. A derived class decides where the shape lives; the one made
 * here keeps its own copy, which SetShape replaces.
 */
#include "toolkit/framework/Shape.h"

#include "toolkit/support/Outputs.h"

namespace HM {
namespace {

using toolkit::give;

class Shape : public ShapeObject {
public:
    explicit Shape(const LLEShape& shape) : own(shape) {}

    HRESULT SetShape(const _LS_SHAPE& record) override {
        own = LLEShape(record);
        return S_OK;
    }

private:
    const LLEShape& shape() const override { return own; }

    LLEShape own;
};

} // namespace

HRESULT ShapeObject::GetShape(_LS_SHAPE* record) { return give(record, shape().GetRecord()); }
HRESULT ShapeObject::GetBoundRectangle(RECT* rectangle) { return give(rectangle, shape().bound); }
// The count is written first, and if that fails the rectangles are left untouched.
HRESULT ShapeObject::GetRectangles(LONG* count, const RECT** rectangles) {
    const HRESULT result = give(count, shape().GetRectCount());
    return FAILED(result) ? result : give(rectangles, shape().GetRectArray());
}
HRESULT ShapeObject::IsIrregular(BOOL* irregular) { return give(irregular, shape().IsIrregular()); }
HRESULT ShapeObject::IntersectsRect(const RECT& rectangle, BOOL* intersects) {
    return give(intersects, shape().IsIntersect(rectangle));
}

// The argument is copied, so the caller's shape may change or go away afterwards.
CComPtr<IShape> makeShape(const LLEShape& shape) { return new Shape(shape); }

} // namespace HM
