/*
 * Plays the Wave state once and checks which events it raises and in which order. A diary on the
 * model collects both the messages sent to the object and the wired events, so a single list shows
 * how they interleave. Events are set up while the figure is inactive, and the trigger follows
 * once it is awake.
 */
#include "avatar/AnimatorStateEvents.h"
#include "avatar/StateReceiver.h"
#include "avatar/tests/FigureTest.h"

namespace zevrin::avatar {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct StateEventsTest : FigureTest {
  StateEventsTest() { diary = &model->Add<Diary>(); }

  // The text is fixed in the wiring, so the diary shows which event was raised.
  Event<> Entry(const char* text) {
    Event<> event;
    event.Wired().push_back({diary, "Write", text});
    return event;
  }

  Ref<Diary> diary;
};

TEST_F(StateEventsTest, AStateTellsItsObjectWhenItBeginsAndEnds) {
  auto& receiver = model->Add<StateReceiver>();
  // Listed against the expected order on purpose: the names decide the order, not the list. Of the
  // two called Wave just one is raised. OnEnterWave appears twice in the diary, once as an event
  // and once as the message itself.
  for (const char* name :
       {"OnExitWaveExit", "OnEnterWaveEnter", "OnEnterWave", "WaveEnter", "Wave", "Wave"}) {
    receiver.customEvents.push_back({name, Entry(name)});
  }
  figure->SetActive(true);
  animator->SetTrigger("Wave");
  world.Seconds(3);
  EXPECT_THAT(diary->Take(), ElementsAre("Wave", "WaveEnter", "OnEnterWave", "OnEnterWaveEnter",
                                         "OnEnterWave", "OnExitWaveExit", "OnExitWave"));
  EXPECT_EQ(world.lines.Texts()[0], "Model Invoke custom event Wave");
  receiver.invokeCustomEventN(4);
  // Six events have the indexes 0 to 5, so 6 and -1 do nothing.
  receiver.invokeCustomEventN(6);
  receiver.invokeCustomEventN(-1);
  EXPECT_THAT(diary->Take(), ElementsAre("Wave"));
}

TEST_F(StateEventsTest, WatchesStatesAndGroupsOfThem) {
  auto& events = model->Add<AnimatorStateEvents>();
  events.states.resize(1);
  events.states[0].name = "Base Layer.Wave";
  events.states[0].onStateEnter = Entry("waves");
  events.states[0].onStateExit = Entry("has waved");
  events.states[0].onStateTransition = Entry("will wave");
  events.groups.resize(1);
  events.groups[0].tag = "Gesture";
  events.groups[0].onGroupEnter = Entry("gesture");
  figure->SetActive(true);
  animator->SetTrigger("Wave");
  world.Seconds(3);
  EXPECT_THAT(diary->Take(), ElementsAre("OnEnterWave", "will wave", "waves", "gesture",
                                         "OnExitWave", "has waved"));

  // With no layer to watch the events stop, while the messages of the state still arrive.
  events.animationLayers = -1;
  animator->SetTrigger("Wave");
  world.Seconds(3);
  EXPECT_THAT(diary->Take(), ElementsAre("OnEnterWave", "OnExitWave"));
}

}  // namespace
}  // namespace zevrin::avatar
