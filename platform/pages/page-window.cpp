#include "platform/pages/page-window.h"

#include "platform/host.h"
#include "platform/kernel/shell.h"
#include "platform/pages/engine-link.h"
#include "platform/pages/engine-page.h"
#include "platform/pages/page-view.h"
#include "platform/utils/services.h"
#include "platform/windows/desktop.h"

#include <filesystem>

namespace TmsBrowser {

std::wstring SchemeOf(const std::wstring& address) {
    const size_t end = address.find_first_of(L":/\\?#");
    if (end == std::wstring::npos || end < 2 || address[end] != L':') return {};
    return TmsStringT<wchar_t>(address.substr(0, end)).MakeLower().ToStdString();
}

// Removes the "#..." at the end, but not from the path of an existing file: its name may contain a "#".
std::wstring WithoutFragment(const std::wstring& address) {
    if (!SchemeOf(address).empty()) return address.substr(0, address.find(L'#'));
    return SystemIO::File::Exists(address) ? address : address.substr(0, address.rfind(L'#'));
}

std::wstring PathOfAddress(const std::wstring& address) {
    constexpr std::wstring_view file = L"file";
    if (SchemeOf(address) != file) return address;
    // Removes a query or fragment, which is for the page itself.
    const size_t end = address.find_first_of(L"?#");
    std::wstring path = address.substr(0, end).substr(file.size() + 1);
    if (path.starts_with(L"//")) path.erase(0, path.find_first_of(L"/\\", 2));  // removes the host name
    return SystemIO::URL::Unescape(path).ToStdString();
}

bool IsFile(const std::wstring& address) {
    const std::wstring scheme = SchemeOf(address);
    return scheme.empty() ? !address.empty() : scheme == L"file";
}
bool IsWeb(const std::wstring& address) { return SchemeOf(address).starts_with(L"http"); }

bool IsInstalled(const std::wstring& address) {
    // Refuses tabs and line breaks: the engine drops them from addresses, and so would open another file.
    if (std::ranges::any_of(address, [](wchar_t c) { return c < L' '; })) return false;
    const auto canonical = [](const std::wstring& path) {
        std::error_code unknown;
        return std::filesystem::weakly_canonical(TmsKernel::NativePath(path), unknown).native();
    };
    const std::string installed = canonical(INIGetAppDir().ToStdString());
    return installed.size() > 1 &&
           canonical(PathOfAddress(WithoutFragment(address))).starts_with(installed + '/');
}

std::unique_ptr<PageWindow> PageWindow::Make(Owner owner) {
    if (EngineLink::Get().IsMissing()) return std::make_unique<PageView>(std::move(owner));
    return std::make_unique<EnginePage>(std::move(owner));
}

void PageWindow::Replace(std::unique_ptr<PageWindow>& page) {
    const std::unique_ptr<PageWindow> former = std::exchange(page, nullptr);
    CWnd* const parent = former->GetParent();
    CRect place;
    former->GetWindowRect(place);
    parent->ScreenToClient(place);
    page = std::make_unique<PageView>(former->owner);
    page->CreateIn(*parent, place);
    page->SetZoom(former->zoom);
    page->Navigate(former->requestedAddress);
}

bool PageWindow::CreateIn(CWnd& parent, const CRect& rect) {
    if (!CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS, LoadCursorW(nullptr, IDC_ARROW)), L"",
                  WS_CHILD | WS_VISIBLE | WS_TABSTOP, rect, &parent, 0))
        return false;
    zoom = static_cast<int>(GetDpiForWindow(m_hWnd)) * 100 / 96;  // until the owner sets another zoom
    return true;
}

void PageWindow::RequestSource(std::function<void(const std::string& html)> onSource) {
    const auto document = GetDocument();
    const auto body = document ? document->GetBody() : nullptr;
    const auto root = body ? body->GetParent() : nullptr;
    onSource(root ? root->GetOuterHtml() : body ? body->GetOuterHtml() : std::string());
}

bool PageWindow::ShowsOwnersMenu(CPoint screen) const {
    const auto onContextMenu = owner.onContextMenu;
    return onContextMenu && onContextMenu(screen);
}

// Asks the owner whether the page may navigate to the address. A foreign page (see `isForeign`) may not open
// local files, except those installed with the program. Also returns false if no page can show the address.
// If the owner allows a "mailto:" address and `byUser` is true, opens the mail program.
bool PageWindow::MayNavigate(const std::wstring& address, bool byLink, bool byUser) {
    const Alive alive(this);
    const std::wstring scheme = SchemeOf(address);
    if (IsFile(address) && IsForeign() && !IsInstalled(address)) return false;
    isRequested = byUser;
    const auto mayNavigate = owner.mayNavigate;
    if (mayNavigate && !mayNavigate(address, byLink)) return false;
    if (!alive) return false;
    if (scheme == L"mailto" && byUser)
        ShellExecuteW(m_hWnd, nullptr, address.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
    constexpr std::wstring_view shown[] = {L"", L"about", L"file", L"http", L"https"};
    return std::ranges::find(shown, scheme) != std::end(shown);
}

}  // namespace TmsBrowser
