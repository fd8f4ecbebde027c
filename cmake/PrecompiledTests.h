// The same for tests of the ground and the neighbours.
#pragma once

#include "cmake/Precompiled.h"

#define GTEST_HAS_PTHREAD 1 // as on the command line of every test, or the compiler sees two definitions
#include <gtest/gtest.h>
