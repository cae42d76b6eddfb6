#pragma once

#include <memory>

#include "platform/tmsctl/state-bitmap.h"

class WXmlDoc;
class _ICmnUI_FrameWrkMgr;

// The user's own picture for an item, in the format in which older versions of the program stored it in
// documents.
class WCmnUI_UIItemBmp : public WStateBitmap {
public:
    static const CRuntimeClass classWCmnUI_UIItemBmp;

    WCmnUI_UIItemBmp() = default;
    WCmnUI_UIItemBmp(const WCmnUI_UIItemBmp& other);
    const CRuntimeClass* GetRuntimeClass() const override;
    void Serialize(CArchive& archive) override;

private:
    long long value = 0;  // unused field of the archive format
};

// Holds the picture that was read from an archive, or an empty one.
class WCmnUI_SmartItemBitmap {
public:
    WCmnUI_SmartItemBitmap(BYTE* archive, UINT size);
    const WCmnUI_UIItemBmp& Get() const { return *bitmap; }

private:
    std::unique_ptr<WCmnUI_UIItemBmp> bitmap;
};

// Converts the user's pictures in a document into icons, and stores these in the current workspace.
void ConvertUserBitmaps(WXmlDoc& document, _ICmnUI_FrameWrkMgr& frameworkManager);
