// What the page list knows of the pages that it has put on the clipboard. They are given up once the document
// has changed under them.
#pragma once

#include "frame/pages/PagesDataSource.h"

class CPageClipboard {
public:
    void Take(CPagesDataSourcePtr source) { // it is on the clipboard now
        m_pSource = std::move(source);
        m_bStale = false;
    }
    void Forget() { Take(nullptr); }
    void MarkStale() { m_bStale = m_pSource != nullptr; }

    // What another view has copied since then stays.
    void FlushIfStale() {
        if (!m_bStale)
            return;
        if (COleDataSource::GetClipboardOwner() == m_pSource.get())
            COleDataSource::FlushClipboard();
        Forget();
    }
    void Flush() {
        COleDataSource::FlushClipboard();
        Forget();
    }

private:
    CPagesDataSourcePtr m_pSource;
    bool m_bStale = false;
};
