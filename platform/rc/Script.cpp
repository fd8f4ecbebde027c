// Parsing of statements: string tables, menus, dialogs, accelerators, tool bars, pictures and plain files.
#include "platform/rc/Script.h"

#include "platform/core/Templates.h"
#include "platform/core/Translation.h"
#include "platform/core/Utf8.h"
#include "platform/dialogs/Dialog.h"
#include "platform/rc/Picture.h"
#include "platform/user/Accelerator.h"
#include "platform/user/Menu.h"
#include "platform/user/Mnemonic.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/Static.h"

#include <algorithm>
#include <filesystem>

namespace rc {
namespace {

using platform::AcceleratorKey;
using platform::AcceleratorTemplate;
using platform::DialogItem;
using platform::DialogTemplate;
using platform::MenuItemTemplate;
using platform::MenuTemplate;
using platform::ResourceType;
using platform::ToolBarTemplate;

// Controls that have a statement of their own.
struct ControlKind {
    const char* statement;
    const char16_t* className;
    uint32_t style;
    // Tells whether a text or the number of an image, with a comma, stands before the id.
    bool hasText;
};
const ControlKind controlKinds[] = {
    {"LTEXT", u"Static", SS_LEFT | WS_GROUP, true},
    {"CTEXT", u"Static", SS_CENTER | WS_GROUP, true},
    {"RTEXT", u"Static", SS_RIGHT | WS_GROUP, true},
    {"ICON", u"Static", SS_ICON, true},
    {"PUSHBUTTON", u"Button", BS_PUSHBUTTON | WS_TABSTOP, true},
    {"DEFPUSHBUTTON", u"Button", BS_DEFPUSHBUTTON | WS_TABSTOP, true},
    {"CHECKBOX", u"Button", BS_CHECKBOX | WS_TABSTOP, true},
    {"AUTOCHECKBOX", u"Button", BS_AUTOCHECKBOX | WS_TABSTOP, true},
    {"STATE3", u"Button", BS_3STATE | WS_TABSTOP, true},
    {"AUTO3STATE", u"Button", BS_AUTO3STATE | WS_TABSTOP, true},
    {"RADIOBUTTON", u"Button", BS_RADIOBUTTON | WS_TABSTOP, true},
    {"AUTORADIOBUTTON", u"Button", BS_AUTORADIOBUTTON | WS_TABSTOP, true},
    {"GROUPBOX", u"Button", BS_GROUPBOX, true},
    {"EDITTEXT", u"Edit", ES_LEFT | WS_BORDER | WS_TABSTOP, false},
    {"COMBOBOX", u"ComboBox", WS_TABSTOP, false},
    {"LISTBOX", u"ListBox", LBS_NOTIFY | WS_BORDER | WS_TABSTOP, false},
    {"SCROLLBAR", u"ScrollBar", 0, false},
};

// A word that may follow a comma, with the bits it adds. A value of 0, as for ASCII, makes the
// word valid without changing anything.
struct Option {
    const char* name;
    uint32_t value;
};
const Option menuTypes[] = {
    {"HELP", MFT_RIGHTJUSTIFY}, {"MENUBREAK", MFT_MENUBREAK}, {"MENUBARBREAK", MFT_MENUBARBREAK}};
const Option menuStates[] = {{"CHECKED", MFS_CHECKED}, {"GRAYED", MFS_GRAYED}, {"INACTIVE", MFS_DISABLED}};
const Option keyFlags[] = {{"VIRTKEY", FVIRTKEY}, {"ASCII", 0},          {"NOINVERT", FNOINVERT},
                           {"SHIFT", FSHIFT},     {"CONTROL", FCONTROL}, {"ALT", FALT}};

// Writes UTF-16 with the low byte first and without a terminator: "A", 0x0041, becomes the bytes
// 41 00. The length of the text is thus half the number of bytes.
std::vector<std::byte> bytesOf(std::u16string_view text) {
    std::vector<std::byte> bytes;
    for (const char16_t unit : text) {
        bytes.push_back(std::byte(unit & 0xFF));
        bytes.push_back(std::byte(unit >> 8));
    }
    return bytes;
}

// Parses by descent with one token of lookahead: next only looks, while takeIf consumes the token
// if it matches. Each method takes exactly the tokens of its part of the grammar, so the order of
// calls in a method is the order of the fields in the script. The first fault ends the run by an
// exception.
class Script {
public:
    Script(Files& files, const std::string& path, Catalogue& catalogue, Output& output)
        : source(files, path), catalogue(catalogue), output(output) {}

    void run() {
        while (source.next().kind != Token::Kind::End) {
            // Anything that is not a string table must begin with an id, followed by the kind of
            // resource.
            if (source.next().is("STRINGTABLE"))
                stringTable();
            else
                resource();
        }
    }

private:
    const Token& next() const { return source.next(); }
    bool takeIf(std::string_view wanted) { return source.takeIf(wanted); }
    // Blames the token that comes next. Where the faulty token has already been taken, the code
    // throws a Fault with a place that was saved before.
    [[noreturn]] void fail(const std::string& text) const { throw Fault(next().place, text); }

    void begin() {
        if (!takeIf("{") && !takeIf("BEGIN"))
            fail("expected BEGIN");
    }
    // Takes the closing token when it finds one, so a loop over a block needs no further step
    // after it. The end of the script is tested first, so that a block left open is reported as
    // such.
    bool atEnd() {
        if (next().kind == Token::Kind::End)
            fail("END is missing");
        return takeIf("}") || takeIf("END");
    }

    template <class T>
    T number(const char* what) {
        // The place is saved before the expression is read, so that a fault points to the start of
        // the number and not behind it.
        const Place place = next().place;
        const int64_t value = source.expression();
        return fit<T>(value, what, place);
    }
    // Negative numbers are taken for the unsigned ones with the same bits: -1 is a usual id.
    template <class T>
    T fit(int64_t value, const char* what, const Place& place) {
        // For uint16_t the range is -32768 to 65535, so -1 becomes 0xFFFF and 70000 is refused.
        // For int16_t it is -32768 to 32767.
        const int64_t most = std::is_signed_v<T>
                                 ? int64_t(std::numeric_limits<T>::max())
                                 : int64_t(std::numeric_limits<std::make_unsigned_t<T>>::max());
        const int64_t least = std::numeric_limits<std::make_signed_t<T>>::min();
        if (value < least || value > most)
            throw Fault(place, std::string(what) + " " + std::to_string(value) + " is out of range");
        return T(value);
    }
    template <class T>
    T numberAfterComma(const char* what) {
        source.expect(",");
        return number<T>(what);
    }
    // For the fields at the end of a statement, which may be missing or left empty.
    template <class T>
    T optional(T value, const char* what) {
        // A comma followed by another comma is an empty field: the first is taken, and the second
        // is left to introduce the next field. In ",,5" the first call gives its default and the
        // second reads 5.
        if (!takeIf(",") || next().is(","))
            return value;
        return number<T>(what);
    }

    std::u16string text(const char* what) {
        if (next().kind != Token::Kind::Text)
            fail(std::string("expected ") + what + " in quotation marks");
        return source.take().text;
    }

    // A text that people read. Where one English text needs two translations, it is told apart by a context:
    // "Open" CONTEXT "state of a file"
    // A mnemonic must differ from its neighbours', so such a text has the name of its dialog or menu as
    // context.
    std::u16string translated(const char* what) {
        // The place is saved before the text is taken, since the catalogue is told the file in
        // which the text stands, by name and without its directory.
        const Place place = next().place;
        Message message{.text = text(what)};
        // A written context goes before the automatic one. In a string table resourceName is
        // empty, so a text with a mnemonic gets no context there.
        if (takeIf("CONTEXT"))
            message.context = text("the context");
        else if (platform::mnemonicPosition(message.text) != message.text.npos)
            message.context = resourceName;
        return catalogue.translate(message, std::filesystem::path(place.file).filename());
    }

    // Styles are joined by |, and NOT takes one out of what stands so far.
    uint32_t style(uint32_t value, const char* what) {
        // One operand is read at a time, so NOT applies to that operand alone. From WS_CHILD |
        // WS_VISIBLE, 0x50000000, "NOT WS_VISIBLE | WS_BORDER" leads to 0x40000000 and then to
        // 0x40800000.
        do {
            const Place place = next().place;
            const bool remove = takeIf("NOT");
            const auto bits = fit<uint32_t>(source.operand(), what, place);
            value = remove ? value & ~bits : value | bits;
        } while (takeIf("|"));
        return value;
    }

    template <size_t count>
    const Option* option(const Option (&options)[count]) {
        // Without a match no token is taken, so the caller can try another table or report the
        // word at its own place.
        for (const Option& candidate : options)
            if (takeIf(candidate.name))
                return &candidate;
        return nullptr;
    }

    void stringTable() {
        source.take();
        // Without this, texts with a mnemonic would get the name of the resource parsed before as
        // their context.
        resourceName.clear();
        begin();
        while (!atEnd()) {
            const Place place = next().place;
            const auto id = number<uint16_t>("id");
            // The comma between id and text may be left out, so the result does not matter.
            takeIf(",");
            output.add(ResourceType::String, id, bytesOf(translated("the text")), place);
        }
    }

    void resource() {
        const Place place = next().place;
        // The name must be copied before number takes the token and leaves only its value. It
        // serves translated as context for the texts of this resource.
        resourceName.assign(next().spelling.begin(), next().spelling.end());
        const auto id = number<uint16_t>("id");
        // A copy, since the token is still compared and perhaps reported after the parser has
        // moved on.
        const Token type = source.take();
        const auto add = [&](ResourceType kind, std::vector<std::byte> data) {
            output.add(kind, id, std::move(data), place);
        };
        if (type.is("DIALOG") || type.is("DIALOGEX"))
            add(ResourceType::Dialog, writeTemplate(dialog()));
        else if (type.is("MENU") || type.is("MENUEX"))
            add(ResourceType::Menu, writeTemplate(menu(type.is("MENUEX"))));
        else if (type.is("ACCELERATORS"))
            add(ResourceType::Accelerator, writeTemplate(accelerators()));
        else if (type.is("TOOLBAR"))
            add(ResourceType::ToolBar, writeTemplate(toolBar()));
        else if (type.is("BITMAP"))
            add(ResourceType::Bitmap, writeTemplate(picture()));
        else if (type.is("ICON"))
            add(ResourceType::Icon, writeTemplate(picture()));
        else if (type.is("CURSOR"))
            add(ResourceType::Cursor, writeTemplate(cursor()));
        else if (type.is("REGISTRY"))
            add(ResourceType::Registry, file());
        else if (type.is("RCDATA"))
            add(ResourceType::Data, file());
        else
            throw Fault(type.place, "unknown kind of resource '" + type.spelling + "'");
    }

    DialogTemplate dialog() {
        DialogTemplate result;
        // Holds for a dialog without a STYLE line; STYLE starts from 0 and keeps nothing of this
        // default.
        result.style = WS_POPUP | WS_BORDER | WS_SYSMENU;
        place(result);
        result.helpId = optional<uint32_t>(0, "help id");
        // The loop only looks at the opening token and leaves it to begin. At the end of the
        // script dialogOption fails, so the loop cannot run forever.
        while (!next().is("BEGIN") && !next().is("{"))
            dialogOption(result);
        begin();
        while (!atEnd())
            result.items.push_back(control());
        return result;
    }

    template <class Target>
    void place(Target& target) {
        // The first number has no comma before it here; a caller whose statement has one there
        // must take it first.
        target.x = number<int16_t>("position");
        target.y = numberAfterComma<int16_t>("position");
        target.width = numberAfterComma<int16_t>("width");
        target.height = numberAfterComma<int16_t>("height");
    }

    void dialogOption(DialogTemplate& dialog) {
        if (takeIf("STYLE")) {
            dialog.style = style(0, "style");
        } else if (takeIf("EXSTYLE")) {
            dialog.exStyle = style(0, "style");
        } else if (takeIf("CAPTION")) {
            dialog.title = translated("the caption");
            dialog.style |= WS_CAPTION;
        } else if (takeIf("CLASS")) {
            dialog.className = text("the name of a class");
        } else if (takeIf("FONT")) {
            dialog.fontSize = number<uint16_t>("size");
            source.expect(",");
            dialog.fontFace = text("the name of a font");
            dialog.fontWeight = optional<uint16_t>(0, "weight");
            dialog.fontItalic = optional<uint8_t>(0, "italic");
            // The character set is read only to get past it; its value is dropped.
            optional<uint8_t>(0, "character set");
            dialog.style |= DS_SETFONT;
        } else {
            fail("expected STYLE, EXSTYLE, CAPTION, FONT, CLASS or BEGIN");
        }
    }

    DialogItem control() {
        DialogItem item;
        // Styles in the script are added to these bits, so a control is visible unless its
        // statement says NOT WS_VISIBLE.
        item.style = WS_CHILD | WS_VISIBLE;
        if (takeIf("CONTROL")) {
            // The general form names its class and style before the position, while the statements
            // from the table have them built in and may add a style after the position.
            textOrImage(item);
            item.id = numberAfterComma<uint32_t>("id");
            source.expect(",");
            item.className = text("the name of a class");
            source.expect(",");
            item.style = style(item.style, "style");
            source.expect(",");
            place(item);
        } else {
            // The predicate has an effect: takeIf consumes the word that matches. The search stops
            // at that entry, so exactly one token is taken, and none if no entry fits.
            const auto kind =
                std::find_if(std::begin(controlKinds), std::end(controlKinds),
                             [this](const ControlKind& kind) { return takeIf(kind.statement); });
            if (kind == std::end(controlKinds))
                fail("expected a control or END");
            if (kind->hasText) {
                textOrImage(item);
                source.expect(",");
            }
            item.id = number<uint32_t>("id");
            item.className = kind->className;
            item.style |= kind->style;
            source.expect(",");
            place(item);
            // An empty style leaves its second comma for the extended style below. After the
            // height, ",,WS_EX_CLIENTEDGE" therefore keeps the style of the table and sets
            // exStyle.
            if (takeIf(",") && !next().is(","))
                item.style = style(item.style, "style");
        }
        if (takeIf(",") && !next().is(","))
            item.exStyle = style(0, "style");
        item.helpId = optional<uint32_t>(0, "help id");
        return item;
    }

    // A number in place of a text is the id of an image, which is kept apart from the text and is
    // not translated.
    void textOrImage(DialogItem& item) {
        if (next().kind == Token::Kind::Text)
            item.text = translated("the text");
        else
            item.image = number<uint16_t>("id");
    }

    MenuTemplate menu(bool extended) {
        MenuTemplate result;
        result.items = menuItems(extended);
        return result;
    }

    // Calls itself for the block of each POPUP, so menus nest as deeply as the script does. A
    // popup's own fields come before its block and must be read first.
    std::vector<MenuItemTemplate> menuItems(bool extended) {
        std::vector<MenuItemTemplate> items;
        begin();
        while (!atEnd()) {
            MenuItemTemplate item;
            item.popup = takeIf("POPUP");
            if (!item.popup && !takeIf("MENUITEM"))
                fail("expected MENUITEM, POPUP or END");
            // Only MENUITEM can be a separator. It has neither text nor fields, so none are read.
            if (!item.popup && takeIf("SEPARATOR")) {
                item.type = MFT_SEPARATOR;
            } else {
                item.text = translated("the item's text");
                if (extended)
                    extendedFields(item);
                else
                    plainFields(item);
            }
            if (item.popup)
                item.items = menuItems(extended);
            items.push_back(std::move(item));
        }
        return items;
    }

    void extendedFields(MenuItemTemplate& item) {
        // The order is fixed, and fields are skipped by empty places: ",,,3" after the text leaves
        // id and type at 0 and sets the state to 3.
        item.id = optional<uint16_t>(0, "id");
        item.type = optional<uint32_t>(0, "type");
        item.state = optional<uint32_t>(0, "state");
        if (item.popup)
            item.helpId = optional<uint32_t>(0, "help id");
    }

    void plainFields(MenuItemTemplate& item) {
        if (!item.popup)
            item.id = numberAfterComma<uint16_t>("id");
        // The words may come in any order and number. Each is looked for among the types first and
        // then among the states, as the two go into different fields.
        while (takeIf(",")) {
            if (const Option* type = option(menuTypes))
                item.type |= type->value;
            else if (const Option* state = option(menuStates))
                item.state |= state->value;
            else
                fail("expected CHECKED, GRAYED, INACTIVE, HELP, MENUBREAK or MENUBARBREAK");
        }
    }

    AcceleratorTemplate accelerators() {
        AcceleratorTemplate table;
        begin();
        while (!atEnd()) {
            AcceleratorKey key;
            // A copy, because next shows another token once the key is taken, and the check below
            // needs the place of this one.
            const Token first = next();
            if (first.kind == Token::Kind::Text)
                key.key = character();
            else
                key.key = number<uint16_t>("key");
            key.command = numberAfterComma<uint16_t>("id");
            while (takeIf(",")) {
                const Option* flag = option(keyFlags);
                if (!flag)
                    fail("expected VIRTKEY, ASCII, NOINVERT, SHIFT, CONTROL or ALT");
                key.flags |= uint8_t(flag->value);
            }
            // Tested only after all flags are read, since VIRTKEY may come behind SHIFT or
            // CONTROL. ALT is allowed with a plain character as well.
            if (!(key.flags & FVIRTKEY) && key.flags & (FSHIFT | FCONTROL))
                throw Fault(first.place, "SHIFT and CONTROL need VIRTKEY");
            table.keys.push_back(key);
        }
        return table;
    }

    // "a", or "^A" for the character that Ctrl+A gives.
    uint16_t character() {
        const Place place = next().place;
        const std::u16string key = source.take().text;
        if (key.size() == 1)
            return key[0];
        // The characters from @ to _ are 0x40 to 0x5F, so taking off 0x40 gives the control codes
        // 0 to 31: "^A" gives 1. A character outside the basic plane has two units and is refused.
        if (key.size() == 2 && key[0] == u'^' && key[1] >= u'@' && key[1] <= u'_')
            return key[1] - u'@';
        throw Fault(place, "a key is one character, or ^ and a capital letter");
    }

    ToolBarTemplate toolBar() {
        ToolBarTemplate bar;
        bar.width = number<uint16_t>("width");
        bar.height = numberAfterComma<uint16_t>("height");
        begin();
        while (!atEnd()) {
            if (takeIf("SEPARATOR"))
                bar.commands.push_back(0);
            else if (takeIf("BUTTON"))
                bar.commands.push_back(number<uint16_t>("id"));
            else
                fail("expected BUTTON, SEPARATOR or END");
        }
        return bar;
    }

    std::string path() {
        const Place place = next().place;
        return source.files.find(platform::encodeUtf8(text("the name of a file")), place);
    }

    platform::ImageTemplate picture() {
        const Place place = next().place;
        return readPicture(source.files, path(), place);
    }

    // The hot spot follows the file: CURSOR "hand.png", 6, 0
    platform::ImageTemplate cursor() {
        platform::ImageTemplate image = picture();
        const Place place = next().place;
        image.hotX = numberAfterComma<uint16_t>("hot spot");
        image.hotY = numberAfterComma<uint16_t>("hot spot");
        // Coordinates count from 0: in a picture 32 pixels wide, 31 is the last valid hot spot and
        // 32 is refused.
        if (image.hotX >= image.width || image.hotY >= image.height)
            throw Fault(place, "the hot spot lies outside the picture");
        return image;
    }

    std::vector<std::byte> file() {
        const Place place = next().place;
        const std::string content = source.files.load(path(), place);
        const auto* bytes = reinterpret_cast<const std::byte*>(content.data());
        // The two pointers are taken as a range, so the bytes are copied as they are, and an empty
        // file gives an empty resource.
        return {bytes, bytes + content.size()};
    }

    Source source;
    // Both are held by reference, so the caller must keep them alive during run. They collect the
    // results of all scripts compiled with them.
    Catalogue& catalogue;
    Output& output;
    std::u16string resourceName; // as the script writes it; empty in a string table
};

// The texts that a template lists become strings that `platform::tr` finds.
void compileTemplate(Files& files, const std::string& path, Catalogue& catalogue, Output& output) {
    for (const Entry& entry : readEntries(files, path)) {
        const auto& [context, english] = entry.message;
        // An entry without a text is the header or a leftover of comments and makes no string. The
        // others go through the catalogue, which notes them as used, and the translation in the
        // template itself is ignored.
        if (!english.empty())
            output.add(ResourceType::String, platform::translationId(english, context),
                       bytesOf(catalogue.translate(entry.message, entry.files)), {entry.files, 1});
    }
}

} // namespace

// An id may be used once for each type, so a menu and a dialog can share a number. emplace never
// replaces an entry, so on a clash the first one stays and the fault can name its place.
void Output::add(ResourceType type, uint32_t id, std::vector<std::byte> data, const Place& place) {
    const auto [entry, isNew] = resources.emplace(std::pair(type, id), Resource{std::move(data), place});
    if (!isNew)
        throw Fault(place, "id " + std::to_string(id) + " is already used at " + entry->second.place.file +
                               ":" + std::to_string(entry->second.place.line));
}

std::vector<std::byte> Output::file() const {
    std::vector<platform::ResourceFile::Entry> entries;
    for (const auto& [key, resource] : resources)
        entries.push_back({key.first, key.second, resource.data});
    return platform::ResourceFile::build(std::move(entries));
}

// The ending of the path alone chooses the reader. Calls that share an output also share its ids,
// so two files must not define the same id for one type.
void compile(Files& files, const std::string& path, Catalogue& catalogue, Output& output) {
    if (path.ends_with(".pot"))
        compileTemplate(files, path, catalogue, output);
    else
        Script(files, path, catalogue, output).run();
}

} // namespace rc
