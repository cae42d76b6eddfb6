// Small kinds of elements: the parent window of a program's own control, tooltips, and the check whether a
// system dialog is open.
#include "platform/elements/element-window.h"
#include "platform/mfc/application.h"
#include "platform/tmsctl/tooltips.h"

namespace Framework::UI {
namespace {

using namespace Elements;

// The parent window of a control that the program creates.
class HostWindow : public ElementWindow {
public:
    HostWindow() : ElementWindow(Handlers::None()) {}

    void TakeFocus(int reason) override {
        const HWND child = ::GetTopWindow(m_hWnd);
        child ? static_cast<void>(::SetFocus(child)) : ElementWindow::TakeFocus(reason);
    }
};

class CustomControlHost : public WindowedKind<IPlatformCustomControlHost, HostWindow> {
public:
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent); }
};

// Converts the HTML paragraph of a tooltip to plain text. Returns any other text unchanged.
TmsStringT<wchar_t> PlainText(const TmsStringT<wchar_t>& body) {
    constexpr std::wstring_view begin = L"<p style='white-space:pre'>", end = L"</p>";
    if (!body.BeginsWith(begin) || !body.EndsWith(end)) return body;
    TmsStringT<wchar_t> text = body.Mid(static_cast<int>(begin.size()),
                                        body.GetLength() - static_cast<int>(begin.size() + end.size()));
    constexpr std::pair<std::wstring_view, std::wstring_view> entities[] = {
        {L"&lt;", L"<"},  {L"&gt;", L">"},   {L"&quot;", L"\""},
        {L"&#39;", L"'"}, {L"&apos;", L"'"}, {L"&amp;", L"&"}};
    for (const auto& [entity, character] : entities) text.Replace(entity, character);
    return text;
}

// The tooltip's window outlives this object and closes by itself.
class Tooltip : public IPlatformTooltip {
public:
    explicit Tooltip(PEHandle owner) : owner(owner.GetWindow()) {}

    void Show(const TmsStringT<wchar_t>& header, const TmsStringT<wchar_t>& body, CPoint point,
              const CRect& rect) override {
        CRect screen = rect;
        if (owner) MapWindowPoints(owner, nullptr, reinterpret_cast<POINT*>(static_cast<RECT*>(screen)), 2);
        WToolTipController::Instance().ShowElementTip(header, PlainText(body), point, screen);
    }
    void Hide() override {
        if (IsShowing()) WToolTipController::Instance().CancelToolTips();
    }
    bool IsShowing() const override { return WToolTipController::Instance().ShowsElementTip(); }

private:
    HWND owner;
};

class SystemDialogQuery : public ISystemDialogQuery {
public:
    // Assumes that a modal dialog is open if the main window is disabled.
    bool IsSystemDialogOpen() const override {
        const CWinThread* const thread = AfxGetThread();
        const CWnd* const main = thread ? thread->m_pMainWnd : nullptr;
        return main && main->m_hWnd && !main->IsWindowEnabled();
    }
};

}  // namespace

namespace ElementCreation {

Created<IPlatformCustomControlHost> CreatePlatformCustomControlHost(PEHandle parent) {
    return Make<CustomControlHost>(parent);
}
Created<IPlatformTooltip> CreatePlatformTooltip(PEHandle parent) { return std::make_unique<Tooltip>(parent); }
Created<ISystemDialogQuery> CreateSystemDialogQuery() { return std::make_unique<SystemDialogQuery>(); }

// The following functions return null, because the framework has its own controls for these kinds of
// elements.
using Requests = IPlatformElement::CommonRequestHandlers;
using Events = IPlatformElement::CommonEventHandlers;
Created<IPlatformButton> CreatePlatformButton(PEHandle, IPlatformButton::SubType, Requests const&,
                                              Events const&) {
    return {};
}
Created<IPlatformSpinControl> CreatePlatformSpinControl(PEHandle, Requests const&, Events const&) {
    return {};
}
Created<IPlatformStackedSpinControl> CreatePlatformStackedSpinControl(PEHandle, Requests const&,
                                                                      Events const&) {
    return {};
}
Created<IPlatformEditControl> CreatePlatformEditControl(PEHandle, Requests const&, Events const&) {
    return {};
}
Created<IPlatformProgressControl> CreatePlatformProgressControl(PEHandle, Requests const&, Events const&) {
    return {};
}
Created<IPlatformTreeControl> CreatePlatformTreeControl(PEHandle, Requests const&, Events const&) {
    return {};
}
Created<IPlatformComboBoxControl> CreatePlatformComboBoxControl(PEHandle, Requests const&, Events const&) {
    return {};
}
Created<IPlatformSliderControl> CreatePlatformSliderControl(PEHandle, Requests const&, Events const&, bool,
                                                            bool) {
    return {};
}
Created<IPlatformContainer> CreatePlatformContainer(PEHandle, Requests const&, Events const&) { return {}; }

}  // namespace ElementCreation
}  // namespace Framework::UI
