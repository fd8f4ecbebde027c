// The clipboard of an X desktop, with rich text both ways, and tables and pictures for other programs.
#pragma once

#include "desktop/Clipboard.h"
#include "desktop/SelectionOwner.h"
#include "desktop/SelectionReader.h"

namespace desktop {

class RichClipboard : public Clipboard {
public:
    RichClipboard();
    ~RichClipboard() override;

private:
    void give() override;
    bool take() override;
    bool isOurs(const std::vector<std::string>& offered);

    const std::shared_ptr<SelectionReader> reader = std::make_shared<SelectionReader>();
    CComPtr<IDataObject> given; // what the owner renders
    CComPtr<IDataObject> taken;
    SelectionOwner owner; // may ask for the others until it has ended
};

} // namespace desktop
