/*
 * Fills the placeholders of a class's registry script with its facts, then runs the script to
 * register or unregister the class.
 */
#include "frame/control/Registration.h"

#include "frame/control/LumericModule.h"

HRESULT UpdateClassRegistration(REFCLSID clsid, const ClassRegistration& facts, BOOL enter) {
    const CString id = GuidText(clsid), name = facts.name;
    const CString title = facts.description ? CString(facts.description) : name + u" Class";
    CString bitmap, miscStatus;
    bitmap.Format(u"%u", facts.bitmap);
    miscStatus.Format(u"%u", facts.miscStatus);
    // Entries only point at the strings above, which must outlive the call; the null pair ends the
    // map.
    const _ATL_REGMAP_ENTRY replacements[] = {
        {u"CLSID", id},      {u"NAME", name},          {u"DESCRIPTION", title},
        {u"BITMAP", bitmap}, {u"OLEMISC", miscStatus}, {u"VERSION", facts.version},
        {nullptr, nullptr},
    };
    return GetLumericModule().UpdateRegistryFromResource(facts.script, enter, replacements);
}
