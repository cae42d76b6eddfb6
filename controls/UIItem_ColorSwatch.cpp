/*
 * Hands the swatch to its own visitor function and reads caption visibility from the face flags of
 * its current appearance.
 */
#include "controls/UIItem_ColorSwatch.h"

#include "items/AbstractItemVisitor.h"

void WCmnUI_UIItem_ColorSwatch::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitColorSwatch(*this);
}

bool WCmnUI_UIItem_ColorSwatch::ShouldShowText() const {
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    return appearance.faceFlags & ItemFace_Text;
}
