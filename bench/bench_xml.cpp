// Measures how long it takes to load a UI document of 5 MB, and to find items in it by GUID.

#include "platform/xml.h"

#include <benchmark/benchmark.h>

namespace {

using Str = TmsStringT<wchar_t>;

// Counted in characters of the text, not in bytes. An item takes about 184 of them, which gives
// some 27,000 items.
constexpr size_t documentSize = 5'000'000;
constexpr int lookUps = 10'000;

// Makes the same id for the same number each time, so look-ups can name an item without a stored
// list. The last part contains the number itself, which keeps the ids distinct.
Str IdOf(int number) { return Str::Format(L"%08x-5a1c-4e0b-9d2f-%08x1234", number * 7919, number); }

struct Source {
    Source() {
        std::wstring content = L"<uiConfig><items>\n";
        // Stops after the first item that reaches the size, and `count` then is the number of
        // items written, with numbers from 0 to `count - 1`.
        for (; content.size() < documentSize; ++count)
            content +=
                Str::Format(
                    L"\t<itemData guid=\"%s\" type=\"button\" text=\"Item number %d\" tooltip=\"What item %d "
                    L"does\" icon=\"guid://%08x\">\n\t\t<userData key=\"1\"/>\n\t</itemData>\n",
                    IdOf(count), count, count, count * 31)
                    .AsView();
        text = content + L"</items></uiConfig>";
    }
    Str text;
    int count = 0;
};
const Source& GetSource() {
    // Built on the first call and then shared. The benchmarks call this before their loops, so
    // building the text is not timed.
    static const Source source;
    return source;
}

void FindItems(const WXmlDoc& doc, benchmark::State& state) {
    const int count = GetSource().count;
    const WXmlNode root = doc.GetRootNode();
    for (int i = 0; i < lookUps; ++i) {
        // The step of 7907 spreads the look-ups over the document, and the remainder keeps them
        // within it. With 27,000 items, look-ups 1 to 4 would ask for items 7907, 15814, 23721 and
        // 4628.
        const Str id =
            IdOf(static_cast<int>(static_cast<unsigned>(i) * 7907u % static_cast<unsigned>(count)));
        // Every id was written by `GetSource`, so a missing item is an error and must not pass as
        // a fast look-up.
        if (!root.GetNode(WXPath::Format(L"items/itemData[@guid='%s']", id)).IsValid())
            state.SkipWithError("not found");
    }
}

void ParseAndLookUp(benchmark::State& state) {
    const Str text = GetSource().text;
    for (auto _ : state) {
        WXmlDoc doc;
        doc.LoadFromString(text);
        FindItems(doc, state);
        state.PauseTiming();
        // Frees the loaded document while the clock is stopped; otherwise the destructor at the
        // end of the pass would be timed as well.
        doc = WXmlDoc();
        state.ResumeTiming();
    }
}
BENCHMARK(ParseAndLookUp)->Unit(benchmark::kMillisecond);

// The same as `ParseAndLookUp` without the look-ups, so the difference between the two is the cost
// of searching a freshly loaded document.
void Parse(benchmark::State& state) {
    const Str text = GetSource().text;
    for (auto _ : state) {
        WXmlDoc doc;
        benchmark::DoNotOptimize(doc.LoadFromString(text));
        state.PauseTiming();
        doc = WXmlDoc();
        state.ResumeTiming();
    }
}
BENCHMARK(Parse)->Unit(benchmark::kMillisecond);

// Searches one document in all passes, so work that is needed only for its first search hardly
// counts here.
void LookUpAgain(benchmark::State& state) {
    WXmlDoc doc;
    doc.LoadFromString(GetSource().text);
    for (auto _ : state) FindItems(doc, state);
}
BENCHMARK(LookUpAgain)->Unit(benchmark::kMillisecond);

// Reads an attribute of an item from the user's document, or from the program's document if the user's does
// not have it.
void ReadLayeredAttribute(benchmark::State& state) {
    WXmlDoc application, user;
    application.LoadFromString(GetSource().text);
    // Has no item at all, so each read must go on to the program's document.
    user.LoadFromString(L"<uiConfig><items/></uiConfig>");
    const WXmlCompositeNode item(application, user, WXPath::Format(L"items/itemData[@guid='%s']", IdOf(500)));
    for (auto _ : state) benchmark::DoNotOptimize(item.ReadableAttribute(L"@text").GetString());
}
BENCHMARK(ReadLayeredAttribute);

}  // namespace

BENCHMARK_MAIN();
