/*
 * Drives the running program from a text stream, one command per line. Each line is handled in a
 * step queued on the display, and that step queues its successor before it executes its own
 * command. Execute splits the line into words and offers them to a chain of Run... methods, which
 * return false for a command that is not theirs; the first true ends the search. Input helpers
 * report bad words by throwing Error, which the step catches and turns into a message and the end
 * of the process. Item commands walk the live windows, and data commands go through bind
 * expressions on a data context.
 */
#include "core/Script.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <sstream>
#include <stdexcept>

#include "binding/ActiveViewDataContextDS.h"
#include "binding/BindingTracker.h"
#include "binding/CreateBind.h"
#include "binding/IDataBind.h"
#include "binding/IDataContext.h"
#include "binding/List.h"
#include "core/AppFramework.h"
#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"
#include "items/UIItemContainer.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/host.h"
#include "platform/kernel/text.h"
#include "platform/mfc/date-time.h"
#include "platform/mfc/file-dialog.h"
#include "platform/mfc/window.h"
#include "platform/windows/desktop.h"
#include "platform/windows/last-input.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"

namespace Framework {
namespace {

using Str = TmsStringT<wchar_t>;

// Keeps the wide text as UTF-8, because std::runtime_error holds narrow characters. ScheduleNext
// converts what() back from UTF-8 before it reports the line.
struct Error : std::runtime_error {
    explicit Error(const std::wstring& text) : std::runtime_error(TmsPlatform::ToUtf8(text)) {}
};

// Returns the error instead of throwing it, so that callers write "throw Unexpected(...)" and the
// end of the path is visible at the call.
Error Unexpected(const wchar_t* expected, const std::wstring& found) {
    return Error(DescribeUnfit(expected, Str(found)).ToStdString());
}

// Accepts a word only if std::stoi consumes it to the end: for "12px" it uses 2 of 4 characters,
// so the word is rejected. Signs are accepted.
int Number(const std::wstring& word) {
    size_t used = 0;
    int value = 0;
    // The handler can stay empty: if std::stoi throws, for an empty, non-numeric or overflowing
    // word, `used` is still 0 and the check below raises the error with the offending word.
    try {
        value = std::stoi(word, &used);
    } catch (const std::exception&) {
    }
    if (used == 0 || used != word.size()) throw Unexpected(L"a whole number", word);
    return value;
}

double Decimal(const std::wstring& word) {
    wchar_t* end = nullptr;
    const double value = std::wcstod(word.c_str(), &end);
    // *end is not zero if characters remain after the number. The isfinite test rejects "inf" and
    // "nan", which wcstod accepts, and also overflow such as "1e999", which it returns as
    // infinity.
    if (word.empty() || *end || !std::isfinite(value)) throw Unexpected(L"a number", word);
    return value;
}

// Parses the words after "pen": X Y, then optionally the pressure from 0 to 1 (above 0 the pen touches),
// "tilt" with two angles, "buttons" with their flags, and "eraser". Or only "out": the pen leaves the tablet.
PenState PenOf(const std::vector<std::wstring>& words) {
    // Kept between calls so that "pen out" can report the pen with the position and device of the
    // previous pen command, changing just the range and the buttons.
    static PenState pen;
    if (words.size() == 2 && words[1] == L"out") {
        pen.isInRange = false;
        pen.buttons = 0;
        return pen;
    }
    // Starts from defaults, so tilt, buttons and eraser do not carry over from the previous
    // command and have to be repeated while they apply.
    pen = {.device = 1};
    size_t at = 1;
    // Takes the next word as a number and moves on. The order of the calls below is therefore the
    // order of the words in the command.
    const auto next = [&] {
        if (at >= words.size()) throw Error(L"a number is missing at the end");
        return Decimal(words[at++]);
    };
    pen.x = next();
    pen.y = next();
    // The pressure is recognized by its leading digit, so it must be written "0.5"; ".5" would be
    // taken for an option and rejected.
    if (at < words.size() && iswdigit(static_cast<wint_t>(words[at][0]))) pen.pressure = next();
    // Contact with the tablet is the lowest bit. The "buttons" option adds its flags with OR to
    // keep this bit: "pen 10 20 0.5 buttons 2" results in 3.
    pen.buttons = pen.pressure > 0;
    while (at < words.size()) {
        const std::wstring& word = words[at++];
        if (word == L"tilt") {
            pen.tiltX = next();
            pen.tiltY = next();
        } else if (word == L"buttons") {
            pen.buttons |= static_cast<uint32_t>(next());
        } else if (word == L"eraser") {
            pen.isEraser = true;
            pen.device = 2;
        } else {
            throw Unexpected(L"tilt, buttons or eraser", word);
        }
    }
    return pen;
}

// Without a second word the button is the left one, so "click" equals "click left". Words after
// the second are ignored.
int ButtonOf(const std::vector<std::wstring>& words) {
    const std::wstring name = words.size() > 1 ? words[1] : L"left";
    if (name == L"left") return 1;
    if (name == L"right") return 2;
    if (name == L"middle") return 3;
    throw Unexpected(L"left, right or middle", name);
}

// Returns the number that the table has for `name`. If there is none, throws an error that lists what is
// accepted: the texts in `expected` and all names of the table.
template <size_t count>
int FindNumber(const std::pair<const wchar_t*, int> (&table)[count], const std::wstring& name,
               std::vector<Str> expected = {}) {
    // Compares with regard to case. The names passed over are collected on the way, so that after
    // a failed search `expected` already holds the whole table for the error message.
    for (const auto& [text, number] : table) {
        if (name == text) return number;
        expected.push_back(text);
    }
    throw Unexpected(JoinNames(expected).c_str(), name);
}

int KeyOf(const std::wstring& name) {
    static const std::pair<const wchar_t*, int> names[] = {
        {L"Ctrl", VK_CONTROL},   {L"Alt", VK_MENU},      {L"Shift", VK_SHIFT},    {L"Enter", VK_RETURN},
        {L"Return", VK_RETURN},  {L"Escape", VK_ESCAPE}, {L"Esc", VK_ESCAPE},     {L"Tab", VK_TAB},
        {L"Space", VK_SPACE},    {L"Delete", VK_DELETE}, {L"Insert", VK_INSERT},  {L"Back", VK_BACK},
        {L"Backspace", VK_BACK}, {L"Home", VK_HOME},     {L"End", VK_END},        {L"PageUp", VK_PRIOR},
        {L"PageDown", VK_NEXT},  {L"Left", VK_LEFT},     {L"Right", VK_RIGHT},    {L"Up", VK_UP},
        {L"Down", VK_DOWN},      {L"Plus", VK_OEM_PLUS}, {L"Minus", VK_OEM_MINUS}};
    // Virtual-key codes of letters and digits equal their upper-case characters, so "c" and "C"
    // both become 67. Shift is not implied and has to be named as a key of its own.
    if (name.size() == 1 && iswalnum(static_cast<wint_t>(name[0])))
        return static_cast<int>(towupper(static_cast<wint_t>(name[0])));
    // The codes of the function keys are consecutive: "F5" becomes VK_F1 + 5 - 1. Number rejects
    // trailing characters, as in "F5x".
    if (name.size() > 1 && name[0] == L'F' && iswdigit(static_cast<wint_t>(name[1])))
        return VK_F1 + Number(name.substr(1)) - 1;
    // The three texts stand for the forms handled above, which the table does not contain, so that
    // the error message mentions them too.
    return FindNumber(names, name, {L"a letter", L"a digit", L"F1 to F24"});
}

// Translates to the button identifiers that Windows message boxes return. The names must be in
// lower case.
int AnswerOf(const std::wstring& name) {
    static const std::pair<const wchar_t*, int> names[] = {
        {L"ok", IDOK},         {L"cancel", IDCANCEL}, {L"abort", IDABORT}, {L"retry", IDRETRY},
        {L"ignore", IDIGNORE}, {L"yes", IDYES},       {L"no", IDNO}};
    return FindNumber(names, name);
}

// Visits the visible windows inside `parent` from front to back, each before its children.
template <class F>
void ForEachWindow(HWND parent, int depth, const F& visit) {
    // GW_CHILD yields the topmost child and GW_HWNDNEXT the one below it. An invisible window is
    // skipped together with its children. `visit` must not destroy the window, which is still
    // needed to find its children and its successor.
    for (HWND window = GetWindow(parent, GW_CHILD); window; window = GetWindow(window, GW_HWNDNEXT)) {
        if (!IsWindowVisible(window)) continue;
        visit(window, depth);
        ForEachWindow(window, depth + 1, visit);
    }
}
// Starts at the top-level windows with depth 0, so their direct children get depth 1.
template <class F>
void ForEachWindow(const F& visit) {
    for (const HWND top : TmsWindows::TopLevelWindows()) {
        if (!IsWindowVisible(top)) continue;
        visit(top, 0);
        ForEachWindow(top, 1, visit);
    }
}

// The layout rectangle is relative to the client area of the container, which converts it to the
// screen. For an item without a container the rectangle is returned as it is.
CRect ScreenRectOf(_ICmnUI_UIItem& item) {
    CRect rect = item.GetLayoutRect();
    if (_ICmnUI_UIItemContainer* container = item.GetItemContainer()) container->ClientToScreen(&rect);
    return rect;
}

// Reads the value only if the plain type of the member is exactly T; an int is not read as a
// double. On false `value` is untouched, so callers can try one type after the other.
template <class T>
bool ReadAs(IDataContext* context, const Str& bindText, const runtime_type_base* type, T& value) {
    if (!type || type->GetPlainType().IsNotSameType(TypeOf<T>())) return false;
    const std::unique_ptr<IDataBind<T>> bind(CreateDataBind<T>(context, bindText.c_str()));
    if (!bind) return false;
    bind->Read(value);
    return true;
}

// Prints a node as XML, a list as one line per entry, or a date, with the time if it has one. False: the
// value is none of these.
bool PrintNodes(IDataContext* context, const Str& bindText, const runtime_type_base* type,
                void (*print)(const std::wstring&)) {
    WXmlNode node;
    WCmnUI_List list;
    TmsUtils::Any any;
    SYSTEMTIME time;
    if (ReadAs(context, bindText, type, node)) {
        print(node.GetXml().ToStdString());
    } else if (ReadAs(context, bindText, type, list)) {
        for (int i = 0; i < list.GetCount(); ++i) print(list.GetAtIndex(i).GetString().ToStdString());
    } else if (ReadAs(context, bindText, type, any) && any.TryGet<COleDateTime>() &&
               any.Get<COleDateTime>().GetAsSystemTime(time)) {
        const Str day = Str::Format(L"%04d-%02d-%02d", time.wYear, time.wMonth, time.wDay),
                  clock = Str::Format(L" %02d:%02d:%02d", time.wHour, time.wMinute, time.wSecond);
        // Midnight counts as "no time": 5 March 2024 at 00:00:00 is printed as "2024-03-05", at
        // 14:30 as "2024-03-05 14:30:00".
        print((clock == L" 00:00:00" ? day : day + clock).ToStdString());
    } else {
        return false;
    }
    return true;
}

}  // namespace

// Flushes after each line, so that a program reading the output through a pipe gets the answer
// before the next command runs.
void Script::Print(const std::wstring& line) {
    std::puts(TmsPlatform::ToUtf8(line).c_str());
    std::fflush(stdout);
}

void Script::ScheduleNext() {
    display.QueueStep([this] {
        std::string line;
        // At the end of the input, a further step is queued before Quit. It gets its turn only if
        // the program goes on processing steps, for instance in the loop of a modal dialog, and
        // then ends the process with an error instead of letting it hang.
        if (!std::getline(input, line)) {
            display.QueueStep([this] {
                Fail(
                    L"the script has ended, but the program is still running; a dialog may be open (see the "
                    L"commands answer and file)");
            });
            return Quit();
        }
        // A copy is needed because `lineNumber` moves on when later steps run inside Execute, as
        // they do during a modal dialog. Blank lines and comments are counted too, so the number
        // matches the script.
        const int number = ++lineNumber;
        // Schedules the next command first: if this one opens a modal dialog, the next one has to run while
        // the dialog is open.
        ScheduleNext();
        const std::wstring text = TmsPlatform::FromUtf8(line).ToStdString();
        // Skips blank lines and those whose first visible character is "#". "\r" is included for
        // files with Windows line ends. Execute relies on this check, since it uses the first word
        // without testing that there is one.
        if (text.find_first_not_of(L" \t\r") == std::wstring::npos ||
            text[text.find_first_not_of(L" \t\r")] == L'#')
            return;
        // Exceptions are caught here so that they do not leave the step and pass through the
        // display's loop.
        try {
            Execute(text);
        } catch (const std::exception& error) {
            Fail(L"line " + std::to_wstring(number) + L" (" + text + L"): " +
                 TmsPlatform::FromUtf8(error.what()).ToStdString());
        }
    });
}

void Script::Fail(const std::wstring& why) {
    std::fprintf(stderr, "error: %s\n", TmsPlatform::ToUtf8(why).c_str());
    std::fflush(stdout);
    // Ends the process at once, without destructors or exit handlers, so an open dialog cannot
    // delay it. That is why the output is flushed by hand before.
    std::_Exit(1);
}

// The result travels through RunDataCommand to Execute, which then regards the command as handled
// and does not try the other handlers.
bool Script::Warn(const std::wstring& what) {
    std::fprintf(stderr, "warning: line %d: %s\n", lineNumber, TmsPlatform::ToUtf8(what).c_str());
    return true;
}

void Script::Quit() { IAppFramework::GetInstance().ExitApp(); }

// Looks for the data source in the context of the frame, then in the context of the active document. Returns
// the first context that contains the data source. Throws an error if neither context does.
IDataContext* Script::FindContextOf(const std::wstring& dataSource) {
    ICmnUI_FrameWrkMgr* const manager = GetFrameworkManager();
    auto* const uiManager = InterfaceOf<IUserInterfaceMgr>(manager);
    // Without a user interface manager or an active view, the context of the framework manager is
    // used. `frame` can remain null, which the loop below tolerates.
    IDataContext* frame = uiManager ? uiManager->GetActiveViewDataContext() : nullptr;
    if (!frame && manager) frame = manager->GetDataContext();
    const auto* const active = FindDataSource<ActiveViewDataContextDS>(frame);
    for (IDataContext* const context : {frame, active ? active->GetActiveViewDataContext() : nullptr})
        if (context && context->GetDataSource(dataSource.c_str())) return context;
    throw Error(L"neither the frame nor the active document has a data source \"" + dataSource + L"\"");
}

void Script::Execute(const std::wstring& line) {
    std::wistringstream stream(line);
    Words words;
    for (std::wstring word; stream >> word;) words.push_back(word);
    const std::wstring& command = words[0];
    // Skips exactly one character after the command, so further spaces belong to `rest`: "type  a"
    // yields " a". If nothing follows, `start` lies beyond the end of the line and `rest` is
    // empty.
    const size_t start = line.find(command) + command.size() + 1;
    const std::wstring rest = start < line.size() ? line.substr(start) : std::wstring();

    // The order decides who gets a command. RunProgramCommand comes after the other handlers but
    // before the commands below, so a derived class could take over "wait" or "items", but not
    // "move". A handler that returns false must not have done anything.
    if (RunPointerCommand(words) || RunPenOrFingerCommand(words) || RunKeyboardCommand(words, rest) ||
        RunDataCommand(words) || RunShowCommand(words) || RunMessageCommand(words, rest) ||
        RunProgramCommand(words, rest))
        return;
    if (command == L"wait" && words.size() == 2)
        display.Run(static_cast<uint64_t>(Number(words[1])));
    else if (command == L"scale" && words.size() == 2) {
        // A word with a point becomes 0 and fails the range check, so "1.5" is answered with the
        // request for a percentage rather than for a whole number.
        const int percents = words[1].find(L'.') == std::wstring::npos ? Number(words[1]) : 0;
        if (percents < 50 || percents > 500) throw Unexpected(L"a percentage from 50 to 500", words[1]);
        std::vector<DisplayMonitor> monitors = display.GetMonitors();
        // 96 dpi corresponds to 100 percent: 150 gives 144 dpi. The division drops fractions, so
        // 110 gives 105.
        for (DisplayMonitor& monitor : monitors) monitor.dpi = percents * 96 / 100;
        display.SetMonitors(monitors);
    } else if (command == L"away")
        display.SwitchAway();
    else if (command == L"back")
        display.SwitchBack();
    else if (command == L"cursor")
        Print(display.GetCursorName());
    else if (command == L"items")
        PrintItems();
    else if (command == L"windows")
        PrintWindows();
    else if (command == L"shot" && !rest.empty()) {
        if (!display.SavePng(TmsPlatform::ToUtf8(rest))) throw Error(L"the file cannot be written");
    } else if (command == L"quit")
        Quit();
    else
        throw Error(L"unknown command, or wrong number of arguments; see docs/scripts.md");
}

// Buttons act at the position where the pointer is, so "move" or "point" has to come before
// "click". A wrong word count for "move", "wheel" or "point" returns false and ends as an error in
// Execute.
bool Script::RunPointerCommand(const Words& words) {
    const std::wstring& command = words[0];
    if (command == L"move" && words.size() == 3)
        display.MovePointer({Number(words[1]), Number(words[2])});
    else if (command == L"press")
        display.PressButton(ButtonOf(words));
    else if (command == L"release")
        display.ReleaseButton(ButtonOf(words));
    else if (command == L"click")
        display.Click(display.GetPointerPosition(), ButtonOf(words));
    else if (command == L"doubleclick")
        display.DoubleClick(display.GetPointerPosition(), ButtonOf(words));
    else if (command == L"wheel" && words.size() == 2)
        display.TurnWheel(Number(words[1]));
    else if (command == L"point" && words.size() == 2)
        display.MovePointer(FindItem(words[1]).CenterPoint());
    else if (command == L"point" && words.size() == 4)
        MoveIntoItem(words[1], {Number(words[2]), Number(words[3])});
    else
        return false;
    return true;
}

// "touch X Y" and "lift" may end with the number of a finger, by default 1. "pinch" takes a percentage.
bool Script::RunPenOrFingerCommand(const Words& words) {
    // The percentage of "pinch" is passed on as a factor: 150 becomes 1.5.
    const std::wstring& command = words[0];
    if (command == L"pen" && words.size() > 1)
        display.MovePen(PenOf(words));
    else if (command == L"touch" && (words.size() == 3 || words.size() == 4))
        display.Touch(words.size() == 4 ? Number(words[3]) : 1, {Number(words[1]), Number(words[2])});
    else if (command == L"lift" && words.size() <= 2)
        display.LiftFinger(words.size() == 2 ? Number(words[1]) : 1);
    else if (command == L"pinch" && words.size() == 2)
        display.Pinch(Decimal(words[1]) / 100);
    else
        return false;
    return true;
}

bool Script::RunKeyboardCommand(const Words& words, const std::wstring& rest) {
    const std::wstring& command = words[0];
    if (command == L"type") {
        display.Type(rest);
        return true;
    }
    if (words.size() != 2 || (command != L"key" && command != L"keydown" && command != L"keyup"))
        return false;
    // The names are all resolved before the first key is pressed, so a misspelled one does not
    // leave a combination half pressed. As "+" separates the keys, the plus key itself is written
    // "Plus", as in "Ctrl+Plus".
    std::vector<int> keys;
    std::wistringstream parts(words[1]);
    for (std::wstring part; std::getline(parts, part, L'+');) keys.push_back(KeyOf(part));
    // "key" passes through both loops, "keydown" and "keyup" through one each. Releasing in
    // reverse order keeps modifiers down until the key they modify is up: for "Ctrl+S", S is
    // released before Ctrl.
    if (command != L"keyup")
        for (const int key : keys) display.PressKey(key);
    if (command != L"keydown")
        for (auto it = keys.rbegin(); it != keys.rend(); ++it) display.ReleaseKey(*it);
    return true;
}

bool Script::RunDataCommand(const Words& words) {
    const std::wstring& command = words[0];
    // At most one of the three flags is true. "set" accepts more than four words because its value
    // may consist of several.
    const bool gets = command == L"get" && words.size() == 3, sets = command == L"set" && words.size() >= 4;
    const bool calls = command == L"call" && words.size() == 3;
    if (!gets && !sets && !calls) return false;
    IDataContext* const context = FindContextOf(words[1]);
    // The data source needs no null check, since FindContextOf returns a context only if it
    // contains this source.
    const runtime_type_base* type = context->GetDataSource(words[1].c_str())->GetDelegateType(Str(words[2]));
    if (!type) throw Error(words[1] + L" has no property or method \"" + words[2] + L"\"");
    if (calls && !type->IsFunction()) return Warn(L"\"" + words[2] + L"\" is a property; use get or set");
    if (sets && type->IsConst()) return Warn(L"\"" + words[2] + L"\" is read-only");
    // For the source "Doc" and the member "Title" this gives "*Bind(DataSource=Doc;Path=Title)".
    const Str bindText = L"*Bind(DataSource=" + Str(words[1]) + L";Path=" + Str(words[2]) + L")";
    if (calls) {
        TmsWindows::SetCausedByUser(true);
        BindingTracker tracker;
        if (!InvokeBindExpression(context, bindText.c_str(), tracker))
            throw Error(L"\"" + words[2] + L"\" is not a method without arguments");
        return true;
    }
    int number = 0;
    double real = 0;
    Str text;
    // Also needed for "set": the reading that succeeds determines the type that is written below.
    const bool isNumber = ReadAs(context, bindText, type, number);
    const bool isReal = !isNumber && ReadAs(context, bindText, type, real);
    if (!isNumber && !isReal && !ReadAs(context, bindText, type, text)) {
        // XML nodes, lists and dates can be printed but not set, hence the condition on `gets`.
        if (gets && PrintNodes(context, bindText, type, Print)) return true;
        throw Error(gets ? L"a value of this type cannot be printed"
                         : L"only an int, a double or a text can be set");
    }
    if (gets) {
        Print(isNumber ? std::to_wstring(number)
              : isReal ? TmsKernel::DoubleToText(real)
                       : text.ToStdString());
        return true;
    }
    // Joins the words with single spaces, so longer gaps in the line shrink: "a   b" is written as
    // "a b". For a numeric property a second word makes Number or Decimal throw.
    std::wstring value = words[3];
    for (size_t i = 4; i < words.size(); ++i) value += L" " + words[i];
    // Replaces the closing parenthesis by a further parameter, giving
    // "...;Path=Title;BindType=TwoWay)". Reading uses the text without it.
    const Str twoWay = bindText.Left(bindText.GetLength() - 1) + L";BindType=TwoWay)";
    // The type of the argument selects the type of the bind. The calls below therefore pass
    // exactly the int, double or Str that ReadAs found.
    const auto write = [&]<class T>(const T& written) {
        const std::unique_ptr<IDataBind<T>> bind(CreateDataBind<T>(context, twoWay.c_str()));
        bind->Write(written);
    };
    if (isNumber)
        write(Number(value));
    else if (isReal)
        write(Decimal(value));
    else
        write(Str(value));
    return true;
}

bool Script::RunShowCommand(const Words& words) {
    const bool shows = words[0] == L"show";
    if (words.size() != 2 || (!shows && words[0] != L"close")) return false;
    ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
    auto* uiManager = manager->GetInterface<IUserInterfaceMgr>();
    IDataContext* context = manager->GetDataContext();
    const WCmnUI_Guid guid(words[1]);
    if (!shows) {
        uiManager->CloseDialog(guid, IUserInterfaceMgr::CloseWithCancel, context);
        return true;
    }
    // Showing something that is already open succeeds without a second call.
    if (uiManager->IsFrameOpen(guid.GetString(), context)) return true;
    // A GUID does not tell what it belongs to, and each kind has its own method for showing it.
    // The configuration document of the application is searched to find out.
    const WXmlNode root = PrivOf(manager)->GetAppUIConfig().GetDoc().GetRootNode();
    const auto isA = [&](const wchar_t* path) {
        return root.DoesNodeExist(WXPath::Format(path, guid.GetString()));
    };
    // What is neither a dialog nor a docker is tried as a toolbar. An unknown GUID is therefore
    // noticed only by the empty result, which the check below turns into an error.
    const Str shown = isA(L"dialogs/dialog[@guid='%s']") ? uiManager->ShowDialog(guid, context)
                      : isA(L"dockers/dockerData[@guid='%s']")
                          ? uiManager->ShowDocker(guid, context, false, nullptr)
                          : uiManager->ShowToolbar(guid, WCmnUI_Guid(), context, nullptr);
    if (shown.IsEmpty()) throw Error(L"there is no such dialog, panel or toolbar, or it cannot be shown now");
    return true;
}

// Prints the messages that the program has shown, or sets the answer to its next message or file dialog.
bool Script::RunMessageCommand(const Words& words, const std::wstring& rest) {
    // Printing clears the list, so the next "messages" shows just what has come since. "answer"
    // appends to a queue and does not replace an answer that is still waiting. "file" passes
    // `rest`, which keeps spaces in a path.
    const std::wstring& command = words[0];
    if (command == L"messages") {
        for (const Str& text : TmsComponent::MessageMgr::ShownTexts()) Print(text.ToStdString());
        TmsComponent::MessageMgr::ShownTexts().clear();
    } else if (command == L"answer" && words.size() == 2) {  // the answer to the next message
        TmsComponent::MessageMgr::Answers().push_back(AnswerOf(words[1]));
    } else if (command == L"file" && words.size() > 1) {  // the choice in the next file dialog
        CFileDialog::QueueAnswer(rest);
    } else {
        return false;
    }
    return true;
}

void Script::ForEachItem(const std::function<void(_ICmnUI_UIItem&, const CRect&)>& visit) {
    ForEachWindow([&](HWND window, int) {
        // FromHandlePermanent finds only windows that already have a CWnd object and creates no
        // temporary ones. For other windows it returns null, which dynamic_cast passes on, so they
        // are skipped.
        auto* container = dynamic_cast<_ICmnUI_UIItemContainer*>(CWnd::FromHandlePermanent(window));
        _ICmnUI_UIItemContainerData* data = container ? container->GetContainerData() : nullptr;
        if (!data) return;
        WCmnUI_ItemIterator items(data, container->GetCurrentModeGuid());
        // Looking at the items should not bring new ones into being. The iterator may then deliver
        // null, which the test in the loop allows for.
        items.SetCreatesItems(false);
        items.Start();
        _ICmnUI_UIItem* item = nullptr;
        while (items.NextItem(&item, container->ContainerIsHorizontal())) {
            // Hidden items get an empty rectangle and are dropped along with those without an
            // area. `visit` thus receives no empty rectangle, on which FindItem relies.
            const CRect place = item && item->IsItemVisible() ? ScreenRectOf(*item) : CRect();
            if (!place.IsRectEmpty()) visit(*item, place);
        }
    });
}

CRect Script::FindItem(const std::wstring& guid) {
    const WCmnUI_Guid wanted(guid);
    // An empty rectangle means "not found yet". If several visible items have the GUID, the first
    // in the order of the walk wins; the walk itself continues to the end, as `visit` cannot stop
    // it.
    CRect found;
    ForEachItem([&](_ICmnUI_UIItem& item, const CRect& place) {
        if (found.IsRectEmpty() && item.GetGUID() == wanted) found = place;
    });
    if (found.IsRectEmpty())
        throw Error(L"no item \"" + guid + L"\" is visible; the command items lists those that are");
    return found;
}

// `place` is relative to the upper left corner of the item, in pixels at 96 dpi.
void Script::MoveIntoItem(const std::wstring& guid, CPoint place) {
    const CRect item = FindItem(guid);
    // The first monitor decides the scale for the whole screen, which fits the "scale" command, as
    // that gives the same dpi to each monitor.
    const int dpi = display.GetMonitors().front().dpi;
    // At 144 dpi, the place 10, 20 becomes an offset of 15, 30 pixels.
    const CPoint point = item.TopLeft() + CPoint(place.x * dpi / 96, place.y * dpi / 96);
    // PtInRect excludes the right and bottom edges: at 96 dpi an item 24 pixels wide accepts 0 to
    // 23. The message converts the size back to 96 dpi, the unit in which the command is written.
    if (!item.PtInRect(point))
        throw Error(L"the position is outside the item, which has a size of " +
                    std::to_wstring(item.Width() * 96 / dpi) + L" x " +
                    std::to_wstring(item.Height() * 96 / dpi));
    display.MovePointer(point);
}

void Script::PrintItems() {
    ForEachItem([](_ICmnUI_UIItem& item, const CRect& rect) {
        Str caption;
        item.GetCaptionText(caption);
        const Str type = const_cast<WCmnUI_GlobalItemProperties&>(item.GetGlobalProperties()).GetType();
        // A line holds GUID, type, quoted caption, two states, then left, top, width and height.
        // The position is in screen pixels, so it can be used in "move". An item without a type is
        // listed as "command".
        Print(Str::Format(L"%s %s \"%s\" %s %s %d %d %d %d", item.GetGUID().GetString(),
                          type.IsEmpty() ? Str(L"command") : type, caption,
                          Str(item.IsItemEnabled() ? L"enabled" : L"disabled"),
                          Str(item.GetCheckState() ? L"checked" : L"unchecked"), rect.left, rect.top,
                          rect.Width(), rect.Height())
                  .ToStdString());
    });
}

void Script::PrintWindows() {
    // If no window of this thread has the focus, this is null and no line gets the mark " focus".
    const HWND focus = GetFocus();
    ForEachWindow([&](HWND window, int depth) {
        // Longer names and titles are cut to 127 and 255 characters. The buffers start zeroed, so
        // a window without a title prints as "".
        wchar_t className[128] = {}, text[256] = {};
        GetClassNameW(window, className, 128);
        GetWindowTextW(window, text, 256);
        CRect rect;
        GetWindowRect(window, &rect);
        // Two spaces per level show the nesting: a window at depth 2 is indented by four.
        Print(std::wstring(static_cast<size_t>(2 * depth), L' ') +
              Str::Format(L"%s \"%s\" %d %d %d %d%s", Str(className), Str(text), rect.left, rect.top,
                          rect.Width(), rect.Height(), Str(window == focus ? L" focus" : L""))
                  .ToStdString());
    });
}

}  // namespace Framework
