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

std::string Quote(std::string_view text);  // returns the text as a string literal for a script

class PageBridge : public std::enable_shared_from_this<PageBridge> {
public:
    using Object = TmsUtils::comlike_ptr<IDispatch>;

    // `beforeCall` is called before each script that is run in the page, except while the page waits for an
    // answer of the program.
    PageBridge(IEngine& engine, IEnginePage& page, std::function<Object()> getExternal,
               std::function<void()> beforeCall);

    std::string GetScript() const;  // to be run in pages that may use `external`
    // Drops the objects and functions of the former page.
    void Reset(bool isTrusted);
    void Close();

    // Answers a prompt of the page if it is a request to the program. False: it is a question to the user.
    bool Answer(const std::string& message, const std::string& text);
    bool IsPageWaiting() const { return isPageWaiting; }
    void StopWaiting() { isStopped = true; }  // the page asks the user something and may not answer soon
    // Returns the value of the code. nullopt: the value is not a text, the code has failed, or the page has
    // not answered in time.
    std::optional<std::string> Evaluate(const std::string& code);

    // `function`: the number that the page has given to one of its functions.
    HRESULT Call(int function, const DISPPARAMS& parameters, VARIANT* result);
    void ReleaseFunction(int function);

private:
    using Lines = std::vector<std::string>;

    void HandleMessage(const Lines& lines);
    std::string CarryOut(const Lines& lines);
    // Sends a request to the page, even while the page waits for an answer itself.
    std::optional<std::string> Ask(const std::string& message, bool needsAnswer);
    void Wait(const std::function<bool()>& isDone);
    std::string Encode(const VARIANT& value);
    VARIANT Decode(const std::string& text);
    IDispatch* FindFunction(int function);

    IEngine& engine;
    IEnginePage* page;
    const std::function<Object()> getExternal;
    const std::function<void()> beforeCall;
    const std::string token;  // secret of the pages that may use `external`
    bool isTrusted = false;
    bool isPageWaiting = false;  // the page is blocked until the program answers
    int generation = 0;          // increased with each page
    bool isStopped = false;
    std::optional<std::string> returned;
    // Answers that must wait, because the page is still running a function that the program has called.
    std::vector<std::string> delayedAnswers;
    int waitDepth = 0;
    std::map<int, Object> objects;        // objects of the program that the page uses
    std::map<int, IDispatch*> functions;  // functions of the page that the program uses
    int lastObject = 0;
    // Numbers of the page's functions that the program has released, separated by spaces. The next call
    // reports them to the page.
    std::string releasedFunctions;
};

}  // namespace TmsBrowser
