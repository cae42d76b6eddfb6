#pragma once
// Lets the scripts of a page use an object of the program as `external`, and the program call functions of
// the scripts.

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/ole/values.h"
#include "platform/pages/engine.h"
#include "platform/utils/lifetime.h"

namespace TmsBrowser {

std::string Quote(std::string_view text);  // as a string literal of a script

class PageBridge : public std::enable_shared_from_this<PageBridge> {
public:
    using Object = TmsUtils::comlike_ptr<IDispatch>;

    PageBridge(IEngine& engine, IEnginePage& page, std::function<Object()> getExternal,
               std::function<void()> onUse);  // called before each call into the page

    std::string GetScript() const;  // to be run in pages that may use `external`
    // Another page is shown, or none. Drops the objects and functions of the former one.
    void Reset(bool isTrusted);
    void Close();

    // Whether the page's prompt is a request to the program. If so, this answers it.
    bool Answer(const std::string& message, const std::string& text);
    bool IsAsked() const { return isAsked; }  // the page is blocked until the program answers
    void StopWaiting() { isStopped = true; }  // the page asks the user something and may not answer soon
    // Returns the value as text. nullopt: an error, or no answer in time.
    std::optional<std::string> Evaluate(const std::string& code);

    // Call or release a function of the page.
    HRESULT Call(int function, const DISPPARAMS& parameters, VARIANT* result);
    void Forget(int function);

private:
    using Lines = std::vector<std::string>;

    void Serve(const Lines& lines);
    std::string Use(const Lines& lines);
    // Sends a request to the page, even while the page waits for an answer itself.
    std::optional<std::string> Ask(const std::string& message, bool needsAnswer);
    void Wait(const std::function<bool()>& isDone);
    std::string Encode(const VARIANT& value);
    VARIANT Decode(const std::string& text);
    IDispatch* FindFunction(int function);

    IEngine& engine;
    IEnginePage* page;
    const std::function<Object()> getExternal;
    const std::function<void()> onUse;
    const std::string token;  // secret of the pages that may use `external`
    bool isTrusted = false;
    bool isAsked = false;  // the page waits for an answer
    int generation = 0;    // counts the pages
    bool isStopped = false;
    std::optional<std::string> returned;
    // Answers for the page that are sent when it returns from a function whose caller has given up waiting.
    std::vector<std::string> delayedAnswers;
    int waiting = 0;
    std::map<int, Object> objects;        // of the program, which the page holds
    std::map<int, IDispatch*> functions;  // of the page, which the program holds
    int lastObject = 0;
    std::string forgotten;  // numbers of released functions, which the page is told with the next call
};

}  // namespace TmsBrowser
