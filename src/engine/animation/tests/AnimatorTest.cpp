/*
 * Plays animators in a small test world and compares transforms, state infos and notes with
 * expected numbers. Animators get their controller from the asset "animations/Guard" or from one
 * built in the test; a test then sets parameters, lets frames or seconds pass and looks at the
 * bones. Clip events and state behaviours write into one static list, and Take empties it, so a
 * test reads just what has happened since the last Take. Later tests cover root motion, human
 * clips on bodies with other bone names and rest poses, rebinding, and hands and a head that
 * follow goals.
 */
#include "engine/animation/Animator.h"

#include <gmock/gmock.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/scene/Pace.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

// Static, so that components and behaviours can write here without a pointer to the test. It
// outlives the single test, which is why the fixture's constructor empties it.
std::vector<std::string>& Notes() {
  static std::vector<std::string> notes;
  return notes;
}
// The old list is moved out as the empty one takes its place, so two calls in a row never show the
// same note twice.
std::vector<std::string> Take() {
  return std::exchange(Notes(), {});
}

struct Notebook : Component {
  // Described by name below, which is how an event such as {"call": "Note", "with": "up"} finds
  // it, with the text as its argument.
  void Note(std::string text) { Notes().push_back(std::move(text)); }
};
BOOST_DESCRIBE_STRUCT(Notebook, (), (Note))

struct Witness : StateBehaviour {
  // The only described field, so the controller's asset can fill it in; entered isn't described
  // and counts from 0 in each behaviour.
  std::string label;
  int entered = 0;
  void WhenEntered(Animator&, const AnimatorStateInfo&, int) override {
    // Counted up before it is written, so the first entry reads "entered 1".
    Notes().push_back(label + " entered " + ToText(++entered));
  }
  void WhenLeft(Animator&, const AnimatorStateInfo& state, int layer) override {
    // The name is asked for with its layer in front. Nothing separates the two values, so leaving
    // Wave in layer 0 gives "wave left True0".
    Notes().push_back(label + " left " + ToText(state.IsName("Base Layer.Wave")) + ToText(layer));
  }
};
BOOST_DESCRIBE_STRUCT(Witness, (), (label))

struct AnimatorTest : ::testing::Test {
  // The world is a member and so exists before this body runs. Witness has to be known before
  // MakeGuard loads the controller that has one.
  AnimatorTest() {
    Take();
    RegisterAnimationTypes();
    Types::Add<Notebook>();
    Types::Add<Witness>();
    Assets::AddFolder(TEST_ASSETS);
  }

  // A second call makes a second guard, and arm then belongs to that one: Height tells of the
  // guard that was made last.
  Animator& MakeGuard() {
    auto& object = SceneObject::Make("Guard");
    object.Add<Notebook>();
    // The arm is there before the animator gets its controller. A bone that comes later counts
    // only after Rebind, as a test further down shows.
    arm = &SceneObject::Make("Arm", &object.GetTransform()).GetTransform();
    auto& animator = object.Add<Animator>();
    animator.SetController(Assets::Load<AnimatorController>("animations/Guard"));
    return animator;
  }

  /// An animator with one state for each clip.
  Animator& MakeWith(std::vector<AnimationClip*> clips, SceneObject& object) {
    auto& controller = Assets::Make<AnimatorController>("Made");
    controller.floats = {{"X", 0.f}, {"Y", 0.f}};
    controller.layers.resize(1);
    for (auto* clip : clips) {
      // State and clip share one name. No transitions are added, so nothing but a call of Play
      // leads from one state to another.
      controller.layers[0].states.push_back({.name = clip->name, .clip = clip});
    }
    auto& animator = object.Add<Animator>();
    animator.SetController(&controller);
    return animator;
  }

  // Local, so where the guard itself stands doesn't count, only what is written to the arm.
  float Height() const { return arm->LocalPosition().y; }

  TestWorld world;
  // Null until MakeGuard or a test sets it, and Height needs it.
  Transform* arm = nullptr;
};

TEST_F(AnimatorTest, BlendsFromStateToStateWhenTheConditionsHold) {
  auto& guard = MakeGuard();
  // Exactly one line is expected, about a transition in the asset. The controller works all the
  // same, as the rest of the test shows.
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("leads to \"Stnd\"")));
  world.Seconds(1);
  EXPECT_TRUE(guard.CurrentState().IsName("Stand"));
  EXPECT_FALSE(guard.NextState().IsName("Stand")) << "outside a transition nothing is next";

  guard.SetFloat("Speed", 1);
  // One frame is enough for the new Speed to begin the transition. While it lasts, CurrentState is
  // still the state that is left and NextState the one that comes.
  world.Frames();
  EXPECT_TRUE(guard.IsInTransition());
  EXPECT_TRUE(guard.CurrentState().IsName("Base Layer.Stand"));
  EXPECT_TRUE(guard.NextState().IsTag("Moving"));
  world.Seconds(0.25);
  EXPECT_NEAR(Height(), 1.125, 0.05) << "half of the way to 2.25";
  world.Seconds(0.3);
  EXPECT_FALSE(guard.IsInTransition());
  EXPECT_TRUE(guard.CurrentState().IsTag("Moving"));
  EXPECT_NEAR(Height(), 2.55, 0.05);
  // About 0.55 seconds have passed since the transition began. A clip of two seconds is then at
  // 0.55 / 2, about 0.27, so the time in the new state counts from the start of the blend and not
  // from its end.
  EXPECT_NEAR(guard.CurrentState().normalizedTime, 0.27, 0.02);
  EXPECT_EQ(guard.CurrentClip(), "Raise");
  EXPECT_EQ(guard.GetFloat("Lift"), 5) << "a clip's curve drives the parameter";

  guard.SetBool("IsGrounded", false);
  // Fall is current after a single frame, so this transition doesn't blend for a while as the one
  // before did.
  world.Frames();
  EXPECT_TRUE(guard.CurrentState().IsName("Fall"));
  EXPECT_EQ(Height(), 0) << "what nothing moves is at rest";
}

TEST_F(AnimatorTest, AStrangersClipCallsNothingOfTheProgramWhoeverPlaysIt) {
  auto& object = SceneObject::Make("Guard");
  object.Add<Notebook>();
  for (const Actor writer : {Actor::Program, Actor::Stranger}) {
    AnimationClip clip;
    {
      // Ends with the inner block, so SendEvents runs under the same actor in both rounds. The
      // difference comes from who was acting while the events were read.
      const Acting as(writer);
      FromJson(ParseJson(R"([{"call": "Note", "with": "up"}])"), clip.events);
    }
    // The event names no time and is found in the span from 0 to 0.1.
    clip.SendEvents(object, 0, 0.1);
    // Take also empties the list for the next round, so the stranger's 0 isn't spoilt by the
    // program's note.
    EXPECT_EQ(Take().size(), writer == Actor::Program ? 1u : 0u);
  }
}

TEST_F(AnimatorTest, SomebodyFarAwayMovesAsFarInFewerSteps) {
  const auto& near = MakeGuard();
  auto& far = MakeGuard();
  far.Owner().Add<Pace>().stride = 4;
  // The Pace was added after the animator, so the animator is switched off and on to begin again
  // with it. No frame passes in between, and both guards still start together.
  far.SetEnabled(false);
  far.SetEnabled(true);
  int steps = 0;
  for (int i = 0; i < 60; ++i) {
    const float before = far.CurrentState().normalizedTime;
    world.Frames();
    // Compared exactly: in a frame without a step the time stays the very same number. With a
    // stride of 4, 60 frames give 60 / 4 = 15 steps.
    steps += far.CurrentState().normalizedTime != before;
  }
  EXPECT_EQ(steps, 15);
  // The far one may lag some frames behind within its stride, so the two times are close but
  // needn't be equal.
  EXPECT_NEAR(far.CurrentState().normalizedTime, near.CurrentState().normalizedTime, 0.08);
}

TEST_F(AnimatorTest, ATriggerWaitsForItsStateAndIsUsedUp) {
  auto& guard = MakeGuard();
  guard.SetTrigger("Wave");
  world.Frames(2);
  // GetBool answers for triggers too. This one is still set after two frames, because the
  // transition also wants ActionID to be 3; a trigger isn't lost by waiting.
  EXPECT_TRUE(guard.GetBool("Wave"));
  EXPECT_THAT(Take(), IsEmpty());
  guard.SetInteger("ActionID", 3);
  world.Frames();
  EXPECT_FALSE(guard.GetBool("Wave"));
  EXPECT_THAT(Take(), ElementsAre("wave entered 1"));
  world.Seconds(1.1);
  // "up" and "top" are events of the clip that reach the Notebook. They come before the note of
  // leaving, so the clip's events are sent while the state still plays.
  EXPECT_THAT(Take(), ElementsAre("up", "top", "wave left True0"));
  // A parameter that the controller doesn't have takes no value and reads as 0, without an
  // exception.
  guard.SetFloat("Nobody", 3);
  EXPECT_EQ(guard.GetFloat("Nobody"), 0);
}

TEST_F(AnimatorTest, StartsAnewWithItsObjectUnlessItIsToldWhereToGoOn) {
  auto& guard = MakeGuard();
  auto& object = guard.Owner();
  guard.SetFloat("Speed", 1);
  world.Seconds(1);
  object.SetActive(false);
  EXPECT_EQ(guard.GetFloat("Speed"), 1) << "still to be read by who keeps it";
  // A copy, so it still describes the walking state after the animator has begun anew.
  const auto state = guard.CurrentState();
  EXPECT_TRUE(state.IsTag("Moving"));
  object.SetActive(true);
  EXPECT_EQ(guard.GetFloat("Speed"), 0);
  EXPECT_TRUE(guard.CurrentState().IsName("Stand"));

  object.SetActive(false);
  // What is set while the object is inactive survives its return, unlike the Speed that was set
  // before it went inactive. That is how a caller restores a state: parameters first, then Play
  // with the time.
  guard.SetFloat("Speed", 1);
  guard.Play(state.name, 0, state.normalizedTime);
  object.SetActive(true);
  world.Frames();
  EXPECT_NEAR(guard.CurrentState().normalizedTime, state.normalizedTime, 0.01);
  // Without a time, Play leaves a state alone that plays already. Started over, it would be near 0
  // after one frame.
  guard.Play("Walk");
  world.Frames();
  EXPECT_GT(guard.CurrentState().normalizedTime, 0.4) << "it plays already";
}

TEST_F(AnimatorTest, EachAnimatorHasItsOwnBehavioursWhichMayChangeTheState) {
  struct Skip : StateBehaviour {
    bool done = false;
    void WhenEntered(Animator& animator, const AnimatorStateInfo& state, int layer) override {
      // done is set before Play is called. Play enters the same state again, and without this
      // order each entry would ask for the next one without end.
      if (!std::exchange(done, true)) animator.Play(state.path, layer, 0.5f);
    }
  };
  Types::Add<Skip>();
  auto& controller = Assets::Make<AnimatorController>("Skips");
  controller.layers.resize(1);
  controller.layers[0].states = {{.name = "Only"}};
  // Both animators get this one controller. If they shared the behaviour too, done would be true
  // for the second, which would then stand at 0.25 instead of 0.75.
  controller.layers[0].states[0].behaviours = {{std::make_shared<Skip>()}};
  auto& first = world.Add<Animator>();
  first.SetController(&controller);
  world.Seconds(0.25);
  auto& second = world.Add<Animator>();
  second.SetController(&controller);
  world.Seconds(0.25);
  // The state has no clip and counts as one second long: 0.5 from the jump and 0.5 for two waits
  // make 1. The second animator has had one wait, so 0.5 + 0.25 = 0.75.
  EXPECT_NEAR(first.CurrentState().normalizedTime, 1, 0.05);
  EXPECT_NEAR(second.CurrentState().normalizedTime, 0.75, 0.05);
}

TEST_F(AnimatorTest, StatesBlendClipsByParameters) {
  auto& object = SceneObject::Make("Body");
  arm = &SceneObject::Make("Arm", &object.GetTransform()).GetTransform();
  const auto clip = [](float height, float length) {
    auto& clip = Assets::Make<AnimationClip>("Clip");
    // A single key at time 0 keeps the arm at one height for the whole clip, so the heights below
    // depend on the blend alone and not on when they are read.
    clip.tracks = {{.path = "Arm", .times = {0}, .position = {{0, height, 0}}}};
    clip.length = length;
    return &clip;
  };
  auto& controller = Assets::Make<AnimatorController>("Blends");
  controller.floats = {{"X", 0.f}, {"Y", 0.f}};
  controller.layers.resize(1);
  controller.layers[0].states = {{.name = "Move",
                                  .blend = {{clip(0, 1), {0, 0}},
                                            {clip(1, 2), {1, 0}},
                                            {clip(3, 1), {3, 0}},
                                            {clip(10, 1), {0, 1}}},
                                  .blendBy = {"X", "Y"}}};
  auto& animator = object.Add<Animator>();
  animator.SetController(&controller);
  // X and Y choose a point among the four clips. X = 2 lies halfway between the clips at 1 and 3
  // and gives height 2; X = 9 is beyond the last one and stays at 3; Y = 0.5 is halfway between
  // heights 0 and 10 and gives 5.
  const std::tuple<float, float, float> cases[] = {
      {0, 0, 0}, {0.5f, 0, 0.5f}, {1, 0, 1}, {2, 0, 2}, {9, 0, 3}, {0, 1, 10}, {0, 0.5f, 5}};
  for (const auto& [x, y, height] : cases) {
    animator.SetFloat("X", x);
    animator.SetFloat("Y", y);
    world.Frames();
    EXPECT_NEAR(Height(), height, 1e-5) << x << " " << y;
  }
  // The last case has left Y at 0.5. At (1, 0) the second clip alone counts, so the state is as
  // long as that clip, 2 seconds.
  animator.SetFloat("Y", 0);
  animator.SetFloat("X", 1);
  world.Frames();
  EXPECT_EQ(animator.CurrentState().length, 2);
}

TEST_F(AnimatorTest, ALayerCoversWhatItsClipsMoveByItsWeight) {
  auto& guard = MakeGuard();
  auto& controller = *guard.Controller();
  auto& lifted = Assets::Make<AnimationClip>("Lifted");
  lifted.tracks = {{.path = "Arm", .times = {0}, .position = {{0, 8, 0}}}};
  controller.layers.push_back({.name = "Upper", .states = {{.name = "Up", .clip = &lifted}}});
  // The layer was added while the controller was in use. Letting the controller go and setting it
  // again makes the animator take up the second layer.
  guard.SetController(nullptr);
  guard.SetController(&controller);
  world.Frames();
  EXPECT_EQ(guard.LayerCount(), 2);
  EXPECT_EQ(Height(), 8);
  // The layer began with full weight and gave 8. With a quarter of it, 8 * 0.25 is added to three
  // quarters of the height 0 below, which makes 2.
  guard.SetLayerWeight(1, 0.25f);
  world.Frames();
  EXPECT_EQ(Height(), 2);
}

struct Walker : AnimatorTest {
  Walker() {
    step.loop = true;
    step.length = 1;
    // Each round of the loop goes 2 forward and turns by a quarter to the right.
    step.motion = {.times = {0, 1},
                   .position = {{}, {0, 0, 2}},
                   .rotation = {Quaternion::identity, Quaternion::Euler(0, 90, 0)}};
  }
  AnimationClip& step = Assets::Make<AnimationClip>("Step");
  SceneObject& object = SceneObject::Make("Walker");
  Transform& body = object.GetTransform();
};

TEST_F(Walker, TravelsWithItsClipsOrLeavesThatToAListener) {
  body.SetLocalScale({2, 2, 2});
  auto& animator = MakeWith({&step}, object);
  world.Seconds(1);
  EXPECT_EQ(body.Position(), Vector3::zero);
  animator.applyRootMotion = true;
  world.Seconds(2);
  // The body's scale of 2 makes each round 4 long. The first round goes along z; the second starts
  // turned by 90 degrees and goes along x, which ends at (4, 0, 4) with a turn of 180.
  EXPECT_LT(Distance(body.Position(), {4, 0, 4}), 0.01) << ToText(body.Position());
  EXPECT_NEAR(body.Angles().y, 180, 0.1);

  struct Listener : Component {
    Vector3 way;
    void Listen(Animator* animator) { way += animator->DeltaPosition(); }
  };
  auto& listener = object.Add<Listener>();
  // With a listener the animator no longer moves the body itself and just tells how far it would
  // have gone.
  animator.OnMove.Add(&listener, &Listener::Listen);
  const Vector3 before = body.Position();
  animator.speed = 2;
  world.Seconds(0.25);
  EXPECT_EQ(body.Position(), before);
  // Twice the speed for 0.25 seconds is half a round, 2 of its 4. The body faces 180 degrees, so
  // the way leads to negative z.
  EXPECT_NEAR(listener.way.z, -2, 0.3);
}

TEST_F(Walker, ArrivesWithAHandAtAPoint) {
  step.motion = {};
  auto& hand = SceneObject::Make("RightHand", &body).GetTransform();
  hand.SetLocalPosition({1, 1, 0});
  auto& animator = MakeWith({&step}, object);
  animator.applyRootMotion = true;
  const Vector3 target{3, 3, 3};
  for (int i = 0; i < 50; ++i) {
    // The same call is repeated in each frame and doesn't start the approach anew. The weights {1,
    // 1, 0} leave z out, so the hand ends at z = 0 although the target has 3.
    animator.MatchTarget("RightHand", target, {1, 1, 0}, 0.2f, 0.7f);
    world.Frames();
    // After 11 frames the clip is at about 0.18, before the span from 0.2 to 0.7, and nothing has
    // moved. After 27 frames it is at 0.45, the middle of the span, so x is halfway from 1 to 3.
    if (i == 10) {
      EXPECT_TRUE(Same(hand.Position(), {1, 1, 0}));
    } else if (i == 26) {
      EXPECT_NEAR(hand.Position().x, 2, 0.1);
    }
  }
  EXPECT_TRUE(Same(hand.Position(), {3, 3, 0})) << ToText(hand.Position());
}

/// A body of some make: its bones may be named and turned as their maker likes, and its arm may
/// hang at rest.
struct Body {
  // Members are set up in the order in which they are declared, from the object outwards, so each
  // parent exists before Bone hangs a child on it. Keep that order when a bone is added.
  explicit Body(bool other, bool hangs = false)
      : object(SceneObject::Make("Body")),
        hips(Bone("Hips", nullptr, {0, 1, 0}, other)),
        spine(Bone("Spine", &hips, {0, 0.3f, 0}, other)),
        head(Bone("Head", &spine, {0, 0.4f, 0}, other)),
        upper(Bone(other ? "LeftArm" : "LeftUpperArm", &spine, {-0.2f, 0.3f, 0}, other)),
        lower(Bone(other ? "LeftForeArm" : "LeftLowerArm", &upper, Along(hangs), other)),
        hand(Bone("LeftHand", &lower, Along(hangs), other)) {}

  static Vector3 Along(bool hangs) { return hangs ? Vector3{0, -0.3f, 0} : Vector3{-0.3f, 0, 0}; }

  Transform& Bone(const char* name, Transform* parent, const Vector3& offset, bool turned) {
    auto& bone = SceneObject::Make(name, parent ? parent : &object.GetTransform()).GetTransform();
    // The offset is added in the world's axes, not the parent's. So both makes have their joints
    // at the same points, however the bones above are turned.
    bone.SetPosition(bone.Parent()->Position() + offset);
    // Gives bones with different offsets different turns, such as (0, 100, 40) for the hips and
    // (0, 30, 40) for the spine. Children come later and are placed in the world, so this doesn't
    // shift them.
    if (turned) bone.SetRotation(Quaternion::Euler(offset.x * 300, offset.y * 100, 40));
    return bone;
  }

  SceneObject& object;
  Transform &hips, &spine, &head, &upper, &lower, &hand;
};

TEST_F(AnimatorTest, AHumanClipFitsBodiesOfAnyMake) {
  auto& clip = Assets::Make<AnimationClip>("Salute");
  clip.human = true;
  clip.tracks = {{.path = "Hips", .times = {0}, .position = {{0, -0.1f, 0}}},
                 {.path = "LeftUpperArm", .times = {0}, .rotation = {Quaternion::Euler(0, 0, 90)}},
                 {.path = "LeftLowerArm", .times = {0}, .rotation = {Quaternion::Euler(0, 90, 0)}}};
  constexpr std::tuple<bool, bool, float> kMakes[] = {
      {false, false, 1}, {true, false, 1}, {true, true, 1}, {true, true, -1}};
  for (const auto& [other, hangs, aside] : kMakes) {
    Body body(other, hangs);
    body.object.GetTransform().SetLocalScale({aside, 1, 1});  // one is a mirror image
    auto& animator = MakeWith({&clip}, body.object);
    world.Frames(2);
    EXPECT_TRUE(animator.IsHuman());
    // Bones are asked for by one set of names, even where the body calls this one "LeftForeArm". A
    // bone that the body lacks is null.
    EXPECT_EQ(animator.Bone("LeftLowerArm"), &body.lower);
    EXPECT_EQ(animator.Bone("RightHand"), nullptr);
    EXPECT_TRUE(Same(body.hips.Position(), {0, 0.9f, 0}));
    const float x = -0.2f * aside;
    // The upper arm begins at height 1.6 and sinks by 0.1 with the hips. Turned by 90 degrees it
    // points down, and 0.3 further the elbow is at 1.2. A body whose arm hangs at rest ends there
    // too, so the clip's turns count from an outstretched arm.
    EXPECT_TRUE(Same(body.lower.Position(), {x, 1.2f, 0})) << ToText(body.lower.Position());
    EXPECT_TRUE(Same(body.hand.Position(), {x, 1.2f, 0.3f})) << ToText(body.hand.Position());
  }
}

TEST_F(AnimatorTest, ABodyThatTakesThePlaceOfASmallerOneSitsDownAsDeep) {
  auto& clip = Assets::Make<AnimationClip>("Sit");
  clip.human = true;
  clip.tracks = {{.path = "Hips", .times = {0}, .position = {{0, -0.8f, 0}}}};
  Body body(false);
  auto& animator = MakeWith({&clip}, body.object);
  world.Frames(2);
  EXPECT_NEAR(body.hips.Position().y, 0.2, 0.001);

  // The old hips lose their name, so that Rebind finds just the new ones.
  body.hips.Owner().name = "Before";
  auto& armature = SceneObject::Make("Armature", &body.object.GetTransform()).GetTransform();
  armature.SetLocalScale(Vector3::one * 0.01f);  // its maker counts in centimetres
  auto& hips = body.Bone("Hips", &armature, {0, 1.5f, 0}, true);
  animator.Rebind();
  world.Frames(2);
  // The hips' way grows with their height at rest: 0.8 of 1.5 is 1.2, which leaves 0.3, as 0.8 of
  // 1 has left 0.2 before.
  EXPECT_NEAR(hips.Position().y, 0.3, 0.001);
}

TEST_F(AnimatorTest, RebindingTakesTheBodyThatIsThereNow) {
  auto& guard = MakeGuard();
  guard.Play("Walk");
  guard.SetFloat("Speed", 1);
  world.Seconds(1);
  Transform& old = *arm;
  old.SetParent(nullptr, false);
  arm = &SceneObject::Make("Arm", &guard.GetTransform()).GetTransform();
  // The new arm has the right name but isn't bound yet. The animator still moves the old one,
  // which no longer belongs to the guard.
  world.Frames();
  EXPECT_EQ(Height(), 0);
  guard.Rebind();
  world.Frames();
  EXPECT_GT(Height(), 2);
  EXPECT_EQ(old.LocalPosition(), Vector3::zero) << "what it let go is at rest";
}

struct Reacher : Component {
  Vector3 hand;
  Vector3 look;
  float weight = 1;
  std::vector<int> layers;
  void Aim(Animator* animator, int layer) {
    layers.push_back(layer);
    // Goals are set anew at each call. Once nobody listens, the head is back at rest a frame
    // later, as the end of the test shows.
    animator->Goals(layer).leftHand = {.position = hand, .positionWeight = weight};
    animator->Goals(layer).look = {.position = look, .weight = weight};
  }
};

TEST_F(AnimatorTest, HandsReachAndTheHeadTurnsInTheLayersThatAsk) {
  Body body(true);
  auto& controller = Assets::Make<AnimatorController>("Reaches");
  controller.layers = {{.states = {{.name = "Idle"}}},
                       {.inverseKinematics = true, .states = {{.name = "Idle"}}}};
  auto& animator = body.object.Add<Animator>();
  animator.SetController(&controller);
  auto& reacher = body.object.Add<Reacher>();
  reacher.hand = {-0.3f, 1.4f, 0.4f};
  reacher.look = body.head.Position() + Vector3{1, 0, 1};
  animator.OnInverseKinematics.Add(&reacher, &Reacher::Aim);
  const Quaternion hand = body.hand.Rotation(), head = body.head.Rotation();
  world.Frames(3);
  // Three frames and one call in each, for layer 1 alone, since layer 0 doesn't ask for inverse
  // kinematics.
  EXPECT_THAT(reacher.layers, ElementsAre(1, 1, 1));
  EXPECT_LT(Distance(body.hand.Position(), reacher.hand), 1e-3);
  // The goal has no weight for the rotation, so the hand reaches its place but keeps its turn.
  EXPECT_TRUE(Same(body.hand.Rotation(), hand));
  EXPECT_TRUE(Same(body.head.Rotation(), Quaternion::Euler(0, 45, 0) * head));

  reacher.hand = {-5, 1.6f, 0};
  reacher.weight = 0.5f;
  world.Frames(3);
  // The shoulder is at x = -0.2 and the arm is 0.6 long, so the stretched hand ends at -0.8. Half
  // of the weight still aims far beyond that.
  EXPECT_TRUE(Same(body.hand.Position(), {-0.8f, 1.6f, 0})) << "as far as it goes";
  EXPECT_NEAR(Angle(body.head.Rotation(), head), 22.5, 0.1) << "it doesn't add up over frames";

  animator.OnInverseKinematics.RemoveAll();
  world.Frames();
  EXPECT_TRUE(Same(body.head.Rotation(), head));
}

}  // namespace
}  // namespace engine
