// The framework's objects for zones, tables and their editor.
#pragma once

#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/ZoneModel.h"

namespace HM {

CComPtr<IUserZones> makeUserZones(const ZoneModel& model, bool recommended);
CComPtr<IZoneEditor> makeZoneEditor(const ZoneModel& model);
CComPtr<IModZone> makeModZone(const store::ZoneRef& zone, LONG flags);

} // namespace HM
