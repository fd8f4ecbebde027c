// The pictures that a data object offers, as it comes from the clipboard or from a drop.
#pragma once

#include "platform/com/DataObject.h"

#include <string>
#include <vector>

std::vector<std::u16string> transferredFiles(IDataObject& data);
// The contents of a picture file; empty when there is no picture.
std::vector<std::byte> transferredPicture(IDataObject& data);
