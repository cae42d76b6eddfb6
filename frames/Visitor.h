#pragma once

#include "platform/utils/lifetime.h"

class IElement;
class IVisitableButton;
class IVisual;

class IVisitor {
public:
    virtual void VisitElement(IElement* element) = 0;
    virtual void VisitVisual(IVisual* visual) = 0;
    virtual void VisitButton(IVisitableButton* button) = 0;

protected:
    ~IVisitor() = default;
};

class WVisualVisitor : public IVisitor {
public:
    void VisitElement(IElement* element) override;
};

// Calls VisitButton if the element is a push button.
class WMFCButtonVisitor : public WVisualVisitor {
public:
    void VisitVisual(IVisual* visual) override;
};

class WMFCSetDefButtonVisitor : public WMFCButtonVisitor {
public:
    explicit WMFCSetDefButtonVisitor(bool on) : on(on) {}
    void VisitButton(IVisitableButton* button) override;
    bool HasVisited() const { return visited; }

private:
    bool on;
    bool visited = false;
};

class WMFCFireDefButtonVisitor : public WMFCButtonVisitor {
public:
    void VisitButton(IVisitableButton* button) override;
};

class WMFCEnabledButtonVisitor : public WMFCButtonVisitor {
public:
    void VisitButton(IVisitableButton* button) override;
    bool HasVisited() const { return visited; }  // only enabled push buttons count as visited

private:
    bool visited = false;
};

// Knows which push button the Return key presses in a dialog or panel: the focused one, else the one that
// "defaultPushButton" names.
struct DefaultButtonTracker : TmsUtils::LifetimeTracked {
    ~DefaultButtonTracker() { EndLifetime(); }

    TmsUtils::Weak<IElement> tracked;        // the focused element for which `defaultButton` was chosen
    TmsUtils::Weak<IElement> defaultButton;  // the button that is drawn as the default one

    // `declared` is the button that "defaultPushButton" names; null: there is none.
    void OnElementFocused(IElement* element, IElement* declared);
    // Presses the default button, after the focused control has written its value. False: there is no button.
    bool Fire(IElement* declared);
};
