// How far the letters of a recognised text can be trusted, which decides what training may change.
#pragma once

#include "toolkit/engine/tree/Words.h"
#include "toolkit/learn/Trust.h"

namespace engine {

class WordList;

std::vector<learn::Trust> trustIn(Letters letters, const WordList& words); // of each letter

} // namespace engine
