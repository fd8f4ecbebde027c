// For tests of the library.
#pragma once

#include "cmake/PrecompiledLibrary.h"
#include "cmake/PrecompiledTests.h"
