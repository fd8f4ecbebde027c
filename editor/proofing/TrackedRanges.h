// Stretches of the open page that follow the engine's edits for as long as this object lives.
#pragma once

#include "toolkit/engine/LLEDocument.h"

#include <vector>

class CTrackedRanges {
public:
    CTrackedRanges(LLEDocument& document, std::vector<LLERange> ranges)
        : m_document(document), m_ranges(std::move(ranges)) {
        for (LLERange& range : m_ranges)
            m_document.AddRange(&range);
    }
    ~CTrackedRanges() {
        for (LLERange& range : m_ranges)
            m_document.RemoveRange(&range);
    }
    CTrackedRanges(const CTrackedRanges&) = delete;
    CTrackedRanges& operator=(const CTrackedRanges&) = delete;

    LLERange operator[](size_t nIndex) const { return m_ranges[nIndex]; }

private:
    LLEDocument& m_document;
    std::vector<LLERange> m_ranges; // the engine holds their addresses
};
