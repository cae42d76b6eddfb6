#include "items/MemoryDC.h"

void MemoryDC::Begin() {
    current = target;
    if (!doubleBuffer) {
        target->SaveDC();
        target->IntersectClipRect(&rect);
        return;
    }
    memory.CreateCompatibleDC(target);
    bitmap.CreateCompatibleBitmap(target, rect.Width(), rect.Height());
    formerBitmap = memory.SelectObject(&bitmap);
    memory.SetWindowOrg(rect.TopLeft());  // drawing uses the window's coordinates
    current = &memory;
}

void MemoryDC::End() {
    if (doubleBuffer) {
        target->BitBlt(rect.left, rect.top, rect.Width(), rect.Height(), &memory, rect.left, rect.top,
                       SRCCOPY);
        memory.SelectObject(formerBitmap);
    } else {
        target->RestoreDC(-1);
    }
    memory.DeleteDC();
    bitmap.DeleteObject();
    current = target;
}
