// The host's side of the document view: it follows the active document and decides about closing.
#pragma once

#include "controls/docmanager/documentview/DvcTypes.h"
#include "platform/atl/Host.h"
#include "sample/HeaderSkin.h"
#include "sample/Session.h"

#include <functional>
#include <map>

class OpenDocuments : public CMessageMap {
public:
    explicit OpenDocuments(Session& session) : session(session) {}

    // `host` holds the document view. `onActivated` runs after the session has got another document.
    void Connect(CAxWindow host, std::function<void()> onActivated, std::function<void()> onRenamed);
    void Disconnect(); // the documents stay open

    void New();
    // Each saved document by itself, the pictures as pages of one; pages that are there stay in their own.
    void Open(std::vector<std::u16string> paths);
    void Open(); // asks for them
    // Both ask before unsaved work is dropped. There is always a document: a new one follows the last.
    void Close(IHDocument* document);
    bool MayQuit();

    void ShowThumbnailProperties(); // they hold for all documents

    BEGIN_MSG_MAP(OpenDocuments)
    NOTIFY_CODE_HANDLER(NM_CUSTOMDRAW, OnCustomDraw)
    MESSAGE_HANDLER(openedMessage, OnOpened)
    END_MSG_MAP()

private:
    static constexpr UINT openedMessage = WM_APP + 1;
    class Listener;

    void activated(IDispatch* document);
    void openAsOne(const std::vector<std::u16string>& paths);
    void watchOpening(IHDocument* former);
    LRESULT OnOpened(UINT, WPARAM, LPARAM document, BOOL&);
    CComPtr<ITvc> thumbnails() const; // of the active document
    LRESULT OnCustomDraw(int, NMHDR* header, BOOL&) {
        return DrawHeaderPart(*reinterpret_cast<NMCUSTOMDRAW*>(header));
    }

    Session& session;
    CContainedWindow window{this, 0}; // the control's parent
    CComPtr<IDvc> control;
    DWORD listenerCookie = 0, renamesCookie = 0;
    std::map<LONG, CComPtr<IHDocument>> openings; // by the new document's id: the one that was active before
    std::function<void()> onActivated, onRenamed;
};
