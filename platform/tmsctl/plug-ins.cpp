/*
 * Turns an appearance number into a look and sends it to the control's window, which must exist by
 * then; without WS_EX_TRANSPARENT, 1 gives FlatField and 0 gives Field.
 */
#include "platform/tmsctl/plug-ins.h"

#include "platform/comctl/native-control.h"

using TmsControls::Appearance;

void WWndAppearancePlugIn::SetWindowAppearance(int newAppearance) {
    appearance = newAppearance;
    // A transparent edit is a label, which has no frame.
    const bool isLabel = (window.GetExStyle() & WS_EX_TRANSPARENT) != 0;
    const Appearance look = isLabel           ? Appearance::Plain
                            : appearance == 1 ? Appearance::FlatField
                                              : Appearance::Field;
    window.SendMessage(TmsControls::WM_SETAPPEARANCE, static_cast<WPARAM>(look));
}
