// What the page list knows of the pages that it has put on the clipboard. They are withdrawn once pages have
// been added to the document or moved in it.
#pragma once

#include "frame/pages/PagesDataSource.h"

class CPageClipboard {
public:
    void Take(CPagesDataSourcePtr source) { // which is on the clipboard now
        m_pSource = std::move(source);
        m_nClipboardState = m_pSource ? State::Offered : State::Empty;
    }
    void Forget() { Take(nullptr); }
    void MarkStale() {
        if (m_nClipboardState == State::Offered)
            m_nClipboardState = State::Stale;
    }

    // What another view has copied since then stays.
    void FlushIfStale() {
        if (m_nClipboardState != State::Stale)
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
    enum class State { Empty, Offered, Stale };

    CPagesDataSourcePtr m_pSource;
    State m_nClipboardState = State::Empty;
};
