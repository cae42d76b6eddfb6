#pragma once

#include <cstdint>

#include "platform/kernel/types.h"

// Bits of `CMNUI_ITEM_APPEARANCE::faceFlags`.
enum ItemFace : uint32_t {
    ItemFace_Text = 0x1,
    ItemFace_Image = 0x2,
    ItemFace_Shortcut = 0x4,
    ItemFace_TextBelow = 0x8,
    ItemFace_MenuRow = 0x10,
    ItemFace_OnMenu = 0x20,
    ItemFace_Compact = 0x40,
    ItemFace_KeepFocus = 0x80,     // the focus stays here after a click
    ItemFace_PlainMarkup = 0x100,  // faces of menus, whose commands also sound
    ItemFace_FixedWidth = 0x200,   // text that does not fill its row
    ItemFace_LiteralCaption = 0x800,

    ItemFace_BasicStyleMask = 0x2B,
    ItemFace_ImageOnly = 2,
    ItemFace_TextOnly = 1,
    ItemFace_TextBelowImage = 11,
    ItemFace_TextRightOfImage = 3,
};

// `CMNUI_ITEM_APPEARANCE::kind`: the arrow of what opens a pop-up.
enum ItemArrow : uint32_t {
    Arrow_Beside = 1,            // the face
    Arrow_Corner = 2,            // of the face
    Arrow_CornerWithoutFly = 3,  // "cornerNofly"
    Arrow_InFlyout = 4,
    Arrow_None = 5,
    Arrow_Only = 6,  // nothing else is shown
};

// How a container wants its items to look.
struct CMNUI_ITEM_APPEARANCE {
    uint32_t faceFlags = 0;
    uint32_t textOrientation = 0;  // 1 horizontal, 2 upwards, 3 downwards
    uint32_t textAlignment = 0;    // 1 centre, 2 left, 3 right; 0: where the text begins to be read
    uint32_t imageSizeClass = 0;   // 1 small, 2 medium, 3 large
    uint32_t kind = 0;             // an ItemArrow
    uint32_t orientation = 0;      // 1 horizontal, 2 vertical, 0 and 3 the container's
    uint32_t line = 0;             // direction of a separator's line: 12 or 3
    uint32_t windowAppearance = 0;
    uint32_t ownScheme = 0;

    int IconSizeIndex() const { return imageSizeClass == 3 ? 2 : imageSizeClass == 2 ? 1 : 0; }
};
