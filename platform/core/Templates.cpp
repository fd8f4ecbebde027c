// Reading and writing of templates. Each layout is said once, in `transfer`, for both directions.
#include "platform/core/Templates.h"

#include "platform/core/Bytes.h"

#include <type_traits>

namespace platform {
namespace {

// The limit for nested menus: more than any real menu has, and small enough for the stack.
constexpr int deepest = 32;

// `transfer` is declared further down and is found only when the template is instantiated, by way
// of the unnamed namespace this class shares with it. Keep `Reader`, `Writer` and the `transfer`
// overloads together in that namespace.
class Writer {
public:
    template <class T>
    void operator()(T& value) {
        if constexpr (std::is_integral_v<T>)
            to.number(value);
        else
            transfer(*this, value);
    }
    void operator()(std::u16string& text) { to.text(text); }
    void operator()(std::vector<uint8_t>& pixels) {
        to.number(uint32_t(pixels.size()));
        to.raw(std::as_bytes(std::span(pixels)));
    }
    template <class T>
    void operator()(std::vector<T>& values) {
        to.number(uint32_t(values.size()));
        for (T& value : values)
            (*this)(value);
    }

    ByteWriter to;
};

// Mirror of `Writer`. Failures are not returned but gathered in `from.good`, so a caller reads the
// whole value first and then asks `complete`.
class Reader {
public:
    explicit Reader(std::span<const std::byte> bytes) : from(bytes) {}
    // Bytes left over count as damage too, not just missing ones.
    bool complete() const { return from.good && from.left() == 0; }

    template <class T>
    void operator()(T& value) {
        if constexpr (std::is_integral_v<T>)
            value = from.number<T>();
        else
            transfer(*this, value);
    }
    void operator()(std::u16string& text) { text = from.text(); }
    void operator()(std::vector<uint8_t>& pixels) {
        const auto data = from.raw(from.number<uint32_t>());
        const auto* first = reinterpret_cast<const uint8_t*>(data.data());
        pixels.assign(first, first + data.size());
    }
    template <class T>
    void operator()(std::vector<T>& values) {
        const size_t count = from.number<uint32_t>();
        // `depth` is the number of vectors open around this one. A menu item without children
        // still reads its empty `items`, so items can lie 31 levels deep: those on level 32 would
        // open a vector at depth 32. The comparison with the bytes left keeps a damaged count from
        // growing the vector without end.
        if (depth == deepest || count > from.left()) // every element takes a byte at least
            from.good = false;
        ++depth;
        // Stops at the first failed element; the half-read value stays in the vector until
        // `readTemplate` drops it all.
        for (size_t i = 0; from.good && i < count; ++i)
            (*this)(values.emplace_back());
        --depth;
    }

private:
    ByteReader from;
    int depth = 0;
};

// The fold over the comma runs strictly from left to right, so the order of the arguments is the
// order in the file.
template <class Bytes, class... Parts>
void each(Bytes& bytes, Parts&... parts) {
    (bytes(parts), ...);
}

// The order here, not that in the struct, is the layout. Moving, adding or retyping a field
// changes reading and writing together, and data written before no longer fits.
template <class Bytes>
void transfer(Bytes& bytes, DialogItem& item) {
    each(bytes, item.id, item.style, item.exStyle, item.helpId, item.x, item.y, item.width, item.height,
         item.className, item.text, item.image);
}
template <class Bytes>
void transfer(Bytes& bytes, DialogTemplate& dialog) {
    each(bytes, dialog.style, dialog.exStyle, dialog.helpId, dialog.x, dialog.y, dialog.width, dialog.height,
         dialog.className, dialog.title, dialog.fontFace, dialog.fontSize, dialog.fontWeight,
         dialog.fontItalic, dialog.items);
}
// Recursive through `item.items`: the vector operator calls this function again for each child.
template <class Bytes>
void transfer(Bytes& bytes, MenuItemTemplate& item) {
    each(bytes, item.id, item.type, item.state, item.helpId, item.popup, item.text, item.items);
}
template <class Bytes>
void transfer(Bytes& bytes, MenuTemplate& menu) {
    each(bytes, menu.helpId, menu.items);
}
template <class Bytes>
void transfer(Bytes& bytes, AcceleratorKey& key) {
    each(bytes, key.flags, key.key, key.command);
}
template <class Bytes>
void transfer(Bytes& bytes, AcceleratorTemplate& table) {
    bytes(table.keys);
}
template <class Bytes>
void transfer(Bytes& bytes, ToolBarTemplate& bar) {
    each(bytes, bar.width, bar.height, bar.commands);
}
template <class Bytes>
void transfer(Bytes& bytes, ImageTemplate& image) {
    each(bytes, image.width, image.height, image.bits, image.hasAlpha, image.hotX, image.hotY, image.colours,
         image.pixels);
}

// Chosen for all templates but pictures, for which the overload below is the better match.
template <class T>
bool sound(const T&) {
    return true;
}
bool sound(const ImageTemplate& image) {
    // Depths without a colour table must come with an empty one. For 1 bit, 10 pixels wide and 3
    // high, the stride is (10 + 31) / 32 * 4 = 4, so 2 colours and exactly 12 bytes of pixels are
    // required.
    const size_t colours = image.bits == 1 ? 2 : image.bits == 4 ? 16 : 0;
    const bool knownDepth = colours || image.bits == 24 || image.bits == 32;
    return knownDepth && image.width && image.height && image.colours.size() == colours &&
           image.pixels.size() == image.stride() * image.height;
}

} // namespace

template <class T>
std::optional<T> readTemplate(std::span<const std::byte> bytes) {
    Reader reader(bytes);
    T value;
    reader(value);
    if (!reader.complete() || !sound(value))
        return std::nullopt;
    return value;
}

// `Writer` takes its values by plain reference because it shares `transfer` with `Reader`, which
// has to fill them.
template <class T>
std::vector<std::byte> writeTemplate(const T& value) {
    Writer writer;
    writer(const_cast<T&>(value)); // a writer changes nothing
    return std::move(writer.to.bytes);
}

// The bodies are visible in this file alone, so a new kind of template needs its two lines here or
// its users won't link.
template std::optional<DialogTemplate> readTemplate(std::span<const std::byte>);
template std::optional<MenuTemplate> readTemplate(std::span<const std::byte>);
template std::optional<AcceleratorTemplate> readTemplate(std::span<const std::byte>);
template std::optional<ToolBarTemplate> readTemplate(std::span<const std::byte>);
template std::optional<ImageTemplate> readTemplate(std::span<const std::byte>);
template std::vector<std::byte> writeTemplate(const DialogTemplate&);
template std::vector<std::byte> writeTemplate(const MenuTemplate&);
template std::vector<std::byte> writeTemplate(const AcceleratorTemplate&);
template std::vector<std::byte> writeTemplate(const ToolBarTemplate&);
template std::vector<std::byte> writeTemplate(const ImageTemplate&);

} // namespace platform
