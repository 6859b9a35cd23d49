/*
 * Checks that an event forgets handlers whose owner is destroyed or removed, and that a call copes
 * with handlers that throw, add or destroy other handlers, or call the event again.
 */
#include "base/Event.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

using namespace Vorlane;

namespace {

// Deriving from EventOwner is what ends the subscriptions when a Listener is destroyed.
struct Listener : EventOwner {
    int heard = 0;
    void Hear(int amount) { heard += amount; }
    void HearOnce() { ++heard; }
};

}  // namespace

TEST(Events, EndWithTheirOwner) {
    Event<int> event;
    Listener kept;
    {
        Listener gone;
        event.Add(&gone, &Listener::Hear);
        EXPECT_TRUE(event.Any());
    }
    EXPECT_FALSE(event.Any());
    event.Add(&kept, &Listener::Hear);
    event.Add(&kept, &Listener::Hear);
    event.Add(&kept, &Listener::HearOnce);
    event(10);
    // `Hear` was added twice but counts once: 10 + 1 = 11, where two entries would give 21.
    EXPECT_EQ(kept.heard, 11);
    event.Remove(&kept);
    event(10);
    EXPECT_EQ(kept.heard, 11);
}

TEST(Events, SurviveWhateverTheirHandlersDo) {
    Event<> event;
    std::string heard;
    auto second = std::make_unique<Listener>();
    event.Add([] { throw std::runtime_error("broken"); });
    event.Add([&] {
        heard += 'a';
        second.reset();
        // True only in the outer call, which keeps the recursion to one level. The inner call adds
        // the second 'a' and then 'c'; back in the outer call, neither 'c' nor 'b' follows.
        if (heard.size() == 1) {
            event.Add([&] { heard += 'c'; });
            event();
        }
    });
    event.Add(second.get(), [&] { heard += 'b'; });
    event();
    EXPECT_EQ(heard, "aac");  // the new handler gets only the inner call, the destroyed one none
}
