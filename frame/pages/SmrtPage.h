// A lightweight, temporary handle to one page of a framework document: found by its position and asked for
// its status and flags. Nothing is cached.
#pragma once

#include "toolkit/framework/Document.h"

class CSmrtPage {
public:
    CSmrtPage(HM::IP<HM::IDocument> document, LONG index); // no such page: an empty handle
    explicit CSmrtPage(HM::IP<HM::IPage> page) : m_pPage(std::move(page)) {}
    virtual ~CSmrtPage() = default;

    enum Status { STATUS_UNRECOGNISED, STATUS_RECOGNISED, STATUS_MODIFIED, STATUS_PENDING, STATUS_SAVED };
    int GetStatus() const;
    BOOL IsStateBit2() const { return HasState(HM::PS_TEXT); }
    BOOL IsStateBit3() const { return HasState(HM::PS_LAIDOUT); }
    BOOL IsProofed() const { return HasState(HM::PS_PROOFED); }
    BOOL IsBookmarked() const { return HasState(HM::PS_BOOKMARKED); }
    BOOL IsSelected() const;
    LONG GetIndex() const; // -1 when it can't be read
    void SetProofed(BOOL on) { SetState(HM::PS_PROOFED, on); }
    void SetModified(BOOL on) { SetState(HM::PS_MODIFIED, on); }
    void SetRedactionMark(BOOL on) { SetState(HM::PS_REDACTIONS, on); }

    // HM::PS_ flags. A state that can't be read has none, and is not written.
    BOOL HasState(LONG flag) const { return (GetState() & flag) != 0; }
    void SetState(LONG flag, BOOL on);
    // Of the training data that was last applied to the page; null when it can't be read.
    GUID GetTrainingGuid() const;
    void SetTrainingGuid(REFGUID guid);

    const HM::IP<HM::IPage>& GetPage() const { return m_pPage; }

private:
    LONG GetState() const;

    HM::IP<HM::IPage> m_pPage;
};
