// All that the library takes from `namespace platform`, where the stand-in for the operating system keeps
// what has no usual name. A port to another system must supply these. No other file of the library names that
// namespace; tools/check-layers enforces that.
#pragma once

#include "platform/com/Streams.h"
#include "platform/com/Token.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Bytes.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Registry.h"
#include "platform/mfc/Tips.h"
#include "platform/user/Mnemonic.h"
#include "platform/user/Tracking.h"
#include "platform/widgets/ListView.h"

namespace ground {

// Plain COM objects, and objects that are passed as 32-bit tokens.
using platform::answer;
using platform::guidFromText;
using platform::Object;
using platform::objectOf;
using platform::ObjectToken;

// Type descriptions and registration.
using platform::forgetTypes;
using platform::getProperty;
using platform::putProperty;
using platform::registerTypes;
using platform::RegistryTransaction;
using platform::TypeList;

// Little-endian records.
using platform::ByteReader;
using platform::ByteWriter;

// Streams in memory.
using platform::contents;
using platform::makeStream;

// Files and paths.
using platform::columnOfFiles;
using platform::fileName;
using platform::FileStamp;
using platform::isAbsolutePath;
using platform::nativePath;
using platform::readFile;
using platform::replaceFile;
using platform::splitPath;
using platform::stampOf;
using platform::toUtf8;

// Tool tip requests of either character width, and the loop of a mouse drag.
using platform::answerToolText;
using platform::toolCommand;
using platform::toolText;
using platform::track;

// Sizes that grow with the texts of a fine screen.
using platform::onThisScreen;
using platform::onUsualScreen;

// Menus that are put together at run time.
using platform::makeMnemonicsDistinct;

} // namespace ground
