#pragma once

class CWnd;

// A push button that can be the default one of its dialog or panel.
class IVisitableButton {
public:
    virtual void FireButton() = 0;
    virtual CWnd* GetButtonWindow() = 0;

protected:
    ~IVisitableButton() = default;
};
