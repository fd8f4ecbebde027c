// The statements of a resource script, compiled into the entries of a resource file.
#pragma once

#include "platform/core/ResourceFile.h"
#include "platform/rc/Catalogue.h"

#include <map>
#include <utility>
#include <vector>

namespace rc {

// What all scripts of one run put into the file.
class Output {
public:
    // Throws a Fault at `place` when the type and id exist already.
    void add(platform::ResourceType type, uint32_t id, std::vector<std::byte> data, const Place& place);
    std::vector<std::byte> file() const;

private:
    struct Resource {
        std::vector<std::byte> data;
        Place place;
    };
    std::map<std::pair<platform::ResourceType, uint32_t>, Resource> resources;
};

// The file is a script, or a template (.pot) of the texts that are marked in the sources.
void compile(Files& files, const std::string& path, Catalogue& catalogue, Output& output);

} // namespace rc
