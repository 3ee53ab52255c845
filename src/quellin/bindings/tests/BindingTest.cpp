/*
 * Runs bindings from one avatar to another within a single process. Pair plays the network: in
 * each frame the leader's bindings are asked whether they have something to send, what they write
 * is gathered into one record per component, and the follower's bindings read it six frames later.
 * The tests bind members on both sides, change the leader, let frames pass and look at the
 * follower. They cover smooth motion, callbacks, failing members, references, prediction and
 * animator parameters.
 */
#include "quellin/bindings/Binding.h"

#include <gmock/gmock.h>

#include <map>

#include "engine/animation/Animator.h"
#include "engine/scene/Foreign.h"
#include "engine/testing/TestWorld.h"
#include "quellin/bindings/AnimatorBindings.h"
#include "quellin/bindings/tests/Avatar.h"

namespace quellin::bindings {
namespace {

using engine::Color, engine::Quaternion, engine::Vector3;
using interpolation::InterpolationSettings;
using testing::AllOf, testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Not;

/// One avatar that this client decides over, and one that follows it through component records,
/// which take a tenth of a second.
struct Pair {
  engine::TestWorld world;
  Avatar& leader = world.Add<Avatar>("Leader");
  Avatar& follower = world.Add<Avatar>("Follower");
  Badge& leaderBadge = leader.Owner().Add<Badge>();
  Badge& followerBadge = follower.Owner().Add<Badge>();
  int frame = 0;
  std::multimap<int, ComponentData> onTheirWay;

  // Records name a member only by component number and mask bit, so both avatars have to give it
  // the same ones. The tests therefore bind members in the same order on each side.
  void Bind(const Descriptor& member, InterpolationSettings* interpolation = nullptr) {
    BindingSettings settings;
    settings.interpolationSettings = interpolation;
    leader.Bind(member, settings);
    follower.Bind(member, settings);
  }

  // The order of the steps matters. An interpolated binding has to take its sample before it can
  // tell of a change, and IsDirty comes after the check of the rate because it remembers what it
  // has reported: asked in a frame that then sends nothing, it would lose the change.
  void Send() {
    std::map<std::uint32_t, ComponentData> records;
    for (const auto& binding : leader.bindings) {
      if (binding->IsInterpolated()) binding->SampleValue(frame / 60.);
      if (!binding->IsReadyToSample(frame / 60.)) continue;
      const auto [isDirty, hasJustStopped] = binding->IsDirty(frame);
      if (!isDirty && !hasJustStopped) continue;
      auto& record = records[binding->Field().component];
      if (!record) record = std::make_shared<Record>(binding->Field().component);
      binding->WriteComponentData(*record, frame);
      // WriteComponentData fills in value and frame but leaves fieldsMask alone, so the bit is set
      // here. Without it Receive would pass the member over.
      record->fieldsMask |= binding->FieldMask();
      if (hasJustStopped) record->stoppedMask |= binding->FieldMask();
    }
    // Six frames at sixty a second make the tenth. Records of several components can share an
    // arrival frame, hence the multimap.
    for (auto& [component, record] : records) onTheirWay.emplace(frame + 6, std::move(record));
  }

  void Receive() {
    while (!onTheirWay.empty() && onTheirWay.begin()->first <= frame) {
      const ComponentData record = onTheirWay.begin()->second;
      for (const auto& binding : follower.bindings) {
        // Mask bits count within one component, so a record of another component could match the
        // wrong member.
        if (binding->Field().component != record->GetComponentType()) continue;
        if (binding->FieldMask() & record->fieldsMask) {
          binding->ReceiveComponentData(*record, frame, {});
        }
      }
      onTheirWay.erase(onTheirWay.begin());
    }
    // Interpolate runs in each frame, whether or not a record has come, since gliding values also
    // move between records. Callbacks wait for a pass of their own, so that a handler finds the
    // other members up to date.
    for (const auto& binding : follower.bindings) binding->Interpolate(frame / 60.);
    for (const auto& binding : follower.bindings) binding->InvokeValueSyncCallback();
  }

  void Frames(int count) {
    for (; count > 0; --count) {
      ++frame;
      Send();
      Receive();
    }
  }
};

TEST(Bindings, FollowThroughComponentRecordsAlone) {
  Pair pair;
  auto& gliding = InterpolationSettings::CreateDefault();
  pair.Bind(Position(), &gliding);
  pair.Bind(Rotation(), &gliding);
  pair.Bind(Field<&Badge::text, &Badge::OnTextSynced>("text"));
  pair.Bind(Field<&Badge::color>("color"));
  pair.leaderBadge.text = "Ann";
  pair.Frames(20);
  EXPECT_EQ(pair.followerBadge.text, "Ann");

  pair.leaderBadge.text = "Ann Other";
  pair.leaderBadge.color = Color::green;
  auto& leader = pair.leader.GetTransform();
  auto& follower = pair.follower.GetTransform();
  float largestStep = 0;
  for (int i = 1; i <= 60; ++i) {
    const Vector3 before = follower.Position();
    leader.SetPosition({i / 60.f, 0, 0});
    leader.SetRotation(Quaternion::Euler(0, i, 0));
    pair.Frames(1);
    largestStep = std::max(largestStep, Distance(before, follower.Position()));
  }
  // The leader moves by 1/60 a frame. A follower that jumped from record to record would take far
  // larger steps than 1.6 times that.
  EXPECT_LT(largestStep, 1.6f / 60);
  // The leader stands at 1 by now. The six frames of travel alone would put the follower at 0.9,
  // and interpolation holds it back further.
  EXPECT_GT(follower.Position().x, 0.6f);
  EXPECT_LT(follower.Position().x, 0.9f);
  pair.Frames(60);
  EXPECT_EQ(follower.Position(), leader.Position());
  EXPECT_EQ(follower.Rotation(), leader.Rotation());
  EXPECT_EQ(pair.followerBadge.color, Color::green);
  EXPECT_THAT(pair.followerBadge.heard, ElementsAre(" -> Ann", "Ann -> Ann Other"));
  EXPECT_THAT(pair.leaderBadge.heard, ElementsAre());

  // At rest nothing travels.
  pair.Frames(60);
  // A record stays in the map for six frames, so an empty map shows that none was sent in the last
  // six.
  EXPECT_TRUE(pair.onTheirWay.empty());
  EXPECT_THAT(pair.world.lines.Texts(), ElementsAre());
}

TEST(Bindings, WhatArrivesIsDoneForWhomTheComponentActs) {
  Pair pair;
  engine::Foreign::Mark(pair.follower.Owner());
  pair.Bind(Property<&Badge::Size, &Badge::SetSize>("size"));
  pair.Bind(Field<&Badge::text, &Badge::OnTextSynced>("text"));
  pair.leaderBadge.SetSize(1);
  pair.leaderBadge.text = "Ann";
  pair.Frames(10);
  // One member goes in through its setter and the other ends in a callback. Both must run as
  // Stranger, because the follower's object is marked as foreign.
  EXPECT_THAT(pair.followerBadge.actors,
              ElementsAre(engine::Actor::Stranger, engine::Actor::Stranger));
}

TEST(Bindings, OneFailingMemberStopsNoOther) {
  Pair pair;
  pair.Bind(Property<&Badge::Size, &Badge::SetSize>("size"));
  pair.Bind(Field<&Badge::text, &Badge::OnTextSynced>("text"));
  auto& lost = engine::SceneObject::Make("Lost", &pair.follower.GetTransform());
  BindingSettings settings;
  settings.engineComponent = &lost.GetTransform();
  pair.leader.Bind(DeepPosition());
  pair.follower.Bind(DeepPosition(), settings);
  // The colour is bound last on both sides, behind the members that throw or have lost their
  // object, so its arrival shows that the loops went on past them.
  pair.follower.Bind(Field<&Badge::color>("color"));
  pair.leader.Bind(Field<&Badge::color>("color"));

  pair.followerBadge.isTorn = true;
  engine::DestroyNow(&lost);
  pair.leaderBadge.text = "bad";
  pair.leaderBadge.color = Color::red;
  pair.Frames(10);
  EXPECT_EQ(pair.followerBadge.text, "bad");
  EXPECT_EQ(pair.followerBadge.color, Color::red);
  // The setter and the callback that throw are each logged with their reason, while a member whose
  // object has been destroyed is passed over without a word.
  EXPECT_THAT(pair.world.lines.Texts(),
              AllOf(Contains(HasSubstr("size of Follower (Badge): torn")),
                    Contains(AllOf(HasSubstr("OnValueSynced exception in handler"),
                                   HasSubstr("no such text"))),
                    Not(Contains(HasSubstr("position")))));

  // The script that failed hears of the next change.
  pair.leaderBadge.text = "good";
  pair.Frames(10);
  EXPECT_THAT(pair.followerBadge.heard, ElementsAre(" -> bad", "bad -> good"));
}

TEST(Bindings, ReferencesMeanTheSameObjectOnceItIsKnown) {
  Pair pair;
  pair.Bind(Field<&Badge::pinnedTo, &Badge::OnPinSynced>("pinnedTo"));
  auto& wall = engine::SceneObject::Make("Wall");
  pair.leader.known = {&wall};
  pair.leaderBadge.pinnedTo = &wall.GetTransform();
  pair.Frames(10);
  EXPECT_FALSE(pair.followerBadge.pinnedTo);
  EXPECT_THAT(pair.followerBadge.heard, ElementsAre());
  // The leader's pin is not touched in between, so the follower has to fill in afterwards the
  // reference it could not resolve, and the callback comes only then.
  pair.follower.known = {&wall};
  pair.Frames(10);
  EXPECT_EQ(pair.followerBadge.pinnedTo, &wall.GetTransform());
  EXPECT_THAT(pair.followerBadge.heard, ElementsAre("Wall"));
}

TEST(Bindings, MembersOfOtherTypesFollowToo) {
  Pair pair;
  pair.Bind(Field<&Badge::mood>("mood"));
  pair.Bind(Field<&Badge::picture>("picture"));
  pair.leaderBadge.mood = Badge::Mood::Cross;
  pair.leaderBadge.picture = {1, 2, 3};
  pair.Frames(10);
  EXPECT_EQ(pair.followerBadge.mood, Badge::Mood::Cross);
  EXPECT_THAT(pair.followerBadge.picture, ElementsAre(1, 2, 3));
  // Changed in place and with the same length, so only a comparison of the contents can notice it.
  pair.leaderBadge.picture[1] = 9;
  pair.Frames(10);
  EXPECT_THAT(pair.followerBadge.picture, ElementsAre(1, 9, 3));
}

TEST(Bindings, APredictedMemberIsLeftAloneButItsSamplesAreTold) {
  Pair pair;
  pair.Bind(Field<&Badge::text>("text"));
  Binding& binding = *pair.follower.bindings.front();
  binding.settings.predictionMode = PredictionMode::InputAuthority;
  // Mode and authority count only together: once the authority is dropped further down, a member
  // in the same mode takes the received value again.
  pair.follower.hasInputAuthority = true;
  std::vector<std::string> told;
  binding.OnNetworkSampleReceived.Add(
      [&](const interpolation::UntypedValue& value, bool, AbsoluteSimulationFrame frame) {
        told.push_back(TextOf(std::get<interpolation::Text>(value), " ", frame.frame));
      });
  pair.leaderBadge.text = "one";
  pair.Frames(10);
  EXPECT_EQ(pair.followerBadge.text, "");
  pair.follower.hasInputAuthority = false;
  pair.leaderBadge.text = "two";
  pair.Frames(10);
  EXPECT_EQ(pair.followerBadge.text, "two");
  // The frame told is that of sending, not of arrival. "two" is set after frame 10, but at the
  // default twenty samples a second the next turn falls on frame 13; it then arrives on frame 19,
  // just within the twenty frames run here.
  EXPECT_THAT(told, ElementsAre("one 1", "two 13"));
}

TEST(Bindings, AnAnimatorsParametersFollow) {
  Pair pair;
  auto& controller = engine::Assets::Make<engine::AnimatorController>("Body");
  controller.integers = {{"ActionID", 0}};
  controller.floats = {{"Speed", 0.f}};
  controller.bools = {{"IsSitting", false}};
  auto& leader = pair.leader.Owner().Add<engine::Animator>();
  auto& follower = pair.follower.Owner().Add<engine::Animator>();
  // Both animators get the controller before anything is bound or set, as it declares the
  // parameters that the names refer to.
  leader.SetController(&controller);
  follower.SetController(&controller);
  pair.Bind(IntAnimatorParameter("ActionID"));
  pair.Bind(FloatAnimatorParameter("Speed"));
  pair.Bind(BoolAnimatorParameter("IsSitting"));
  leader.SetInteger("ActionID", 3);
  leader.SetFloat("Speed", 1.5f);
  leader.SetBool("IsSitting", true);
  pair.Frames(10);
  EXPECT_EQ(follower.GetInteger("ActionID"), 3);
  EXPECT_EQ(follower.GetFloat("Speed"), 1.5f);
  EXPECT_TRUE(follower.GetBool("IsSitting"));
}

}  // namespace
}  // namespace quellin::bindings
