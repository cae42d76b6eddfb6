/*
 * Lets the page's scripts use the program's objects, and the program run code and functions of the
 * page. A script asks by opening a dialog whose message is the token. Answer recognizes it,
 * CarryOut makes the call on the object, and the answer closes the dialog. In the other direction,
 * Evaluate and Call go through Ask, which runs a script or, if the page is blocked in such a
 * dialog, sends the request as the dialog's answer. Objects and functions cross as numbers kept in
 * two tables. Reset empties these and raises `generation`, by which calls still under way notice
 * that their page is gone.
 */
#include "platform/pages/page-bridge.h"

#include "platform/kernel/text.h"
#include "platform/ole/counted.h"
#include "platform/pages/page-scripts.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/files.h"

#include <charconv>
#include <cmath>
#include <random>

namespace TmsBrowser {
namespace {

// Applies to each wait separately, so nested calls can take longer in total.
constexpr int answerTimeout = 5'000;  // milliseconds
constexpr DISPID DISPID_PROPERTYPUT = -3;

// The parts of a message are lines, so line breaks in them are escaped.
std::string Escape(std::string_view text) {
    std::string escaped;
    for (const char c : text)
        if (c == '\\')
            escaped += "\\\\";
        else if (c == '\n')
            escaped += "\\n";
        else if (c == '\0')
            escaped += "\\0";
        else
            escaped += c;
    return escaped;
}
// A backslash at the very end stays, and one before an unknown character is dropped.
std::string Unescape(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        const char c = text[++i];
        plain += c == 'n' ? '\n' : c == '0' ? '\0' : c;
    }
    return plain;
}
// Never returns an empty list: an empty text gives one empty part. HandleMessage relies on this
// when it reads the first line.
std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (;;) {
        const size_t end = text.find(separator);
        parts.emplace_back(text.substr(0, end));
        if (end == std::string_view::npos) return parts;
        text.remove_prefix(end + 1);
    }
}

// The length is passed along, so the text may contain null characters. The caller owns the result.
BSTR NewText(const std::string& text) {
    const TmsStringT<wchar_t> wide = TmsPlatform::FromUtf8(text);
    return SysAllocStringLen(wide.c_str(), static_cast<UINT>(wide.GetLength()));
}

// Text that is not a number leaves the initial NAN in place.
double ParseNumber(std::string_view text) {
    double number = NAN;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}
// Failure gives -1 rather than 0, because 0 stands for the external object in CarryOut.
int ParseIndex(std::string_view text) {
    int index = -1;
    std::from_chars(text.data(), text.data() + text.size(), index);
    return index;
}
// Infinite values and NaN are spelled as in JavaScript. For others, to_chars writes the shortest
// text that reads back as the same number, regardless of the locale.
std::string ToText(double number) {
    if (!std::isfinite(number)) return std::isnan(number) ? "NaN" : number < 0 ? "-Infinity" : "Infinity";
    char text[32];
    return {text, std::to_chars(text, std::end(text), number).ptr};
}
std::string DescribeFailure(HRESULT result) {
    static const std::map<HRESULT, const char*> reasons{
        {DISP_E_TYPEMISMATCH, "this value does not fit"},
        {DISP_E_OVERFLOW, "this number is too large"},
        {DISP_E_BADPARAMCOUNT, "this is not the number of values that it takes"},
        {DISP_E_UNKNOWNNAME, "there is nothing of this name"},
        {E_INVALIDARG, "scripts cannot use it"}};
    const auto known = reasons.find(result);
    if (known != reasons.end()) return known->second;
    char text[24];
    std::snprintf(text, sizeof text, "0x%08X", static_cast<unsigned>(result));
    return text;
}

constexpr double dayBefore1970 = 25569, millisecondsOfDay = 86'400'000;

// A function of the page's scripts, as an object for the program. The page may be closed earlier than the
// object is released.
class PageFunction final : public TmsOle::Counted<IDispatch> {
public:
    PageFunction(const std::shared_ptr<PageBridge>& bridge, int number) : bridge(bridge), number(number) {}
    // Runs at the last release. The bridge must then forget its uncounted pointer to this object.
    ~PageFunction() override {
        if (const auto open = bridge.lock()) open->ReleaseFunction(number);
    }
    HRESULT GetIDsOfNames(const wchar_t* const*, UINT, DISPID*) override { return DISP_E_UNKNOWNNAME; }
    HRESULT Invoke(DISPID member, WORD flags, DISPPARAMS* parameters, VARIANT* result) override {
        // Only the object itself can be called, as its default member 0; it has no named members.
        if (member != 0 || !(flags & DISPATCH_METHOD)) return DISP_E_MEMBERNOTFOUND;
        const auto open = bridge.lock();
        return open ? open->Call(number, parameters ? *parameters : DISPPARAMS(), result) : E_FAIL;
    }
    // Afterwards calls fail, and the destructor no longer reports the number, which may by then
    // belong to a function of the next page.
    void Close() { bridge.reset(); }

private:
    std::weak_ptr<PageBridge> bridge;
    const int number;
};

}  // namespace

// Makes a JavaScript string literal. Line breaks are escaped because they would end the literal:
// it's becomes 'it\'s'.
std::string Quote(std::string_view text) {
    std::string quoted = "'";
    for (const char c : text)
        if (c == '\'' || c == '\\')
            (quoted += '\\') += c;
        else if (c == '\n')
            quoted += "\\n";
        else if (c == '\r')
            quoted += "\\r";
        else
            quoted += c;
    return quoted + "'";
}

// Consists of letters and digits only, so GetScript can put it between quotes without escaping.
std::string MakeToken() {
    std::random_device random;
    std::string token = "tms";
    for (int i = 0; i < 4; ++i) token += std::to_string(random());
    return token;
}

// `page` is a plain pointer, so Close must be called before the page is deleted.
PageBridge::PageBridge(IEngine& engine, IEnginePage& page, std::function<Object()> getExternal,
                       std::function<void()> beforeCall)
    : engine(engine),
      page(&page),
      getExternal(std::move(getExternal)),
      beforeCall(std::move(beforeCall)),
      token(MakeToken()) {}

std::string PageBridge::GetScript() const { return std::string(externalScript) + "('" + token + "');"; }

void PageBridge::Reset(bool trusted) {
    isTrusted = trusted;
    isPageWaiting = false;
    delayedAnswers.clear();
    ++generation;
    releasedFunctions.clear();
    // The table contains nothing but PageFunction objects, see FindFunction, so the cast is valid.
    // It doesn't own them; the program may keep them for longer.
    for (const auto& [number, function] : std::exchange(functions, {}))
        static_cast<PageFunction*>(function)->Close();
    // Releasing an object may run code that calls the bridge again. The table is therefore emptied
    // first, and the objects are released at the end of the function.
    const auto released = std::exchange(objects, {});
}

// The pointer is cleared first, so that calls made while Reset releases the objects already find
// no page.
void PageBridge::Close() {
    page = nullptr;
    Reset(false);
}

// Returns false if the dialog is an ordinary one, which the caller must then handle itself.
bool PageBridge::Answer(const std::string& message, const std::string& text) {
    if (message != token) return false;
    // The call may cause the owner to drop its reference to the bridge.
    const auto keep = shared_from_this();
    if (isTrusted)
        HandleMessage(Split(text, '\n'));
    else
        page->AnswerDialog({});
    return true;
}

void PageBridge::HandleMessage(const Lines& lines) {
    isPageWaiting = true;
    // The page has carried out a request that Ask sent in place of an answer, and is blocked
    // again, waiting for the original answer.
    if (lines[0] == "return") {
        std::string answer;
        for (size_t i = 1; i < lines.size(); ++i) answer += (i > 1 ? "\n" : "") + lines[i];
        // The page stays blocked here, because the call of the program that it waits for is still
        // running.
        if (waitDepth || delayedAnswers.empty())
            return void(returned = std::move(answer));  // read by Ask, if it still waits for the result
        isPageWaiting = false;
        // Ask timed out earlier, and the program's call has ended since, so its answer can be
        // delivered only now. The last one comes first because the questions are nested.
        const std::string late = std::move(delayedAnswers.back());
        delayedAnswers.pop_back();
        return page->AnswerDialog(late);
    }
    const int asked = generation;
    const std::string answer = CarryOut(lines);
    // The call may have closed or replaced the page. The answer must not reach a different page.
    if (!page || asked != generation) return;
    // If the page is still busy with a request whose wait has timed out, no dialog is open to take
    // the answer. It is kept until "return" arrives.
    std::exchange(isPageWaiting, false) ? page->AnswerDialog(answer) : delayedAnswers.push_back(answer);
}

// Carries out a request of the page. `lines`: verb, released objects, object, member, arguments.
std::string PageBridge::CarryOut(const Lines& lines) {
    if (lines.size() < 4) return "error\nbad question";
    // Numbers of objects that the page no longer uses, such as "3 7". Erasing them releases the
    // objects.
    if (!lines[1].empty())
        for (const std::string& released : Split(lines[1], ' ')) objects.erase(ParseIndex(released));
    const int number = ParseIndex(lines[2]);
    const auto found = objects.find(number);
    // The copy holds a reference of its own, so the object survives if the call resets the bridge.
    const Object object = number == 0 ? getExternal() : found != objects.end() ? found->second : Object();
    const std::string member = Unescape(lines[3]);
    const std::wstring name = TmsPlatform::FromUtf8(member).ToStdString();
    const wchar_t* const names[] = {name.c_str()};
    DISPID id = 0;
    // Reading an unknown member gives undefined, as for any JavaScript object; calling or setting
    // it is an error.
    if (!object || FAILED(object->GetIDsOfNames(names, 1, &id)))
        return lines[0] == "get" ? "value\nu" : "error\nThere is no " + Escape(member);

    std::vector<VARIANT> arguments;  // the last argument first
    for (size_t i = lines.size(); i-- > 4;) arguments.push_back(Decode(lines[i]));
    DISPPARAMS parameters{.rgvarg = arguments.data(), .cArgs = static_cast<UINT>(arguments.size())};
    DISPID put = DISPID_PROPERTYPUT;
    // IDispatch requires the new value of a property to be marked as a named argument.
    if (lines[0] == "put") parameters.rgdispidNamedArgs = &put, parameters.cNamedArgs = 1;
    const WORD flags = lines[0] == "get"   ? DISPATCH_PROPERTYGET
                       : lines[0] == "put" ? DISPATCH_PROPERTYPUT
                                           : DISPATCH_METHOD;
    VARIANT result;
    HRESULT outcome = E_FAIL;
    std::string thrown;  // text of an exception of the program, which the page gets as an error
    // Without the catch, an exception would skip the answer and leave the page blocked.
    try {
        outcome = object->Invoke(id, flags, &parameters, &result);
    } catch (...) {
        TmsPlatform::LogFailed(name);
        thrown = TmsPlatform::ToUtf8(TmsPlatform::DescribeException());
    }
    for (VARIANT& argument : arguments) VariantClear(&argument);
    // Tells the page that the name exists but has to be called instead of read.
    if (outcome == DISP_E_MEMBERNOTFOUND && flags == DISPATCH_PROPERTYGET) return "method";
    const std::string answer =
        SUCCEEDED(outcome)
            ? "value\n" + Encode(result)
            : "error\n" + Escape(member + ": " + (thrown.empty() ? DescribeFailure(outcome) : thrown));
    VariantClear(&result);
    return answer;
}

// Returns nullopt if there is no page, if it was replaced meanwhile, or if no answer came in time.
// Without `needsAnswer`, a page that isn't blocked is not waited for.
std::optional<std::string> PageBridge::Ask(const std::string& message, bool needsAnswer) {
    const auto keep = shared_from_this();
    const int asked = generation;
    if (!page) return {};
    // If a script of the page has called the program, the page is blocked until the program answers. So
    // `message` is sent in place of the answer: the page carries out this request, and then waits again for
    // the answer.
    if (std::exchange(isPageWaiting, false)) {
        // Removes the result of an earlier request that came too late for its own caller.
        returned.reset();
        page->AnswerDialog(message);
        // Waits even without `needsAnswer`: the page must be back in its dialog before the
        // program's answer can be delivered.
        Wait([&] { return returned || asked != generation; });
        return asked == generation ? std::exchange(returned, {}) : std::nullopt;
    }
    beforeCall();
    // Shared with the callback, which may run after this function has timed out and returned.
    const auto answer = std::make_shared<std::optional<std::string>>();
    const auto isDone = std::make_shared<bool>(false);
    page->Run("window[" + Quote(token) + "](" + Quote(message) + ")", IEnginePage::World::Page,
              [answer, isDone](const std::optional<std::string>& text) {
                  *answer = text;
                  *isDone = true;
              });
    if (needsAnswer) Wait([&] { return *isDone || asked != generation; });
    return *answer;
}

void PageBridge::Wait(const std::function<bool()>& isDone) {
    isStopped = false;
    // Waits can be nested, since the page may call the program during one. HandleMessage uses the
    // depth to see whether anyone still reads `returned`.
    ++waitDepth;
    engine.Wait([&] { return isStopped || isDone(); }, answerTimeout);
    --waitDepth;
}

// Gives only results that are text: "value\nsabc" returns "abc", while a number or an error gives
// nullopt.
std::optional<std::string> PageBridge::Evaluate(const std::string& code) {
    const auto answer = Ask("run\n\n" + Escape(code), true);
    if (!answer || !answer->starts_with("value\ns")) return {};
    return Unescape(std::string_view(*answer).substr(7));
}

HRESULT PageBridge::Call(int function, const DISPPARAMS& parameters, VARIANT* result) {
    // Also reports the functions released since the last call. Calling function 4 with true and
    // "a" sends the lines "call", an empty one, "4", "b1" and "sa".
    std::string message = "call\n" + std::exchange(releasedFunctions, {}) + "\n" + std::to_string(function);
    for (UINT i = parameters.cArgs; i-- > 0;) message += "\n" + Encode(parameters.rgvarg[i]);
    // Must be read before Ask, which clears the flag.
    const bool isWaiting = isPageWaiting;
    const auto answer = Ask(message, result != nullptr);
    // Nobody has waited for an answer here, so success only means that the page is still open.
    if (!result && !isWaiting) return page ? S_OK : E_FAIL;
    if (!answer || !answer->starts_with("value\n")) return E_FAIL;
    if (result) *result = Decode(answer->substr(6));
    return S_OK;
}

// The page learns of the release with the next Call, which sends the collected numbers.
void PageBridge::ReleaseFunction(int function) {
    functions.erase(function);
    releasedFunctions += (releasedFunctions.empty() ? "" : " ") + std::to_string(function);
}

// Returns the same object for the same function. The caller releases it.
IDispatch* PageBridge::FindFunction(int function) {
    // The pointer is not counted; otherwise the object would never be released. Its destructor
    // removes the entry.
    IDispatch*& known = functions[function];
    if (known)
        known->AddRef();
    else
        known = new PageFunction(shared_from_this(), function);
    return known;
}

// The first character is the type, the rest the value. The caller must clear the result, which may
// own a string or a reference.
VARIANT PageBridge::Decode(const std::string& text) {
    VARIANT value;
    const std::string_view rest = std::string_view(text).substr(text.empty() ? 0 : 1);
    switch (text.empty() ? 'u' : text[0]) {
        case 'z':
            value.vt = VT_NULL;
            break;
        case 'b':
            value.vt = VT_BOOL;
            value.boolVal = rest == "1" ? VARIANT_TRUE : VARIANT_FALSE;
            break;
        case 'n': {
            const double number = ParseNumber(rest);
            // Whole numbers in the 32-bit range become integers: "n5" gives VT_I4, but "n5.5" and
            // "n3000000000" give VT_R8. NaN fails the comparisons and stays VT_R8.
            const bool isWhole = number >= INT32_MIN && number <= INT32_MAX && number == std::floor(number);
            value.vt = isWhole ? VT_I4 : VT_R8;
            if (isWhole)
                value.lVal = static_cast<LONG>(number);
            else
                value.dblVal = number;
            break;
        }
        case 's':
            value.vt = VT_BSTR;
            value.bstrVal = NewText(Unescape(rest));
            break;
        case 'f':
            value.vt = VT_DISPATCH;
            value.pdispVal = FindFunction(ParseIndex(rest));
            break;
        case 'o':
            if (const auto found = objects.find(ParseIndex(rest)); found != objects.end()) {
                value.vt = VT_DISPATCH;
                // Detach hands the copy's reference to the caller; the table keeps its own.
                value.pdispVal = Object(found->second).Detach();
            }
            break;
        default:
            break;
    }
    return value;
}

std::string PageBridge::Encode(const VARIANT& value) {
    switch (value.vt) {
        case VT_EMPTY:
            return "u";
        case VT_BSTR:
            return "s" + Escape(TmsPlatform::ToUtf8(value.bstrVal ? value.bstrVal : L""));
        case VT_BOOL:
            return value.boolVal ? "b1" : "b0";
        case VT_DATE:
            // Converts days to milliseconds since 1970: 25570.5 is 1.5 days after the start, thus
            // 129,600,000.
            return "d" + ToText((value.date - dayBefore1970) * millisecondsOfDay);
        case VT_DISPATCH: {
            if (!value.pdispVal) return "z";
            // A function that came from the page goes back under its own number, not as an object
            // of the program.
            for (const auto& [number, function] : functions)
                if (function == value.pdispVal) return "f" + std::to_string(number);
            // Gets a new number each time, even for the same object. The entry keeps the object
            // alive until the page reports the number as released, or until Reset. Reset doesn't
            // restart the count, so old numbers don't come to mean new objects.
            objects[++lastObject] = Object(value.pdispVal);
            return "o" + std::to_string(lastObject);
        }
        default: {
            VARIANT number;
            // Other types are sent as numbers if they can be converted, and as null if not.
            const bool isNumber =
                value.vt != VT_NULL && SUCCEEDED(VariantChangeType(&number, &value, 0, VT_R8));
            return isNumber ? "n" + ToText(number.dblVal) : "z";
        }
    }
}

}  // namespace TmsBrowser
