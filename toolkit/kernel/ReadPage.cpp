#include "toolkit/kernel/ReadPage.h"

#include "toolkit/kernel/FindZones.h"
#include "toolkit/kernel/OpticalReader.h"
#include "toolkit/store/ZoneKinds.h"

#include <algorithm>
#include <optional>

using namespace store;

namespace {

LayoutKind kindOf(LONG zoneType) {
    return zoneType == HM::ZT_PICTURE ? LayoutKind::Picture
           : zoneType == HM::ZT_TABLE ? LayoutKind::Table
                                      : LayoutKind::TextBox;
}

POINT centreOf(const RECT& r) { return {(r.left + r.right) / 2, (r.top + r.bottom) / 2}; }

// What of a drawn text lies inside the shape; null when nothing does.
std::shared_ptr<TextNode> within(const TextNode& drawn, const LLEShape& shape) {
    auto found = std::make_shared<TextNode>(drawn);
    found->children.clear();
    found->paragraphs.clear();
    for (const auto& child : drawn.children)
        if (auto part = within(*child, shape))
            found->children.push_back(std::move(part));
    for (const auto& paragraph : drawn.paragraphs) {
        auto part = std::make_shared<Paragraph>();
        std::copy_if(paragraph->letters.begin(), paragraph->letters.end(), std::back_inserter(part->letters),
                     [&](const LLELetter& letter) { return shape.PtInShape(centreOf(letter.place)); });
        if (!part->letters.empty() || paragraph->letters.empty())
            found->paragraphs.push_back(std::move(part));
    }
    const bool anyText = std::any_of(found->paragraphs.begin(), found->paragraphs.end(),
                                     [](const auto& paragraph) { return !paragraph->letters.empty(); });
    return anyText || !found->children.empty() ? found : nullptr;
}

std::shared_ptr<TextNode> readTable(OpticalReader& reader, const ZoneData& data) {
    auto table = std::make_shared<TextNode>();
    const RECT& bound = data.shape.bound;
    for (const auto& cell : data.grid.cells()) {
        auto node = std::make_shared<TextNode>();
        const RECT place{bound.left + data.grid.position(TableGrid::Columns, cell.columns.first),
                         bound.top + data.grid.position(TableGrid::Rows, cell.rows.first),
                         bound.left + data.grid.position(TableGrid::Columns, cell.columns.last + 1),
                         bound.top + data.grid.position(TableGrid::Rows, cell.rows.last + 1)};
        node->shape = place;
        node->cell = {cell.rows.first, cell.columns.first, cell.rows.last - cell.rows.first + 1,
                      cell.columns.last - cell.columns.first + 1};
        node->paragraphs = reader.read(place);
        if (node->paragraphs.empty())
            node->paragraphs.push_back(std::make_shared<Paragraph>());
        table->children.push_back(std::move(node));
    }
    return table;
}

std::shared_ptr<TextNode> readZone(Picture& picture, std::optional<OpticalReader>& reader,
                                   const ZoneData& data) {
    if (data.type == HM::ZT_PICTURE)
        return std::make_shared<TextNode>();
    if (picture.drawnFrom) {
        const auto& body = picture.drawnFrom->body;
        auto found = body ? within(*body, data.shape) : nullptr;
        return found ? found : std::make_shared<TextNode>();
    }
    if (!reader)
        reader.emplace(picture);
    if (data.type == HM::ZT_TABLE)
        return readTable(*reader, data);
    auto node = std::make_shared<TextNode>();
    node->paragraphs = reader->read(data.shape.bound);
    return node;
}

} // namespace

std::shared_ptr<const PageText> KernelReadPage(Picture& picture, const ZoneOrder& zones,
                                               const std::function<bool(int)>& progress) {
    const SIZE size = picture.sizeInTwips();
    if (!progress(0))
        return nullptr;
    if (zones.empty() && picture.drawnFrom)
        return progress(100) ? picture.drawnFrom : nullptr;

    struct Area {
        LONG zone;
        ZoneData data;
    };
    std::vector<Area> areas;
    for (const auto& zone : zones)
        areas.push_back({zone->id, zone->data});
    if (areas.empty())
        for (const auto& found : KernelFindZones(picture))
            areas.push_back({0, found});

    auto text = std::make_shared<PageText>();
    auto body = std::make_shared<TextNode>();
    text->size = size;
    body->kind = LayoutKind::Body;
    body->shape = RECT{0, 0, size.cx, size.cy};
    LONG number = 0;
    std::optional<OpticalReader> reader;
    for (size_t i = 0; i < areas.size(); ++i) {
        if (areas[i].data.type != HM::ZT_IGNORE) {
            auto node = readZone(picture, reader, areas[i].data);
            if (node->kind == LayoutKind::Body || node->kind == LayoutKind::TextBox)
                node->kind = kindOf(areas[i].data.type);
            node->zone = areas[i].zone;
            node->shape = areas[i].data.shape;
            node->id = {0, ++number};
            body->children.push_back(std::move(node));
        }
        if (!progress(int((i + 1) * 100 / areas.size())))
            return nullptr;
    }
    text->body = body;
    return text;
}

std::shared_ptr<Picture> KernelCleanPicture(Picture& picture) {
    constexpr uint8_t paperFrom = 220;
    auto clean = platform::Surface::create(picture.width(), picture.height(), platform::PixelFormat::Rgb32);
    const auto darkness = [&](int x, int y) { return 255 - picture.pixels()->row(y)[x * 4 + 1]; };
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x) {
            const uint8_t* from = picture.pixels()->row(y) + x * 4;
            uint8_t* to = clean->row(y) + x * 4;
            // A dark pixel without any dark neighbour is dirt.
            bool speck = x > 0 && y > 0 && x + 1 < picture.width() && y + 1 < picture.height();
            for (int dy = -1; dy <= 1 && speck; ++dy)
                for (int dx = -1; dx <= 1 && speck; ++dx)
                    speck = (dx == 0 && dy == 0) || darkness(x + dx, y + dy) < 60;
            const bool paper = speck || std::min({from[0], from[1], from[2]}) >= paperFrom;
            for (int i = 0; i < 4; ++i)
                to[i] = paper ? 0xFF : from[i];
        }
    auto result = std::make_shared<Picture>(*clean, picture.xDpi, picture.yDpi);
    result->drawnFrom = picture.drawnFrom;
    return result;
}
