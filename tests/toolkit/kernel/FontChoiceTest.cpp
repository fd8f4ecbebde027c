/*
 * Checks which font of a chosen list replaces the one that was read. The list is stored in the
 * settings first, then a FontChoice made from them rewrites the format number of a letter, whose
 * new format is looked up and compared.
 */
#include "toolkit/kernel/FontChoice.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/store/LLEFormats.h"

#include <gtest/gtest.h>

TEST(FontChoice, ReplacesAFontByTheFirstChosenOfItsKind) {
    // Adds these faces to the machine's facts, so the result does not depend on the fonts really
    // installed.
    platform::changeMachine([](platform::Machine& facts) {
        for (const char16_t* face :
             {u"DejaVu Sans", u"DejaVu Serif", u"DejaVu Sans Mono", u"Liberation Mono"})
            facts.fonts.push_back({.face = face});
    });
    // A font that is itself in the list stays, even behind another of its kind. Otherwise the kind
    // decides: Arial skips DejaVu Sans Mono for DejaVu Sans. If no chosen font has the right kind,
    // an installed one still serves, as DejaVu Serif does for Courier New.
    const struct {
        const char16_t *chosen, *read, *written;
        bool smaller = false; // since the new font is wider
    } rows[] = {
        {nullptr, u"Arial", u"Arial"},
        {u"No Such Font", u"Arial", u"Arial"},
        {u"DejaVu Sans;Arial", u"Arial", u"Arial"},
        {u"DejaVu Sans Mono; DejaVu Sans", u"Arial", u"DejaVu Sans", true},
        {u"DejaVu Sans;DejaVu Serif", u"Times New Roman", u"DejaVu Serif", true},
        {u"Arial;Liberation Mono", u"Courier New", u"Liberation Mono"},
        {u"No Such Font;DejaVu Serif", u"Courier New", u"DejaVu Serif"},
    };
    for (const auto& row : rows) {
        KernelSetFontNames(0, row.chosen);
        LLELetterFormat format;
        format.font.name = row.read;
        format.character.style = LLE_STYLE_BOLD;
        LLELetter letter;
        letter.format = LLEFormatNumber(format);
        FontChoice(0).applyTo({&letter, 1});
        const LLELetterFormat& result = LLEFormatOf(letter.format);
        EXPECT_EQ(platform::toUtf8(result.font.name.view()), platform::toUtf8(row.written));
        EXPECT_EQ(result.character.style, LLE_STYLE_BOLD);
        // The size shrinks only for a wider font; elsewhere it must not.
        EXPECT_EQ(result.character.size < format.character.size, row.smaller)
            << platform::toUtf8(row.written);
    }
    // These settings outlive the test, so the list is taken back.
    KernelSetFontNames(0, nullptr);
}
