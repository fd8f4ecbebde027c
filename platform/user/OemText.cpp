/*
 * Converts bytes to UTF-16 one for one: those below 0x80 keep their value, the others index a
 * table.
 */
#include "platform/user/OemText.h"

BOOL OemToCharBuffW(LPCSTR text, LPWSTR result, DWORD count) {
    constexpr char16_t upperHalf[] = u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
                                     u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0";
    for (DWORD index = 0; index < count; ++index) {
        // Where char is signed, upper bytes would be negative without this cast.
        const BYTE code = BYTE(text[index]);
        result[index] = code < 0x80 ? code : upperHalf[code - 0x80];
    }
    return TRUE;
}
