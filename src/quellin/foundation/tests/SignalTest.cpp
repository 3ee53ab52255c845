/*
 * Pins down how a Signal treats its listeners: calls come in order of adding, and changes made
 * during a raise take effect without upsetting it. Listeners write into the shared list of heard
 * texts, which the fixture empties before each test, so an expectation reads as a transcript of
 * the calls. Later tests let a listener destroy the signal, add to it from a destructor, expire as
 * a scene object, or run on several threads.
 */
#include "quellin/foundation/Signal.h"

#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <thread>

namespace quellin {
namespace {

using testing::ElementsAre;

// Plain and unguarded, so the test with several threads counts in atomics instead.
std::vector<std::string> heard;

void Note(int number) {
  heard.push_back("note " + std::to_string(number));
}

struct Listener {
  std::string name;
  void Hear(int number) { heard.push_back(name + std::to_string(number)); }
  void Notice() { heard.push_back(name); }
};

struct SignalTest : testing::Test {
  SignalTest() { heard.clear(); }
  Signal<int> signal;
};

TEST_F(SignalTest, CallsInOrderOfAddingAndRemovesOneOfTwoAlike) {
  Listener a{"a"}, b{"b"};
  signal.Add(&a, &Listener::Hear);
  signal.Add(&b, &Listener::Hear);
  signal.Add(&a, &Listener::Hear);
  signal.Add(&Note);
  signal.Add(&b, &Listener::Notice);
  // The earlier of the two equal entries goes: a, b, a, Note, b becomes b, a, Note, b, which is
  // why "b1" comes before "a1".
  signal.Remove(&a, &Listener::Hear);
  signal.Raise(1);
  EXPECT_THAT(heard, ElementsAre("b1", "a1", "note 1", "b"));
  signal.Remove(&b, &Listener::Notice);

  signal.Remove(&Note);
  signal.Remove(&Note);  // removing what is not there does nothing
  signal.Remove(&a, &Listener::Hear);
  EXPECT_TRUE(signal.HasListeners());
  signal.Remove(&b, &Listener::Hear);
  EXPECT_FALSE(signal.HasListeners());
}

TEST_F(SignalTest, ListenersMayChangeTheListWhileItIsRaised) {
  auto gone = std::make_unique<Listener>("gone");
  signal.Add([&](int number) {
    // The second raise finds gone empty and stops here, so "note 2" comes from the Note added
    // during the first raise.
    if (!gone) return;
    // Removal comes before the reset, while gone.get() still gives the pointer to match.
    signal.Remove(gone.get(), &Listener::Hear);
    gone.reset();
    signal.Add(&Note);
    Note(number);
  });
  signal.Add(gone.get(), &Listener::Hear);
  signal.Raise(1);
  EXPECT_THAT(heard, ElementsAre("note 1")) << "neither the removed one nor the added one";
  signal.Raise(2);
  EXPECT_THAT(heard, ElementsAre("note 1", "note 2"));
}

TEST_F(SignalTest, AListenerMayDestroyTheSignal) {
  auto signal = std::make_unique<Signal<>>();
  // The signal dies inside its own Raise, which must then end without touching it or calling the
  // next listener.
  signal->Add([&] { signal.reset(); });
  signal->Add([] { heard.push_back("after"); });
  signal->Raise();
  EXPECT_THAT(heard, ElementsAre());
}

TEST_F(SignalTest, WhatAListenerHoldsMayUseTheSignalWhenItGoes) {
  struct Last {
    Signal<int>& signal;
    ~Last() { signal.Add(&Note); }
  };
  // The listener owns Last, whose destructor adds Note to the signal while RemoveAll is dropping
  // that listener. Note has to survive this, so the raise is heard once.
  signal.Add([last = std::make_shared<Last>(signal)](int) {});
  signal.RemoveAll();
  signal.Raise(1);
  EXPECT_THAT(heard, ElementsAre("note 1"));
}

class SceneObject : public engine::Object {
 public:
  void Hear(int) { heard.push_back("scene object"); }
};

TEST_F(SignalTest, ADestroyedSceneObjectDropsOut) {
  const std::unique_ptr<SceneObject, engine::Expiring> stays(new SceneObject);
  std::unique_ptr<SceneObject, engine::Expiring> goes(new SceneObject);
  // Runs before the turn of goes, which then drops out without a Remove; stays is still called.
  signal.Add([&](int) { goes.reset(); });
  signal.Add(goes.get(), &SceneObject::Hear);
  signal.Add(stays.get(), &SceneObject::Hear);
  signal.Raise(1);
  EXPECT_THAT(heard, ElementsAre("scene object"));
}

TEST_F(SignalTest, CanBeUsedFromSeveralThreads) {
  struct Counter {
    std::atomic<int> calls = 0;
    void Count(int) { ++calls; }
  } always;
  std::array<Counter, 4> others;
  signal.Add(&always, &Counter::Count);
  std::vector<std::thread> threads;
  for (auto& other : others) {
    threads.emplace_back([&] {
      for (int turn = 0; turn < 500; ++turn) {
        signal.Add(&other, &Counter::Count);
        signal.Raise(turn);
        signal.Remove(&other, &Counter::Count);
      }
    });
  }
  for (auto& thread : threads) thread.join();
  // Each raise on any thread reaches this listener once: 4 threads with 500 turns make 2000 calls.
  // The others are sure of their own 500 raises and may catch some of another thread's, hence the
  // lower bound below.
  EXPECT_EQ(always.calls, 4 * 500);
  for (auto& other : others) EXPECT_GE(other.calls, 500);
}

}  // namespace
}  // namespace quellin
