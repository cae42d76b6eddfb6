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
    ItemFace_KeepFocus = 0x80,  // the item keeps the focus after a click
    // The item behaves like one in a menu: an "&" in its caption underlines the next letter, and a click on a
    // button plays the menu sound.
    ItemFace_PlainMarkup = 0x100,
    ItemFace_FixedWidth = 0x200,  // if set, buttons that show only text are not stretched horizontally
    ItemFace_LiteralCaption = 0x800,

    ItemFace_BasicStyleMask = 0x2B,
    ItemFace_ImageOnly = 2,
    ItemFace_TextOnly = 1,
    ItemFace_TextBelowImage = 11,
    ItemFace_TextRightOfImage = 3,
};

// `CMNUI_ITEM_APPEARANCE::kind`: the arrow of a button that opens a pop-up.
enum ItemArrow : uint32_t {
    Arrow_Beside = 1,            // beside the picture and the text
    Arrow_Corner = 2,            // in the corner of the face
    Arrow_CornerWithoutFly = 3,  // draws no arrow, like Arrow_None
    Arrow_InFlyout = 4,
    Arrow_None = 5,
    Arrow_Only = 6,  // shown only if the button has neither a picture nor a text
};

enum ItemText : uint32_t { Text_Horizontal = 1, Text_Upwards = 2, Text_Downwards = 3 };
enum ItemTextSide : uint32_t { Text_AtReadingSide = 0, Text_Centered = 1, Text_AtLeft = 2, Text_AtRight = 3 };
enum ItemImage : uint32_t { Image_Small = 1, Image_Medium = 2, Image_Large = 3 };
enum ItemRow : uint32_t { Row_Horizontal = 1, Row_Vertical = 2, Row_AsContainer = 3 };

// How an item looks: its container decides, and the item may change it.
struct CMNUI_ITEM_APPEARANCE {
    uint32_t faceFlags = 0;
    uint32_t textOrientation = 0;                 // an ItemText, such as Text_Upwards
    uint32_t textAlignment = Text_AtReadingSide;  // an ItemTextSide
    uint32_t imageSizeClass = 0;                  // an ItemImage
    uint32_t kind = 0;                            // an ItemArrow
    uint32_t orientation = 0;                     // an ItemRow; 0: not set
    // The library sets this value, but only programs read it. Separators: 12 for a vertical line, 3 for a
    // horizontal one.
    uint32_t line = 0;
    uint32_t windowAppearance = 0;
    uint32_t ownScheme = 0;

    int IconSizeIndex() const {
        return imageSizeClass == Image_Large ? 2 : imageSizeClass == Image_Medium ? 1 : 0;
    }
};
