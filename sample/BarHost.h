// What the workflow bar needs of its host: an engine, room, the lists of workflows and templates, and a skin.
#pragma once

#include "controls/workflow/bar/WbcTypes.h"
#include "platform/atl/Window.h"
#include "sample/BarSkin.h"

class MainWindow;

class BarHost : public CMessageMap {
public:
    explicit BarHost(MainWindow& window) : window(window) {}

    void Open(); // when the bar's pane has been created, and before it is attached
    void Close();

    int Height() const;
    void FollowLanguage();
    void ScannerChanged(); // the bar names the scanner's colour mode
    void FileWritten(RESOURCE_TYPE type,
                     LPCWSTR path); // a new or a changed one, by somebody other than the bar
    WBCMODE Mode() const;
    void SetMode(WBCMODE chosen);

    BEGIN_MSG_MAP(BarHost)
    NOTIFY_CODE_HANDLER(NM_CUSTOMDRAW, OnCustomDraw)
    END_MSG_MAP()

private:
    LRESULT OnCustomDraw(int id, NMHDR* header, BOOL& handled) {
        return DrawBarPart(*reinterpret_cast<NMCUSTOMDRAW*>(header));
    }

    MainWindow& window;
    CComPtr<IWbc> bar;
    CContainedWindow container{this, 0};
    DWORD eventsCookie = 0, resourcesCookie = 0;
};
