#pragma once
// Lets the scripts of a page use an object of the program as `external`, and lets the program call functions
// of these scripts.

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
std::string MakeToken();                   // returns a secret that pages cannot guess

class PageBridge : public std::enable_shared_from_this<PageBridge> {
public:
    using Object = TmsUtils::comlike_ptr<IDispatch>;

    // `beforeCall` is called before the bridge runs code in the page, unless the page is waiting for an
    // answer of the program.
    PageBridge(IEngine& engine, IEnginePage& page, std::function<Object()> getExternal,
               std::function<void()> beforeCall);

    std::string GetScript() const;  // to be run in pages that may use `external`
    // Drops the objects and functions of the former page.
    void Reset(bool isTrusted);
    void Close();

    // Scripts call the program by means of `prompt`. Handles such a call. False: an ordinary prompt, which
    // the user must answer.
    bool Answer(const std::string& message, const std::string& text);
    bool IsPageWaiting() const { return isPageWaiting; }
    // Call this when the page asks the user a question. Evaluate and Call then stop waiting for the page.
    void StopWaiting() { isStopped = true; }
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
    const std::string token;  // secret that marks requests from pages that may use `external`
    bool isTrusted = false;
    bool isPageWaiting = false;  // the page is blocked until the program answers
    int generation = 0;          // increased with each page
    bool isStopped = false;
    std::optional<std::string> returned;
    // Answers that cannot be sent to the page yet, because it is still running a function that the program
    // has called.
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
