// Sets of flags that hosts and the text engine number differently.
#pragma once

#include "editor/control/TecTypes.h"
#include "toolkit/engine/LLEProofing.h"

#include <span>

struct CBitPair {
    LONG lHost;
    DWORD dwEngine;
};

// Bits without a pair are dropped.
constexpr LONG ToHostBits(std::span<const CBitPair> pairs, DWORD dwEngine) {
    LONG lHost = 0;
    for (const CBitPair& pair : pairs)
        lHost |= dwEngine & pair.dwEngine ? pair.lHost : 0;
    return lHost;
}
constexpr DWORD ToEngineBits(std::span<const CBitPair> pairs, LONG lHost) {
    DWORD dwEngine = 0;
    for (const CBitPair& pair : pairs)
        dwEngine |= lHost & pair.lHost ? pair.dwEngine : 0;
    return dwEngine;
}

// A word of several kinds is reported as the first of them.
inline constexpr CBitPair proofKindBits[] = {
    {TEC_PROOF_SUSPECTWORD, LLE_SUSPECT_WORD},
    {TEC_PROOF_NONDICTWORD, LLE_SUSPECT_NONDICTIONARY},
    {TEC_PROOF_REJECTCHAR, LLE_SUSPECT_REJECTED},
    {TEC_PROOF_SUSPECTCHAR, LLE_SUSPECT_CHAR},
};
