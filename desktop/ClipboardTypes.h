// What other programs call the formats of the platform's clipboard, and what they expect in them.
#pragma once

#include "platform/com/DataObject.h"

#include <optional>
#include <string>
#include <vector>

namespace desktop {

using Bytes = std::vector<uint8_t>;

std::vector<std::string> TypesOf(IDataObject& data);      // richest first
Bytes DataAs(const std::string& type, IDataObject& data); // empty when it can't be had

// The other way, for text and rich text.
struct TakenType {
    std::string type;
    UINT format;
};
std::vector<TakenType> TakenTypes(const std::vector<std::string>& offered); // one for each format
Bytes FromOutside(UINT format, const Bytes& data);

} // namespace desktop
