// The framework's objects for shapes of the text engine.
#pragma once

#include "toolkit/framework/Zones.h"

namespace HM {

// A live view of a shape that is owned elsewhere.
class ShapeObject : public platform::Object<IShape> {
public:
    HRESULT GetShape(_LS_SHAPE* record) override;
    HRESULT GetBoundRectangle(RECT* rectangle) override;
    HRESULT GetRectangles(LONG* count, const RECT** rectangles) override;
    HRESULT IsIrregular(BOOL* irregular) override;
    HRESULT IntersectsRect(const RECT& rectangle, BOOL* intersects) override;

protected:
    virtual const LLEShape& shape() const = 0;
};

CComPtr<IShape> makeShape(const LLEShape& shape = {});

} // namespace HM
