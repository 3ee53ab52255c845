/*
 * Takes eight routes by which data can reach a component of the program, and checks that the Safe
 * opens when the program itself wrote the data and stays shut when the writer is Lent or Stranger.
 * The test puts a fresh Safe into one world for each pair of way and writer, and runs the way
 * while that writer is acting. Ways whose effect comes later raise the event or run the frames as
 * the program, so what counts is who wrote the data, not who carries them out.
 */
#include <gmock/gmock.h>

#include "app/AllTypes.h"
#include "assistant/EngineToolInfo.h"
#include "content/objects/ReflectionOverrides.h"
#include "engine/animation/Animator.h"
#include "engine/core/Guard.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/MemberReference.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "world/venues/Schedule.h"

namespace zevrin::app {
namespace {

using engine::Acting, engine::Actor, engine::MemberReference, engine::ParseJson, engine::Ref;

/// Something of the program, which files can't name.
struct Safe : engine::Component {
  int opened = 0;
  engine::Event<> OnKnock;
  void Open() { ++opened; }
  void OnEnter() { Open(); }
};
// What isn't described here can't be found by its name, and the ways name opened, OnKnock and Open
// as strings.
BOOST_DESCRIBE_STRUCT(Safe, (), (opened, OnKnock, Open, OnEnter))

struct Finger : engine::Component {
  Ref<Safe> safe;
};
BOOST_DESCRIBE_STRUCT(Finger, (), (safe))

/// One way in which data name what is done. The writer's data do it.
struct Way {
  const char* name;
  std::function<void(Safe& safe, engine::TestWorld& world)> go;
};

const Way kWays[] = {
    {"a member that is set",
     [](Safe& safe, auto&) {
       MemberReference{&safe, "opened"}.Set(1);
     }},
    {"a member that is read",
     [](Safe& safe, auto&) {
       // A read leaves no trace by itself, so a value that comes back opens the safe, and the same
       // check can count it.
       if (!MemberReference{&safe, "opened"}.Get().IsNone()) safe.Open();
     }},
    {"an event that is raised",
     [](Safe& safe, auto&) {
       MemberReference{&safe, "OnKnock"}.GetEvent<>().Raise();
     }},
    {"a wire that code makes",
     [](Safe& safe, auto&) {
       engine::Event<> event;
       event.Wired().push_back({&safe, "Open", {}});
       // The writer has already made the wire; this inner Acting covers the raising alone.
       const Acting program(Actor::Program);
       event.Raise();
     }},
    {"a tool of the assistant",
     [](Safe& safe, auto&) {
       assistant::EngineMember{&safe, "Open"}.Call({});
     }},
    {"an override's path",
     [](Safe& safe, auto& world) {
       auto& finger = world.template Add<Finger>();
       finger.safe = &safe;
       content::objects::ReflectionOverrides::ModifyFields(Ref<engine::Object>(&finger),
                                                           {{"safe.opened", 1}});
     }},
    {"a schedule",
     [](Safe&, auto& world) {
       engine::BuildObjects(ParseJson(R"({"objects": [{"components": [
         {"type": "ScheduleTableLoader", "scheduleTable": {"introRecord": {"actions": [
           {"target": "Safe", "action": "Open"}]}}}]}]})"),
                            "");
       const Acting program(Actor::Program);
       world.Frames(2);
     }},
    {"a state's message",
     [](Safe& safe, auto& world) {
       auto& controller = engine::Assets::Make<engine::AnimatorController>("Theirs");
       engine::FromJson(ParseJson(R"([{"states": [
         {"name": "On", "behaviours": [{"type": "StateBroadcaster"}]}]}])"),
                        controller.layers);
       const Acting program(Actor::Program);
       safe.Owner().template Add<engine::Animator>().SetController(&controller);
       world.Frames(2);
     }},
};

TEST(Names, WhatAStrangersDataNameIsAskedAboutWhereItIsDone) {
  engine::TestWorld world;
  RegisterAllTypes();
  // Safe has to be added before rest exists. Finger comes while it lives, since the override's
  // path starts from there.
  engine::Types::Add<Safe>();
  const engine::ForSpaces rest;
  engine::Types::Add<Finger>();
  for (const Way& way : kWays) {
    for (const Actor writer : {Actor::Program, Actor::Lent, Actor::Stranger}) {
      auto& safe = world.Add<Safe>("Safe");
      safe.OnKnock.Add(&safe, &Safe::Open);
      safe.Owner().Add<world::venues::ScheduleReceiver>().messages = {"Open"};
      engine::Guarded(way.name, nullptr, [&] {
        const Acting as(writer);
        way.go(safe, world);
      });
      EXPECT_EQ(safe.opened > 0, writer == Actor::Program) << way.name;
      // The schedule finds its target by name, so the Safe of this round must be gone before the
      // next one is made.
      engine::DestroyNow(&safe.Owner());
    }
  }
}

}  // namespace
}  // namespace zevrin::app
