// Access to the memory of a learn object. Offsets and counts are checked against the object's size.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/learn/Learn.h"

#include <span>
#include <vector>

class CLearnRecord {
public:
    // A new learn object with these source letters, for the caller to free; 0 when there is no memory.
    static HLEARNOBJECT Create(std::span<const ARTChar> source);

    explicit CLearnRecord(HLEARNOBJECT hLearnObject);
    ~CLearnRecord();
    CLearnRecord(const CLearnRecord&) = delete;
    CLearnRecord& operator=(const CLearnRecord&) = delete;

    // All in pixels of the page.
    CRect GetLetterRect() const { return m_header.letter; }
    std::vector<ARTChar> GetResult() const;
    std::vector<CRect> GetShape() const; // the letter's ink, as runs one pixel high

private:
    template <class T>
    bool Read(size_t& nOffset, T& value) const;

    const HLEARNOBJECT m_hLearnObject;
    BYTE* const m_pBytes;
    LearnObjectHeader m_header{};
};
