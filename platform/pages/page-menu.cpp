/*
 * Builds a page's context menu from what the page says about a point, carries out the chosen
 * command, and copies text and HTML between the desktop's clipboard and the engine's. The page
 * answers a script with a short text, and the menu opens when that answer arrives. The answer
 * decides between editing commands and navigation. Other code can run while the menu is open, so
 * the window and its page are tested again before a command is carried out.
 */
#include "platform/pages/page-menu.h"

#include "platform/kernel/text.h"
#include "platform/ole/memory.h"
#include "platform/pages/engine-page.h"
#include "platform/resources.h"

namespace TmsBrowser {
namespace {

using Framework::Resources;
using TmsPlatform::FromUtf8;
using TmsPlatform::ToUtf8;

// `offer` is the page's answer. If it begins with "edit", the menu has editing commands, otherwise
// navigation. If it ends with "selected", Copy is possible in both menus. An empty offer shows no
// menu.
void ShowPageMenu(EnginePage& window, CPoint screen, const std::string& offer) {
    const CWnd::Alive alive(&window);
    // The owner's menu takes precedence. `alive` is tested last, since showing that menu may have
    // destroyed the window.
    if (offer.empty() || window.ShowsOwnersMenu(screen) || !alive) return;
    const bool canEdit = offer.starts_with("edit"), isSelected = offer.ends_with("selected");
    // The numbers start at 1 because TrackPopupMenu returns 0 if nothing is chosen. Cut to
    // SelectAll must stay last and in this order, since they are used as indices into `commands`
    // below.
    enum : UINT { Back = 1, Forward, Reload, Undo, Cut, Copy, Paste, SelectAll };
    struct Entry {
        UINT id;
        const wchar_t* caption;
        bool isOn;
    };
    const Entry moves[] = {{Back, L"tmsfrmwk_page_back", window.CanGo(-1)},
                           {Forward, L"tmsfrmwk_page_forward", window.CanGo(1)},
                           {Reload, L"tmsfrmwk_page_refresh", true}};
    // Paste depends on the desktop's clipboard, not the engine's, and needs text there: HTML alone
    // leaves it grayed.
    const Entry edits[] = {
        {Undo, L"tmsfrmwk_edit_undo", true},
        {Cut, L"tmsfrmwk_edit_cut", isSelected},
        {Copy, L"tmsfrmwk_edit_copy", isSelected},
        {Paste, L"tmsfrmwk_edit_paste", IsClipboardFormatAvailable(CF_UNICODETEXT) != FALSE},
        {SelectAll, L"tmsfrmwk_edit_all", true}};
    CMenu menu;
    menu.CreatePopupMenu();
    const auto add = [&](const Entry& entry) {
        AppendMenuW(menu.m_hMenu, entry.isOn ? MF_STRING : MF_STRING | MF_GRAYED, entry.id,
                    Resources::GetString(entry.caption).c_str());
    };
    if (canEdit)
        std::ranges::for_each(edits, add);
    else
        std::ranges::for_each(moves, add);
    // `edits[2]` is Copy, so this index must follow changes of the table.
    if (!canEdit && isSelected) {
        AppendMenuW(menu.m_hMenu, MF_SEPARATOR, 0, nullptr);
        add(edits[2]);
    }
    const BOOL chosen =
        ::TrackPopupMenu(menu.m_hMenu, TPM_RETURNCMD, screen.x, screen.y, 0, window.m_hWnd, nullptr);
    // TrackPopupMenu dispatches messages until the menu closes. Meanwhile the window may have been
    // destroyed or have lost its page.
    if (!alive || !window.GetPage()) return;
    if (chosen == Back) window.Go(-1);
    if (chosen == Forward) window.Go(1);
    if (chosen == Reload) window.Refresh();
    if (chosen == Undo)
        window.GetPageToChange().Run("return await tms.undo()", IEnginePage::World::Watcher, {});
    if (chosen == Paste) CopyDesktopClipboardToPage(*window.GetPage());
    static constexpr const char* commands[] = {"Cut", "Copy", "Paste", "SelectAll"};
    // For example, Paste is 7 and Cut is 5, so Paste runs `commands[2]`. Undo is 4 and a closed
    // menu gives 0, so neither gets here.
    if (chosen >= static_cast<BOOL>(Cut))
        window.GetPageToChange().Edit(commands[chosen - static_cast<BOOL>(Cut)]);
}

}  // namespace

// Finds the point to ask the page about, in the window's coordinates, while `screen` stays the
// place for the menu. For a key, the page is asked about its top left corner, and the menu opens
// there too.
void ShowPageMenu(EnginePage& window, CPoint screen) {
    const bool isByKey = screen == CPoint(-1, -1);
    CPoint point = screen;
    if (isByKey)
        window.ClientToScreen(&screen), point = {};
    else
        window.ScreenToClient(&point);
    // Without a page, there is nobody to ask. This text is not empty and has neither "edit" nor
    // "selected", so the navigation menu appears.
    if (!window.HasPage()) return ShowPageMenu(window, screen, "show nothing");
    // If the script gives no result, the callback passes an empty offer, and no menu opens.
    window.GetPage()->Run("return await tms.menu(" + window.FormatPagePoint(point) + ")",
                          IEnginePage::World::Watcher,
                          [&window, screen](const std::optional<std::string>& offer) {
                              ShowPageMenu(window, screen, offer.value_or(""));
                          });
}

// The clipboard

// The page has reported that something was copied, but the data reaches the engine's clipboard a little
// later. So this function first runs an empty script: when the script has ended, the data is there.
void CopyPageClipboardToDesktop(IEnginePage& page) {
    page.Run("return ''", IEnginePage::World::Watcher, [&page](const std::optional<std::string>&) {
        std::wstring text = FromUtf8(page.ReadClipboard("text/plain;charset=utf-8")).ToStdString();
        if (text.empty()) text = FromUtf8(page.ReadClipboard("text/plain")).ToStdString();
        const std::string html = page.ReadClipboard("text/html");
        if (text.empty() && html.empty()) return;
        const HGLOBAL block = TmsOle::BlockFromText(text);
        const auto* const bytes = static_cast<const BYTE*>(GlobalLock(block));
        std::vector<std::pair<std::wstring, std::vector<BYTE>>> contents = {
            {L"CF_UNICODETEXT", {bytes, bytes + GlobalSize(block)}}};
        GlobalFree(block);
        if (!html.empty()) contents.push_back({L"text/html", {html.begin(), html.end()}});
        TmsClip::SetClipboardData(TmsClip::MimeDataView(std::move(contents)));
    });
}

// The plain text is offered even if it is empty; HTML is only added if the desktop's clipboard has
// some. Its bytes are passed on unchanged.
void CopyDesktopClipboardToPage(IEnginePage& page) {
    COleDataObject clipboard;
    clipboard.AttachClipboard();
    const TmsClip::MimeDataView data(clipboard.GetIDataObject());
    std::vector<std::pair<std::string, std::string>> offered = {
        {"text/plain;charset=utf-8", ToUtf8(data.Text())}};
    const std::vector<BYTE> html = data.Get(L"text/html");
    if (!html.empty()) offered.push_back({"text/html", {html.begin(), html.end()}});
    page.WriteClipboard(offered);
}

}  // namespace TmsBrowser
