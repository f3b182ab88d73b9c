/*
 * Checks how QNEvent registers, orders, calls and drops listeners. Most listeners here are
 * letters, and a test compares the string of letters that a dispatch leaves in `called`. Through
 * `acts` a test makes a listener change the source, throw or dispatch again while a dispatch is
 * still running. Tests about arguments, scripts and lifetimes also register callbacks on the
 * source directly.
 */
#include "core/event.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

namespace TolvekCore {
namespace {

enum class EFight { Hit, Miss };
enum class EScreen { Open, Close };
// EventKey::Named looks up a constant of EScreen by its text further down; EFight is only used by
// value.
DESCRIBE_ENUM(EScreen, Open, Close)

// Listeners are letters; `acts` holds what they do when called.
class Events : public testing::Test {
 protected:
  // Hands out one stored callback per letter, so that Remove and a repeated Add refer to the
  // listener already registered.
  EventCallBack Listener(char name) {
    EventCallBack& listener = listeners_[name];
    if (!listener) {
      listener = [this, name](EventArgs) {
        called += name;
        // Looked up at the time of the call, so a test can set or clear an act after the listener
        // was added.
        if (acts[name]) acts[name]();
      };
    }
    return listener;
  }
  void Add(const char* names, bool isOnce = false, bool isFirst = false) {
    for (; *names; ++names) source->AddEvent(EFight::Hit, Listener(*names), isOnce, isFirst);
  }
  void Remove(char name) { source->RemoveEvent(EFight::Hit, Listener(name)); }
  // Clears the record first, which is why a nested dispatch calls the source itself and not this
  // method.
  std::string Dispatch() {
    called.clear();
    source->DispatchEvent(EFight::Hit);
    return called;
  }

  platform::Shared<QNEvent> source = platform::Make<QNEvent>();
  std::map<char, std::function<void()>> acts;
  std::string called;

 private:
  std::map<char, EventCallBack> listeners_;
};

TEST_F(Events, RaiseReachesEveryKeyThatIsListenedTo) {
  EXPECT_FALSE(source->MayBeHeard(EFight::Hit));
  for (int key = -1; key < 200; ++key) {
    // No key in the loop equals -2, so a listener that was never called shows up.
    int heard = -2;
    const auto fresh = platform::Make<QNEvent>();
    // Odd keys register as once listeners: key % 2 is 1, or -1 for key -1, and both convert to
    // true.
    fresh->AddEvent(EFight(key), [&](EventArgs args) { heard = args[1].Get<int>(); }, key % 2);
    fresh->Raise(EFight(key), "first", key);
    // Must not reach the listener of `key`; for key 5 this raises 133, and a wrong call would set
    // heard to 0.
    fresh->Raise(EFight(key + 128), "shares its bit", 0);
    EXPECT_EQ(heard, key);
  }
}

TEST_F(Events, Order) {
  Add("abc");
  Add("d", false, true);
  EXPECT_EQ(Dispatch(), "dabc");
  Add("a");
  EXPECT_EQ(Dispatch(), "dbca") << "added again: moved, not doubled";
  Add("ax", true);
  EXPECT_EQ(Dispatch(), "dbcaax") << "once, after the standing ones";
  EXPECT_EQ(Dispatch(), "dbca");
}

TEST_F(Events, ChangesDuringADispatch) {
  struct Case {
    const char* name;
    std::function<void()> act;  // what b does when called; a, b, c and d listen
    const char *now, *next;
  };
  // `now` is the round in which b acts, `next` the one after. A listener removed ahead of b is
  // skipped at once, yet RemoveAllEvent and Dispose still let c and d be called. With "adds
  // behind", c misses the running round but stays registered, hence "abdx" and then "abcdx".
  for (const Case& c : {
           Case{"removes itself", [&] { Remove('b'); }, "abcd", "acd"},
           {"removes one called", [&] { Remove('a'); }, "abcd", "bcd"},
           {"removes one to come", [&] { Remove('c'); }, "abd", "abd"},
           {"adds in front", [&] { Add("x", false, true); }, "abcd", "xabcd"},
           {"adds behind", [&] { Add("x"); }, "abdx", "abcdx"},
           {"replaces the last", [&] { Remove('d'), Add("x"); }, "abx", "abcx"},
           {"adds once", [&] { Add("x", true); }, "abcdx", "abcd"},
           {"removes all", [&] { source->RemoveAllEvent(EFight::Hit); }, "abcd", ""},
           {"disposes", [&] { source->Dispose(); }, "abcd", ""},
       }) {
    source = platform::Make<QNEvent>();
    Add("abcd");
    acts['b'] = c.act;
    EXPECT_EQ(Dispatch(), c.now) << c.name;
    // The second round has to show the registrations alone, without b acting again.
    acts['b'] = nullptr;
    EXPECT_EQ(Dispatch(), c.next) << c.name;
  }
}

// The end of battles depends on this: the nested dispatch closes gaps, so the outer one calls a listener
// twice.
TEST_F(Events, WhoRaisesItsOwnEventIsCalledOnceMoreAboveAGap) {
  // With a gap, the outer dispatch calls a, the nested one calls a and b, then the outer one calls
  // a again before b: "aabab". Without a gap it goes straight on to b: "aabb".
  for (int gaps = 0; gaps < 70; ++gaps) {
    source = platform::Make<QNEvent>();
    Add("a");
    for (int i = 0; i < gaps; ++i) Add("x"), Remove('x');
    Add("b");
    bool isInside = false;
    acts['a'] = [&] {
      // The flag lets a dispatch once only; otherwise a would nest without end.
      if (!std::exchange(isInside, true)) source->DispatchEvent(EFight::Hit);
    };
    EXPECT_EQ(Dispatch(), gaps ? "aabab" : "aabb") << gaps;
  }
}

TEST_F(Events, WhatAListenerThrowsLeaves) {
  Add("ab");
  Add("xy", true);
  acts['x'] = [] { throw std::runtime_error("x"); };
  EXPECT_THROW(Dispatch(), std::runtime_error);
  // The exception ends the round, so y is not called; both x and y are still there for the next
  // one.
  EXPECT_EQ(called, "abx");
  acts['x'] = nullptr;
  EXPECT_EQ(Dispatch(), "abxy") << "one that threw stays registered";
}

TEST_F(Events, KeysAndWhatIsContained) {
  Add("a");
  Add("b", true);
  // Open and Hit are both 0, so the key has to include the type of the enumeration.
  source->DispatchEvent(EScreen::Open);
  EXPECT_EQ(called, "") << "an equal number of another enumeration";
  EXPECT_TRUE(source->ContainedEvent(EFight::Hit) && source->ContainedOnceEvent(EFight::Hit, Listener('b')));
  // ContainedEvent does not count once listeners: b is registered, but just ContainedOnceEvent
  // finds it.
  EXPECT_FALSE(source->ContainedEvent(EScreen::Open) || source->ContainedEvent(EFight::Hit, Listener('b')));
  Remove('a');
  EXPECT_FALSE(source->ContainedEvent(EFight::Hit)) << "an emptied slot is nothing";

  EXPECT_EQ(EventKey::Named("TolvekCore.(anonymous namespace).EScreen.Close"), EventKey(EScreen::Close));
  for (const char* unknown : {"", "EScreen", ".Open", "TolvekCore.(anonymous namespace).EScreen.Opened"})
    EXPECT_THROW(EventKey::Named(unknown), std::invalid_argument) << unknown;
}

struct Unit : platform::SharedObject {
  int hurt = 0;
  void OnHit(EventArgs args) {
    if (args[0].As<Unit>() != this) return;
    hurt += args[1].Get<int>();
    // Both dispatches that name a first argument pass two, so index 2 is the first one out of
    // range.
    EXPECT_THROW(args[2], std::out_of_range);
  }
};

TEST_F(Events, Arguments) {
  auto unit = platform::Make<Unit>();
  source->AddEvent(EFight::Hit, {unit.Get(), &Unit::OnHit});
  // Sent as a 64-bit integer and read with Get<int>, so the number is converted. The next dispatch
  // names another object, and hurt stays 7 instead of reaching 14.
  source->DispatchEvent(EFight::Hit, {unit.Get(), std::int64_t(7)});
  source->DispatchEvent(EFight::Hit, {source.Get(), 7});
  EXPECT_EQ(unit->hurt, 7);
  unit = nullptr;
  source->DispatchEvent(EFight::Hit);
  EXPECT_FALSE(source->ContainedEvent(EFight::Hit)) << "a listener ends with its object";
}

TEST_F(Events, ListenersLieInTheirSourcesMemoryAndAnUnheardEventDoesNotFillIt) {
  struct Source : QNEvent {
    explicit Source(std::pmr::memory_resource& memory) : QNEvent(memory) {}
  };
  std::vector<std::byte> room(1 << 20);
  // This resource gives nothing back until it is destroyed, and its upstream refuses every
  // request. The 10,000 additions and removals below therefore have to fit into one MiB without a
  // dispatch in between.
  std::pmr::monotonic_buffer_resource memory(room.data(), room.size(), std::pmr::null_memory_resource());
  source = platform::Make<Source>(memory);
  Add("a");
  for (int i = 0; i < 10'000; ++i) Add("b"), Remove('b');
  Add("bc");
  EXPECT_EQ(Dispatch(), "abc");
  // The fixture's source would outlive the local buffer, so it has to go before `memory` and
  // `room` do.
  source = nullptr;
}

TEST_F(Events, EndedByAListener) {
  Add("ab");
  Add("x", true);
  // The once listener x is no longer called after this, though b is.
  acts['a'] = [this] { source->Destroy(); };
  EXPECT_EQ(Dispatch(), "ab") << "the standing ones are still told";
}

TEST_F(Events, OnceListenersCanBeRemoved) {
  Add("xy", true);
  Remove('x');
  EXPECT_EQ(Dispatch(), "y");
}

TEST_F(Events, ADyingListenerMayCallItsSource) {
  for (const bool all : {true, false}) {
    // A shared_ptr runs its deleter even for a null pointer, so this code runs when the callback
    // holding the last owner is destroyed, in the middle of the removal below.
    std::shared_ptr<void> owner(nullptr, [this](void*) {
      Remove('a');
      source->AddEvent(EScreen::Open, Listener('b'));
    });
    source->RemoveEvent();
    Add("a");
    source->AddEvent(EFight::Miss, [owner = std::move(owner)](EventArgs) {});
    // RemoveAllEvent(Miss) leaves Hit alone, so there a disappears through the deleter. With
    // Dispose, the listener that the deleter adds for Open has to survive.
    all ? source->Dispose() : source->RemoveAllEvent(EFight::Miss);
    EXPECT_TRUE(!source->ContainedEvent(EFight::Hit) && source->ContainedEvent(EScreen::Open)) << all;
  }
}

TEST_F(Events, ScriptsGetAListThatTheyMayKeep) {
  // Static, so that the handler below can reach it without a capture. The list is copied there and
  // read after the dispatch has ended.
  static std::vector<platform::Any> kept;
  const auto call = std::exchange(platform::scriptHost.call, [](auto&, auto arguments, auto...) {
    kept = *static_cast<std::vector<platform::Any>*>(arguments[0].address);
  });
  source->AddEvent(EFight::Hit, EventCallBack(new platform::ScriptFunction));
  source->DispatchEvent(EFight::Hit, {"late", 2});
  // Put back before the assertions, since a failing ASSERT_EQ leaves the test at once.
  platform::scriptHost.call = call;
  ASSERT_EQ(kept.size(), 2u);
  EXPECT_EQ(kept[0].Get<std::string>(), "late");
}

}  // namespace
}  // namespace TolvekCore
