// Choosing a colour: by a patch, on a field of all hues, or by its numbers.
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/gdi/Copy.h"
#include "platform/gdi/Draw.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Static.h"

#include <algorithm>
#include <cmath>

namespace platform {
namespace {

// The ids that programs expect in this dialog.
enum : int {
    brightnessBar = 702,
    redField = 706,
    greenField = 707,
    blueField = 708,
    preview = 709,
    hueField = 710,
    addButton = 712,
    basicPatches = 720,
    customPatches = 721,
};
constexpr int parts[] = {basicPatches, customPatches, hueField, brightnessBar, preview}; // drawn here

// The count of each palette must be a multiple of this, because patchArea divides by it to get the
// rows.
constexpr int patchColumns = 8;
// The caller's array of custom colours is read and written at this length, so it must have room
// for all of them.
constexpr int customCount = 16;

// All from 0 to 1.
struct Tone {
    // 0 is red, 1/3 green, 2/3 blue, and 1 would be red again. Colours are purest at brightness
    // 0.5; 0 is black and 1 white.
    double hue = 0;
    double saturation = 0;
    double brightness = 0;
};

COLORREF colourOf(const Tone& tone) {
    // How far a part may lie from the brightness. It is 0 at black and white, where hue and
    // saturation no longer matter.
    const double strength = tone.saturation * std::min(tone.brightness, 1 - tone.brightness);
    const auto part = [&](int shift) {
        // Each part reads the same wave at its own place on a circle of twelve steps. For hue 0,
        // saturation 1 and brightness 0.5, red has place 0 and gets 0.5 + 0.5, while green at 8
        // and blue at 4 get 0.5 - 0.5: RGB(255, 0, 0).
        const double place = std::fmod(shift + tone.hue * 12, 12);
        return int(std::lround(
            255 * (tone.brightness - strength * std::clamp(std::min(place - 3, 9 - place), -1.0, 1.0))));
    };
    return RGB(part(0), part(8), part(4));
}

// Grey has no hue and black and white no saturation: there the previous ones stay.
Tone toneOf(COLORREF colour, const Tone& former) {
    const double red = GetRValue(colour) / 255.0, green = GetGValue(colour) / 255.0,
                 blue = GetBValue(colour) / 255.0;
    const double most = std::max({red, green, blue}), least = std::min({red, green, blue}),
                 range = most - least;
    Tone tone = former;
    tone.brightness = (most + least) / 2;
    if (range == 0) {
        // RGB(128, 128, 128) sets the saturation to 0 and keeps the hue; RGB(0, 0, 0) keeps both,
        // and only the brightness changes.
        if (most > 0 && most < 1)
            tone.saturation = 0;
        return tone;
    }
    // The divisor is the widest range possible at this brightness. It can't be 0 here, because the
    // range isn't.
    tone.saturation = range / (1 - std::abs(most + least - 1));
    // Red lies at 0, green at 2 and blue at 4 of six sectors. The 6 added for red avoids a
    // negative hue: RGB(255, 0, 128) gives about -0.5 + 6 = 5.5, a hue of about 0.92.
    const double sector = most == red     ? (green - blue) / range + 6
                          : most == green ? (blue - red) / range + 2
                                          : (red - green) / range + 4;
    tone.hue = std::fmod(sector, 6) / 6;
    return tone;
}

// Eight hues from light to dark, and the greys.
std::vector<COLORREF> basicColours() {
    std::vector<COLORREF> colours;
    for (const double brightness : {0.85, 0.7, 0.5, 0.35, 0.2})
        for (const double degrees : {0, 30, 60, 120, 180, 220, 270, 310})
            colours.push_back(colourOf({degrees / 360, 1, brightness}));
    // The last row runs from white at 0 to black at 7, and brings the 40 colours above to 48.
    for (int i = 0; i < patchColumns; ++i)
        colours.push_back(colourOf({0, 0, 1 - double(i) / (patchColumns - 1)}));
    return colours;
}

// The parts drawn here share this window class and are told apart by their control ids.
constexpr LPCWSTR partClass = u"ColourPart";

// Keeps the chosen colour twice, as RGB and as a tone, because RGB alone loses the hue of a grey.
// Patches, field, bar and numbers all change both together and then repaint. The caller's colour
// is written only after OK, but its custom colours as soon as one is added.
class ColourDialog : public SharedDialog {
public:
    // Starts with black unless the caller's flags offer a colour, and drops the top byte of that.
    // The former colour and the tone are derived from the colour, so it must stay declared before
    // them.
    explicit ColourDialog(CHOOSECOLORW& request)
        : request(request), colour(request.Flags & CC_RGBINIT ? request.rgbResult & 0xFFFFFF : 0),
          before(colour), tone(toneOf(colour, {})), basic(basicColours()) {
        // White fills every slot first, so the palette has its full size even when the caller
        // passes no array.
        custom.assign(customCount, RGB(255, 255, 255));
        if (request.lpCustColors)
            custom.assign(request.lpCustColors, request.lpCustColors + customCount);
    }

    BOOL run() {
        setDialogError(0);
        WNDCLASSW part{};
        part.lpszClassName = partClass;
        part.lpfnWndProc = &ColourDialog::partProcedure;
        // Without this style the parts get no double-click messages, and a double click couldn't
        // accept a patch.
        part.style = CS_DBLCLKS;
        part.hCursor = LoadCursorW(nullptr, IDC_ARROW);
        RegisterClassW(&part); // fails harmlessly from the second time on
        // Any other ending leaves the caller's colour untouched.
        if (SharedDialog::run(request.hwndOwner, ModalLoop::Kind::Colour, description()) != IDOK)
            return FALSE;
        request.rgbResult = colour;
        return TRUE;
    }

private:
    // Built again for each run, so the texts are in the language that is current when the dialog
    // opens.
    static Description description() {
        constexpr DWORD number = ES_NUMBER | ES_RIGHT | WS_BORDER | WS_TABSTOP;
        return {tr(u"Color"),
                306,
                178,
                {
                    {-1, WC_STATICW, tr(u"&Basic colors:"), SS_LEFT, 7, 7, 132, 8},
                    {basicPatches, partClass, u"", WS_TABSTOP, 7, 18, 132, 74},
                    {-1, WC_STATICW, tr(u"&Custom colors:"), SS_LEFT, 7, 98, 132, 8},
                    {customPatches, partClass, u"", WS_TABSTOP, 7, 109, 132, 25},
                    {addButton, WC_BUTTONW, tr(u"&Add to custom colors"), WS_TABSTOP, 7, 139, 132, 14},
                    {hueField, partClass, u"", 0, 150, 7, 128, 98},
                    {brightnessBar, partClass, u"", 0, 284, 7, 15, 98},
                    {preview, partClass, u"", 0, 150, 112, 62, 41},
                    {-1, WC_STATICW, tr(u"&Red:"), SS_RIGHT, 218, 114, 42, 8},
                    {redField, WC_EDITW, u"", number, 265, 112, 34, 12},
                    {-1, WC_STATICW, tr(u"&Green:"), SS_RIGHT, 218, 128, 42, 8},
                    {greenField, WC_EDITW, u"", number, 265, 126, 34, 12},
                    {-1, WC_STATICW, tr(u"Bl&ue:"), SS_RIGHT, 218, 142, 42, 8},
                    {blueField, WC_EDITW, u"", number, 265, 140, 34, 12},
                    {IDOK, WC_BUTTONW, tr(u"OK"), BS_DEFPUSHBUTTON | WS_TABSTOP, 191, 158, 52, 14},
                    {IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 247, 158, 52, 14},
                }};
    }

    HWND begin() override {
        // Until a part has this pointer, its procedure leaves every message to the default one;
        // that covers the messages sent during creation.
        for (const int id : parts)
            SetWindowLongPtrW(item(id), GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
        // Three digits still allow 256 to 999, so the value is limited again when it is read.
        for (const int id : {int(redField), int(greenField), int(blueField)})
            send(id, EM_LIMITTEXT, 3);
        // A colour that isn't a basic one marks no basic patch. The custom index falls back to 0
        // instead, because it is also the slot that the next added colour fills.
        basicIndex = indexOf(basic, colour);
        customIndex = std::max(indexOf(custom, colour), 0);
        showNumbers();
        return item(basicPatches);
    }

    void command(int id, UINT code) override {
        if (id == IDOK || id == IDCANCEL) {
            end(id);
        } else if (id == addButton) {
            // Goes into the dialog's palette and the caller's array at once, so the added colour
            // remains even after Cancel.
            custom[size_t(customIndex)] = colour;
            if (request.lpCustColors)
                request.lpCustColors[customIndex] = colour;
            // The next colour goes into the following slot; after slot 15 comes slot 0 again.
            customIndex = (customIndex + 1) % customCount;
            repaint();
        } else if (code == EN_CHANGE && !showing) {
            const auto part = [this](int field) {
                // An empty field reads as 0 and anything above 255 as 255.
                return int(std::min(GetDlgItemInt(dialog, field, nullptr, FALSE), 255u));
            };
            colour = RGB(part(redField), part(greenField), part(blueField));
            // The fields aren't rewritten here, which would disturb the typing. Passing the
            // present tone keeps its hue while the numbers pass through a grey.
            tone = toneOf(colour, tone);
            repaint();
        }
    }

    // The first of equal colours counts; -1 means that there is none.
    static int indexOf(const std::vector<COLORREF>& colours, COLORREF wanted) {
        const auto place = std::find(colours.begin(), colours.end(), wanted);
        return place == colours.end() ? -1 : int(place - colours.begin());
    }

    void choose(COLORREF next) {
        colour = next;
        tone = toneOf(colour, tone);
        showNumbers();
    }
    // Stores the tone as it was pointed at instead of deriving it from the rounded colour, so the
    // marks stay under the mouse and the hue survives at grey, black and white.
    void choose(const Tone& next) {
        tone = next;
        colour = colourOf(tone);
        showNumbers();
    }

    void showNumbers() {
        // Writing a field also reports a change. Without the flag, the first field written would
        // make the command handler read the other two while they still hold old numbers, and spoil
        // the colour.
        showing = true;
        SetDlgItemInt(dialog, redField, GetRValue(colour), FALSE);
        SetDlgItemInt(dialog, greenField, GetGValue(colour), FALSE);
        SetDlgItemInt(dialog, blueField, GetBValue(colour), FALSE);
        showing = false;
        repaint();
    }

    void repaint() const {
        for (const int id : parts)
            InvalidateRect(item(id), nullptr, FALSE);
    }

    // ---- the parts ----

    static LRESULT partProcedure(HWND part, UINT message, WPARAM wParam, LPARAM lParam) {
        auto* const self = reinterpret_cast<ColourDialog*>(GetWindowLongPtrW(part, GWLP_USERDATA));
        const int id = GetDlgCtrlID(part);
        const bool hasPatches = id == basicPatches || id == customPatches;
        // Means something for mouse messages only. The signed parts matter, since a captured mouse
        // may be left of or above the part.
        const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        if (!self)
            return DefWindowProcW(part, message, wParam, lParam);
        switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT paint;
            const HDC context = BeginPaint(part, &paint);
            self->paint(id, part, context);
            EndPaint(part, &paint);
            return 0;
        }
        case WM_ERASEBKGND:
            // Says that the background is done; painting covers the part, and erasing it first
            // would flicker.
            return 1;
        case WM_GETDLGCODE:
            // Asks the dialog for the arrow keys, which would otherwise move the focus to another
            // control and never reach the patches.
            return hasPatches ? DLGC_WANTARROWS : DLGC_STATIC;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            // The focus rectangle must appear or go.
            InvalidateRect(part, nullptr, FALSE);
            return 0;
        case WM_LBUTTONDOWN:
            if (hasPatches)
                SetFocus(part);
            // With the capture, moves keep arriving after the mouse has left the part, so a drag
            // can run along the edge of the field or bar.
            SetCapture(part);
            self->point(id, part, point);
            return 0;
        case WM_MOUSEMOVE:
            // Only a drag that began in this part chooses; mere hovering doesn't.
            if (GetCapture() == part)
                self->point(id, part, point);
            return 0;
        case WM_LBUTTONUP:
            if (GetCapture() == part)
                ReleaseCapture();
            return 0;
        case WM_LBUTTONDBLCLK:
            // The first click has already chosen the patch, so it only remains to accept it.
            if (hasPatches)
                self->end(IDOK);
            return 0;
        case WM_KEYDOWN:
            // Other keys give 0 steps, which moveBy ignores.
            if (hasPatches)
                self->moveBy(id, wParam == VK_LEFT    ? -1
                                 : wParam == VK_RIGHT ? 1
                                 : wParam == VK_UP    ? -patchColumns
                                 : wParam == VK_DOWN  ? patchColumns
                                                      : 0);
            return 0;
        }
        return DefWindowProcW(part, message, wParam, lParam);
    }

    // Every id but that of the basic patches gives the custom palette, so ask only for the two
    // parts with patches.
    const std::vector<COLORREF>& patches(int id) const { return id == basicPatches ? basic : custom; }
    int& indexIn(int id) { return id == basicPatches ? basicIndex : customIndex; }

    void moveBy(int id, int steps) {
        // With no patch marked, the move starts from the first one, so Right goes to index 1.
        // Moves past either end are ignored, while Left from index 8 goes to 7, the end of the row
        // above.
        const int next = std::max(indexIn(id), 0) + steps;
        if (steps == 0 || next < 0 || next >= int(patches(id).size()))
            return;
        indexIn(id) = next;
        choose(patches(id)[size_t(next)]);
    }

    void point(int id, HWND part, POINT at) {
        RECT area;
        GetClientRect(part, &area);
        // Divided by the size less one, so that the last pixel gives exactly 1; the inner limit
        // avoids a division by 0 in a part one pixel wide. In a bar 101 high, y = 25 gives 0.75
        // upwards.
        const double across = std::clamp(double(at.x) / std::max(area.right - 1, 1), 0.0, 1.0);
        const double up = 1 - std::clamp(double(at.y) / std::max(area.bottom - 1, 1), 0.0, 1.0);
        if (id == hueField) {
            // On black or white the field would seem not to react.
            const bool seen = tone.brightness > 0.02 && tone.brightness < 0.98;
            // A hue of 1 would be the red of the left edge, and its ring would be centred one
            // pixel outside the field.
            choose(Tone{std::min(across, 0.999), up, seen ? tone.brightness : 0.5});
        } else if (id == brightnessBar) {
            choose(Tone{tone.hue, tone.saturation, up});
        } else if (id != preview) {
            // The position isn't limited here: a drag outside the patches leaves the choice as it
            // is.
            for (int i = 0; i < int(patches(id).size()); ++i) {
                const RECT patch = patchArea(id, area, i);
                if (PtInRect(&patch, at)) {
                    indexIn(id) = i;
                    choose(patches(id)[size_t(i)]);
                }
            }
        }
    }

    RECT patchArea(int id, const RECT& area, int index) const {
        const int rows = int(patches(id).size()) / patchColumns;
        const int column = index % patchColumns, row = index / patchColumns;
        // Multiplying before dividing spreads the remainder and leaves no gaps, since each patch
        // ends where the next begins: a width of 100 puts the columns at 0, 12, 25, 37 and so on.
        return {column * area.right / patchColumns, row * area.bottom / rows,
                (column + 1) * area.right / patchColumns, (row + 1) * area.bottom / rows};
    }

    void paint(int id, HWND part, HDC context) {
        RECT area;
        GetClientRect(part, &area);
        if (id == hueField || id == brightnessBar) {
            paintField(id, context, area);
        } else if (id == preview) {
            // The upper half shows the present colour, the lower half the one that the dialog
            // opened with.
            RECT half = inflated(area, -1, -1);
            half.bottom = area.bottom / 2;
            fill(context, half, colour);
            half.top = half.bottom;
            half.bottom = area.bottom - 1;
            fill(context, half, before);
            frame(context, area, GetSysColor(COLOR_3DSHADOW));
        } else {
            fill(context, area, GetSysColor(COLOR_3DFACE));
            for (int i = 0; i < int(patches(id).size()); ++i) {
                const RECT patch = patchArea(id, area, i);
                // A basic patch is marked only while it still has the chosen colour. The custom
                // mark always shows, because it tells which slot will be overwritten next.
                const bool current =
                    i == indexIn(id) && (id == customPatches || patches(id)[size_t(i)] == colour);
                if (current)
                    frame(context, inflated(patch, -1, -1), GetSysColor(COLOR_HIGHLIGHT));
                fill(context, inflated(patch, -3, -3), patches(id)[size_t(i)]);
                frame(context, inflated(patch, -3, -3), GetSysColor(COLOR_3DSHADOW));
                // Drawn last and on the outer edge, around the highlight at 1 pixel and the patch
                // at 3.
                if (current && GetFocus() == part)
                    DrawFocusRect(context, &patch);
            }
        }
    }

    void paintField(int id, HDC context, const RECT& area) const {
        std::vector<uint32_t> pixels(size_t(area.right) * size_t(area.bottom));
        for (int y = 0; y < area.bottom; ++y)
            for (int x = 0; x < area.right; ++x) {
                // The top row is 1 and the bottom row 0, as in the function that turns a click
                // into a tone; the two must agree.
                const double up = 1 - double(y) / std::max(area.bottom - 1, 1);
                // The field is always drawn at half brightness, whatever the present one, while
                // the bar follows the present hue and saturation.
                const COLORREF here = id == hueField ? colourOf({double(x) / area.right, up, 0.5})
                                                     : colourOf({tone.hue, tone.saturation, up});
                // A bitmap pixel has blue in its lowest byte, where a COLORREF has red, so the two
                // are swapped: 0x0000FF becomes 0xFF0000.
                pixels[size_t(y) * size_t(area.right) + size_t(x)] =
                    uint32_t(GetRValue(here)) << 16 | uint32_t(GetGValue(here)) << 8 | GetBValue(here);
            }
        BITMAPINFO description{};
        description.bmiHeader.biSize = sizeof description.bmiHeader;
        description.bmiHeader.biWidth = area.right;
        // A negative height means that the first row is the top one, as the loop above wrote it;
        // otherwise the picture would stand on its head.
        description.bmiHeader.biHeight = -area.bottom;
        description.bmiHeader.biPlanes = 1;
        description.bmiHeader.biBitCount = 32;
        SetDIBitsToDevice(context, 0, 0, DWORD(area.right), DWORD(area.bottom), 0, 0, 0, UINT(area.bottom),
                          pixels.data(), &description, DIB_RGB_COLORS);
        frame(context, area, GetSysColor(COLOR_3DSHADOW));

        // Where the colour lies: a ring on the field, a line across the bar; white within black shows on any
        // ground.
        const int x = int(tone.hue * area.right);
        // The reverse of reading a click: a saturation or brightness of 1 lies in row 0.
        const int y = int((1 - (id == hueField ? tone.saturation : tone.brightness)) * (area.bottom - 1));
        const int reach = onThisScreen(id == hueField ? 3 : 2);
        // The extra 1 makes up for the exclusive edges and centres the mark: a reach of 3 gives 7
        // pixels.
        const RECT mark = id == hueField ? RECT{x - reach, y - reach, x + reach + 1, y + reach + 1}
                                         : RECT{0, y - reach, area.right, y + reach + 1};
        frame(context, mark, RGB(0, 0, 0));
        frame(context, inflated(mark, -1, -1), RGB(255, 255, 255));
    }

    // The caller's structure itself, not a copy; it must stay alive until the dialog has closed.
    CHOOSECOLORW& request;
    COLORREF colour;
    const COLORREF before;
    Tone tone;
    const std::vector<COLORREF> basic;
    std::vector<COLORREF> custom;
    // -1 while no basic patch is marked; it must not be used as an index before that is ruled out.
    int basicIndex = -1;
    int customIndex = 0;
    bool showing = false; // the fields are being written, not typed in
};

} // namespace
} // namespace platform

// Without a request no dialog opens and the answer is FALSE. The dialog object lasts until run
// returns, which is as long as the parts need their pointer to it.
BOOL ChooseColorW(CHOOSECOLORW* request) { return request && platform::ColourDialog(*request).run(); }
