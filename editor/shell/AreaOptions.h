// Has the kernel hand out areas of an image with the rows of a bitmap, to the end of the scope. Its options
// are shared with others, who get them back.
#pragma once

#include "toolkit/kernel/PageImages.h"

class CAreaOptions {
public:
    static constexpr int ROW_ALIGNMENT = 4;

    explicit CAreaOptions(int nSID) : m_nSID(nSID) {
        KernelGetAreaOptions(nSID, &m_nFirst, &m_nAlignment, &m_nLast);
        KernelSetAreaOptions(nSID, 0, ROW_ALIGNMENT, 1);
    }
    ~CAreaOptions() { KernelSetAreaOptions(m_nSID, m_nFirst, m_nAlignment, m_nLast); }
    CAreaOptions(const CAreaOptions&) = delete;
    CAreaOptions& operator=(const CAreaOptions&) = delete;

private:
    const int m_nSID;
    int m_nFirst = 0, m_nAlignment = 0, m_nLast = 0;
};
