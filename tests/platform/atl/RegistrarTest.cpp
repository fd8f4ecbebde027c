/*
 * Runs registry scripts through CRegObject and looks at the keys they leave behind. One large
 * script is registered and then taken back twice, which covers replacements, quoting, the kinds of
 * values and the rules for what is removed. A list of broken scripts then has to fail without
 * leaving a key. The fixture supplies the two replacements that the large script needs before it
 * is parsed.
 */
#include "platform/atl/Registrar.h"
#include "tests/RegistryText.h"

#include <gtest/gtest.h>

// A doubled quote stands for one, so the text is O'Hara. NoRemove keeps a key when the script is
// taken back, and ForceRemove empties a key before it is written. A name between percent signs is
// replaced.
static constexpr const char16_t* script = uR"(
HKCR
{
    NoRemove AppID
    {
        ForceRemove '%APPID%' = s 'O''Hara'
        'Lumeric.DLL' { val AppID = s '%APPID%' }
    }
    Painter.1 = s 'Painter'
    {
        val Flags = d '131473'
        val Mask = d %OLEMISC%
        CLSID = s '{1}'
    }
}
HKCU { Software { NoRemove Maker { ForceRemove Product } } }
)";

class Registrar : public testing::Test {
protected:
    Registrar() {
        // The quote, percent and equals signs would mean something in a script. They must reach
        // the registry unchanged, so the replaced text isn't parsed again.
        registrar.AddReplacement(u"APPID", u"{A'%=}"); // taken as it is
        // Written OLEMISC in the script, so names are found whatever their case. The number is the
        // largest that fits a DWORD.
        registrar.AddReplacement(u"OleMisc", u"4294967295");
    }
    static bool exists(LPCWSTR path, HKEY root = HKEY_CLASSES_ROOT) {
        return CRegKey().Open(root, path) == ERROR_SUCCESS;
    }
    CRegObject registrar;
};

TEST_F(Registrar, WritesAndTakesBack) {
    CRegKey product;
    // Planted before registering: ForceRemove on Product must take this old subkey away.
    product.Create(HKEY_CURRENT_USER, u"Software\\Maker\\Product\\Old");
    ASSERT_EQ(registrar.StringRegister(script), S_OK);
    EXPECT_EQ(registryText(HKEY_CLASSES_ROOT, u"AppID\\{A'%=}"), u"O'Hara");
    EXPECT_EQ(registryText(HKEY_CLASSES_ROOT, u"AppID\\Lumeric.DLL", u"AppID"), u"{A'%=}");
    EXPECT_EQ(registryText(HKEY_CLASSES_ROOT, u"Painter.1\\CLSID", u""), u"{1}");
    DWORD mask = 0;
    CRegKey painter;
    painter.Open(HKEY_CLASSES_ROOT, u"Painter.1");
    EXPECT_EQ(painter.QueryDWORDValue(u"Mask", mask), ERROR_SUCCESS);
    EXPECT_EQ(mask, 0xFFFFFFFF);
    EXPECT_TRUE(exists(u"Software\\Maker\\Product", HKEY_CURRENT_USER));
    EXPECT_FALSE(exists(u"Software\\Maker\\Product\\Old", HKEY_CURRENT_USER));

    // Painter.1 itself has to survive because of this key, while the script's own CLSID below it
    // goes.
    CRegKey foreign; // somebody else's, below a key of the script
    foreign.Create(HKEY_CLASSES_ROOT, u"Painter.1\\shell");
    for (int round = 0; round < 2; ++round) { // the second time everything is gone already
        ASSERT_EQ(registrar.StringUnregister(script), S_OK);
        EXPECT_TRUE(exists(u"AppID"));
        EXPECT_FALSE(exists(u"AppID\\{A'%=}"));
        EXPECT_FALSE(exists(u"AppID\\Lumeric.DLL"));
        EXPECT_FALSE(exists(u"Painter.1\\CLSID"));
        EXPECT_TRUE(exists(u"Painter.1\\shell"));
        EXPECT_TRUE(exists(u"Software\\Maker", HKEY_CURRENT_USER));
        EXPECT_FALSE(exists(u"Software\\Maker\\Product", HKEY_CURRENT_USER));
    }
}

TEST_F(Registrar, FailureLeavesNothing) {
    // The faults are braces and quotes that don't match, an unknown type letter or replacement, a
    // lone percent sign, values without a type, numbers that don't fit and an unknown root.
    // Several come after a valid A, so a key written on the way there has to be gone again.
    // 4294967296 is one more than a DWORD holds.
    const char16_t* const scripts[] = {
        u"",
        u"HKCR { A = s 'a'",
        u"HKCR { A = s 'a }",
        u"HKCR { A = s 'a' } }",
        u"HKCR { A = x 'a' }",
        u"HKCR { A = s '%UNKNOWN%' }",
        u"HKCR { A = s 'half%' }",
        u"HKCR { A { val = s 'x' val b } }",
        u"HKCR { A { val b = d 'ten' } }",
        u"HKCR { A { val b = d '4294967296' } }",
        u"HKCR { A } NOWHERE { B }",
    };
    for (const auto* each : scripts) {
        EXPECT_TRUE(FAILED(registrar.StringRegister(each))) << platform::toUtf8(each);
        EXPECT_FALSE(exists(u"A"));
    }
    // 100000 open braces would exhaust the stack of a parser that calls itself without a limit.
    // The answer must be an error code, not a crash.
    std::u16string deep = u"HKCR { A ";
    for (int i = 0; i < 100000; ++i)
        deep += u"{ A ";
    EXPECT_TRUE(FAILED(registrar.StringRegister(deep.c_str())));
}
