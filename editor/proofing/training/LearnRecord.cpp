#include "editor/proofing/training/LearnRecord.h"

#include <algorithm>
#include <cstring>

HLEARNOBJECT CLearnRecord::Create(std::span<const ARTChar> source) {
    const DWORD nCount = DWORD(source.size());
    const LearnObjectHeader header{.size = DWORD(sizeof header + sizeof nCount + source.size_bytes()),
                                   .sourceOffset = sizeof header};
    const HLEARNOBJECT hLearnObject = LearnAllocObject(header.size);
    if (const CLearnRecord record(hLearnObject); record.m_pBytes) {
        std::memcpy(record.m_pBytes, &header, sizeof header);
        std::memcpy(record.m_pBytes + sizeof header, &nCount, sizeof nCount);
        std::ranges::copy(std::as_bytes(source),
                          reinterpret_cast<std::byte*>(record.m_pBytes + sizeof header + sizeof nCount));
    }
    return hLearnObject;
}

CLearnRecord::CLearnRecord(HLEARNOBJECT hLearnObject)
    : m_hLearnObject(hLearnObject), m_pBytes(static_cast<BYTE*>(LearnGetLetterRecord(hLearnObject))) {
    if (m_pBytes)
        std::memcpy(&m_header, m_pBytes, sizeof m_header);
}

CLearnRecord::~CLearnRecord() {
    if (m_pBytes)
        LearnReleaseLetterRecord(m_hLearnObject);
}

// Advances the offset. The offset 0 means that the block is absent.
template <class T>
bool CLearnRecord::Read(size_t& nOffset, T& value) const {
    if (nOffset == 0 || nOffset + sizeof value > m_header.size)
        return false;
    std::memcpy(&value, m_pBytes + nOffset, sizeof value);
    nOffset += sizeof value;
    return true;
}

std::vector<ARTChar> CLearnRecord::GetResult() const {
    std::vector<ARTChar> result;
    size_t nOffset = m_header.resultOffset;
    DWORD nCount = 0;
    Read(nOffset, nCount);
    for (ARTChar entry{}; result.size() < nCount && Read(nOffset, entry);)
        result.push_back(entry);
    return result;
}

std::vector<CRect> CLearnRecord::GetShape() const {
    std::vector<CRect> runs;
    size_t nOffset = m_header.shapeOffset;
    LONG y = 0, nRows = 0;
    if (!Read(nOffset, y) || !Read(nOffset, nRows))
        return runs;
    for (LONG nValues = 0; nRows > 0 && Read(nOffset, nValues); --nRows, ++y)
        for (LONG x[2] = {}; nValues >= 2 && Read(nOffset, x); nValues -= 2)
            runs.emplace_back(x[0], y, x[1], y + 1);
    return runs;
}
