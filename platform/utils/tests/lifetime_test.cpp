/*
 * Checks when objects are let go: when a weak pointer stops locking, who deletes the values of a
 * dictionary, and when an exception, an event handler or a singleton ends. Helper types make these
 * moments visible: Widget notes in a static flag whether it could still be locked during its
 * destruction, and Counted counts its living objects through a reference to a variable of the
 * test. The test of Any covers comparison and typed access instead.
 */
#include <gtest/gtest.h>

#include "platform/utils/any.h"
#include "platform/utils/dictionary.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/log.h"

using Str = TmsStringT<wchar_t>;

namespace {

TEST(Any, EqualsByTypeAndValue) {
    using TmsUtils::Any;
    struct Opaque {};
    EXPECT_EQ(Any(), Any());
    EXPECT_EQ(Any(Str(L"a")), Any(Str(L"a")));
    EXPECT_NE(Any(1), Any(1u));
    EXPECT_EQ(Any(std::tuple(1, Str(L"a"))), Any(std::tuple(1, Str(L"a"))));
    const Any opaque(std::vector<Opaque>(1));
    EXPECT_NE(opaque, opaque);  // values that cannot be compared are never equal
    EXPECT_THROW(Any(1).Get<unsigned>(), std::bad_cast);
}

struct Widget : TmsUtils::LifetimeTracked {
    // EndLifetime must come first: after it, neither the stored weak pointer nor a newly made one
    // may lock the half-destroyed object. The result goes to a static member, which the test can
    // still read once the widget is gone.
    ~Widget() {
        EndLifetime();
        if (checksInDestructor) wasAliveInDestructor = self.Lock() || TmsUtils::GetWeak(this).Lock();
    }
    TmsUtils::Weak<Widget> self;
    bool checksInDestructor = false;
    static inline bool wasAliveInDestructor = false;
};

TEST(Lifetime, EndsWithTheStartOfDestruction) {
    auto widget = std::make_unique<Widget>();
    widget->self = TmsUtils::GetWeak(widget.get());
    widget->checksInDestructor = true;
    const auto weak = widget->self;
    { const Widget copy(*widget); }  // destroying a copy must not end the lifetime of the original
    EXPECT_EQ(weak.Lock(), widget.get());
    widget.reset();
    EXPECT_FALSE(weak.Lock());
    EXPECT_FALSE(Widget::wasAliveInDestructor);
}

TEST(Exception, IsLoggedOnceAndReleasedByItsLastHandler) {
    // The test keeps one reference itself, so the count returns to 1 only if the rethrown
    // exception is destroyed after the outer handler and the logging functions hold no copy of it.
    const auto thrown = std::make_shared<int>();
    try {
        try {
            throw std::shared_ptr<int>(thrown);
        } catch (...) {
            EXPECT_TRUE(TmsPlatform::IsUnlogged());
            TmsPlatform::MarkAsLogged();
            throw;
        }
    } catch (...) {
        EXPECT_FALSE(TmsPlatform::IsUnlogged());
    }
    EXPECT_EQ(thrown.use_count(), 1) << "an add-on may be unloaded next, with the code of its exceptions";
}

TEST(Event, SkipsHandlersThatWereUnsubscribedMeanwhile) {
    TmsUtils::Event<void(int)> event;
    int sum = 0;
    const int first = 0, second = 0;
    event.Subscribe(&first, [&](int value) {
        sum += value;
        event.Unsubscribe(&first);
        event.Unsubscribe(&second);
    });
    event.Subscribe(&second, [&](int) { ADD_FAILURE(); });
    // The first call adds 2 and removes both handlers, so the second one is skipped even in this
    // round. The next call finds no handler, and the sum stays 2.
    event.Fire(2);
    event.Fire(2);
    event.Unsubscribe(&first);
    EXPECT_EQ(sum, 2);
}

struct Counted {
    explicit Counted(int& alive) : alive(alive) { ++alive; }
    ~Counted() { --alive; }
    int& alive;
};

TEST(Dictionary, DeletesTheValuesThatItOwns) {
    int alive = 0;
    {
        TmsUtl::WDictionary<Counted, Str> dictionary(true);
        auto* const kept = new Counted(alive);
        dictionary.SetAt(L"a", kept);
        dictionary.SetAt(L"a", kept);  // must not delete `kept`, which is already the value of "a"
        EXPECT_EQ(alive, 1);
        dictionary.SetAt(L"a", new Counted(alive));
        EXPECT_EQ(alive, 1);
        dictionary.SetAt(L"nothing", nullptr);
        // Starts as non-null, so that the null below proves that Lookup stored the value.
        Counted* found = kept;
        EXPECT_TRUE(dictionary.Lookup(L"nothing", found));
        EXPECT_FALSE(found);
        EXPECT_FALSE(dictionary.Lookup(L"A", found));
    }
    EXPECT_EQ(alive, 0);
}

struct Shared {
    int value = 7;
};

TEST(Singleton, IsCreatedAgainAfterItsRelease) {
    using One = TmsUtils::Singleton<Shared>;
    EXPECT_FALSE(One::HasInstance());
    One::GetInstance().value = 8;
    EXPECT_EQ(One::GetInstance().value, 8);
    One::ReleaseInstance(true);
    EXPECT_FALSE(One::HasInstance());
    // 7 is the initial value; 8 would mean that the old object had survived.
    EXPECT_EQ(One::GetInstance().value, 7);
}

}  // namespace
