/*
 * Drives single bindings by hand, without a second avatar, to pin down when they report a change,
 * what they write and what they do with received values. The sending tests set the member, call
 * SampleValue where the value is interpolated and then ask IsDirty, whose answers depend on the
 * calls before. The receiving tests fill a Record themselves, hand it over with
 * ReceiveComponentData and let Interpolate or SetToLastSample put the value into the member.
 */
#include "quellin/bindings/ValueBinding.h"

#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "quellin/bindings/ValueNumbers.h"
#include "quellin/bindings/tests/Avatar.h"

namespace quellin::bindings {
namespace {

using interpolation::InterpolationSettings;

struct Meter : engine::Component {
  float value = 0;
  // The buffer is shared, so its octets can change while the pointer stays the same.
  interpolation::Bytes raw = std::make_shared<std::vector<std::uint8_t>>(3);
};

struct ValueBindingTest : testing::Test {
  ValueBinding<float>& Bind(BindingSettings settings = {}) {
    return static_cast<ValueBinding<float>&>(
        avatar.Bind(Field<&Meter::value>("value"), std::move(settings)));
  }
  ValueBinding<float>& BindInterpolated() {
    BindingSettings settings;
    settings.interpolationSettings = &InterpolationSettings::CreateDefault();
    return Bind(std::move(settings));
  }

  engine::TestWorld world;
  Avatar& avatar = world.Add<Avatar>("Avatar");
  Meter& meter = avatar.Owner().Add<Meter>();
};

TEST_F(ValueBindingTest, IsDirtyOnceForEachChange) {
  auto& binding = Bind();
  EXPECT_TRUE(binding.IsDirty(1).isDirty);  // nobody knows it yet
  EXPECT_FALSE(binding.IsDirty(2).isDirty);
  meter.value = 1;
  EXPECT_TRUE(binding.IsDirty(3).isDirty);
  const auto [isDirty, hasJustStopped] = binding.IsDirty(4);
  EXPECT_FALSE(isDirty);
  EXPECT_FALSE(hasJustStopped);
  // Forces a report although the value is still 1.
  binding.MarkAsReadyToSend();
  EXPECT_TRUE(binding.IsDirty(5).isDirty);
}

TEST_F(ValueBindingTest, AChangeThatWouldNotArriveIsNotSentUntilItAddsUp) {
  BindingSettings settings;
  settings.archetypeData = {.range = {-10, 10},
                            .fields = {{wire::FloatCompression::FixedPoint, 0, 0.1}}};
  auto& binding = Bind(settings);
  // Uses up the report that the first call gives in any case, so that the loop counts changes
  // only.
  binding.IsDirty(0);
  int sent = 0;
  for (int i = 1; i <= 20; ++i) {
    meter.value = i / 100.f;
    sent += binding.IsDirty(i).isDirty;
  }
  // The value climbs by hundredths to 0.2 while the wire has steps of 0.1, so only two of the
  // twenty changes would make a difference on arrival.
  EXPECT_EQ(sent, 2);
}

TEST_F(ValueBindingTest, TellsOnceThatAnInterpolatedValueRests) {
  auto& binding = BindInterpolated();
  EXPECT_FALSE(binding.IsDirty(0).isDirty);  // without a sample there is nothing to send
  std::string course;
  for (int frame = 1; frame <= 10; ++frame) {
    if (frame <= 3 || frame == 8) meter.value = static_cast<float>(frame);
    binding.SampleValue(frame / 60.);
    const auto [isDirty, hasJustStopped] = binding.IsDirty(frame);
    course += isDirty ? 'd' : hasJustStopped ? 's' : '.';
  }
  // Frames 1 to 3 and 8 bring a change. The first frame without one tells of the stop, here 4 and
  // 9, and the frames after it are silent.
  EXPECT_EQ(course, "ddds...ds.");
}

TEST_F(ValueBindingTest, NoticesAChangeInsideOctetsAndSendsThemAsTheyAre) {
  BindingSettings settings;
  settings.interpolationSettings = &InterpolationSettings::CreateDefault();
  // Octets are not interpolated even with settings for it: the checks below get their answers
  // without a single SampleValue.
  auto& binding = avatar.Bind(Field<&Meter::raw>("raw"), settings);
  const auto look = [&] {
    const auto [isDirty, hasJustStopped] = binding.IsDirty(1);
    return isDirty ? 'd' : hasJustStopped ? 's' : '.';
  };
  EXPECT_EQ(look(), 'd');
  EXPECT_EQ(look(), '.');
  (*meter.raw)[1] = 9;
  // The pointer is the same as at the last look, so the binding has to compare with a copy of its
  // own.
  EXPECT_EQ(look(), 'd');
  // Another buffer with equal contents is no change.
  meter.raw = std::make_shared<std::vector<std::uint8_t>>(*meter.raw);
  EXPECT_EQ(look(), '.');

  // Also inside those that have arrived.
  Record record(0);
  record.Fields()[0] = {std::make_shared<std::vector<std::uint8_t>>(5), 60};
  binding.ReceiveComponentData(record, 66, {});
  // What was sent before is forgotten first. The received value that then goes into the member
  // counts as known to the others, so only the edit after it is reported.
  binding.ResetLastSentData();
  binding.SetToLastSample();
  EXPECT_EQ(look(), '.');
  meter.raw->at(4) = 1;
  EXPECT_EQ(look(), 'd');
}

TEST_F(ValueBindingTest, SendsTheValueOfTheFrame) {
  auto& binding = BindInterpolated();
  for (int i = 0; i <= 10; ++i) {
    meter.value = static_cast<float>(i);
    binding.SampleValue(i / 10.);
  }
  Record record(0);
  binding.WriteComponentData(record, 33);
  // Frame 33 is 0.55 s, halfway between the sample 5 at 0.5 s and the sample 6 at 0.6 s.
  EXPECT_FLOAT_EQ(std::get<float>(record.Fields()[0].value), 5.5f);
  EXPECT_EQ(record.Fields()[0].frame, 33);
  // The mask is left to the caller, who may gather several members in one record.
  EXPECT_EQ(record.fieldsMask, 0u);

  // A record of component 1 must not take a member of component 0.
  Record other(1);
  EXPECT_THROW(binding.WriteComponentData(other, 33), std::invalid_argument);
}

TEST_F(ValueBindingTest, WhoBeginsToDecideSendsOnlyWhatHasChanged) {
  auto& binding = BindInterpolated();
  Record record(0);
  record.Fields()[0] = {5.f, 60};
  binding.ReceiveComponentData(record, 66, {});
  binding.ResetLastSentData();
  binding.SetToLastSample();
  binding.ResetInterpolation();
  EXPECT_EQ(meter.value, 5);

  binding.SampleValue(67 / 60.);
  // The member still holds the received 5, which the others know already.
  EXPECT_FALSE(binding.IsDirty(67).isDirty);
  meter.value = 6;
  binding.SampleValue(68 / 60.);
  EXPECT_TRUE(binding.IsDirty(68).isDirty);
}

TEST_F(ValueBindingTest, IsReadyAtItsRateWhateverTheClockDoes) {
  auto& binding = Bind();
  // Turns lie on a grid of 0.05 s and are not counted from the last sample: after 0.013 the next
  // begins at 0.05, not at 0.063. Turns missed in a gap are not made up for, as 0.34 after 0.3
  // shows. A clock that falls from 900 back to 2 gives a turn at once, where waiting for 900 to
  // come round would silence the binding.
  const struct {
    double time;
    bool isReady;
  } steps[] = {
      {0.013, true}, {0.049, false}, {0.051, true},   {0.3, true}, {0.34, false},
      {0.351, true}, {900, true},    {900.01, false}, {2, true},  // another server's clock
      {2.01, false}, {2.051, true},
  };
  for (const auto& [time, isReady] : steps) {
    EXPECT_EQ(binding.IsReadyToSample(time), isReady) << time;
  }
}

TEST_F(ValueBindingTest, KeepsReceivedNumbersInTheirRange) {
  BindingSettings settings;
  settings.archetypeData = {.range = {0, 10},
                            .fields = {{wire::FloatCompression::FixedPoint, 0, 0.1}}};
  auto& binding = Bind(settings);
  Record record(0);
  record.Fields()[0] = {15.f, 60};
  binding.ReceiveComponentData(record, 66, {});
  binding.Interpolate(1);
  // 15 lies beyond the range and is cut to its upper end.
  EXPECT_EQ(meter.value, 10);
}

TEST_F(ValueBindingTest, PutsAMemberAtRestBackWhenSomebodyHereChangesIt) {
  // Both bindings drive the same member but have places of their own in a record, hence the
  // position taken from Field() below.
  for (auto* binding : {&Bind(), &BindInterpolated()}) {
    Record record(0);
    record.stoppedMask = binding->FieldMask();
    record.Fields()[binding->Field().position] = {5.f, 60};
    binding->ReceiveComponentData(record, 66, {});
    for (int frame = 66; frame < 200; ++frame) {
      // The change comes just before Interpolate, which has to undo it within the same frame, long
      // after the record arrived.
      if (frame == 150) meter.value = 7;
      binding->Interpolate(frame / 60.);
      EXPECT_EQ(meter.value, 5) << frame;
    }
  }
}

TEST_F(ValueBindingTest, ShowsItsCourseNumberByNumber) {
  auto& position = avatar.Bind(Position());
  avatar.GetTransform().SetPosition({3, 4, 12});
  position.SampleValue(1);
  // The length of (3, 4, 12) is the root of 9 + 16 + 144, which is 13.
  EXPECT_EQ(position.GetInterpolation("magnitude")->sample1.value, 13);
  EXPECT_EQ(GetNumber(position.GetUntypedValue(), "Y"), 4);
  // A position has no angles, so this course is absent and not merely zero.
  EXPECT_FALSE(position.GetInterpolation("euler X"));
}

TEST_F(ValueBindingTest, ComplainsOfAComponentWithoutTheMember) {
  BindingSettings settings;
  settings.engineComponent = &engine::SceneObject::Make("Empty").GetTransform();
  // The mistake shows when binding, not at the first use of the member.
  EXPECT_THROW(Bind(settings), std::invalid_argument);
}

}  // namespace
}  // namespace quellin::bindings
