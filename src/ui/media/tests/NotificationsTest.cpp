/*
 * Checks that a harvest reminder outlives restarts, appears when due, follows the language and
 * goes when tapped. StartAt plays a restart: it moves the clock, destroys the old copy of the
 * Reminders template and makes a new one. What a later copy knows must therefore have been stored
 * outside the earlier one.
 */
#include "engine/loop/Clock.h"
#include "engine/platform/Locales.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTypes.h"
#include "ui/media/MediaTypes.h"
#include "ui/media/ZevMobileNotifications.h"
#include "ui/media/tests/MediaTest.h"

namespace zevrin::ui::media {
namespace {

using namespace engine;
using namespace std::chrono_literals;

struct NotificationsTest : MediaTest {
  NotificationsTest() {
    RegisterSceneTypes();
    engine::RegisterUiTypes();
    RegisterMediaTypes();
    Assets::AddFolder(ASSETS);
    SetLocalTimeZone("Europe/Berlin");
    StartAt(0h);
  }
  /// As the program does, so long after 10:15 on the first of March.
  void StartAt(std::chrono::minutes later) {
    // In winter 9:15 UTC is 10:15 in Berlin. The clock is set before the copy is made, so that the
    // new objects start at the new time.
    FrameClock::SetUtc(std::chrono::sys_days(2026y / 3 / 1) + 9h + 15min + later);
    if (reminders) DestroyNow(reminders.Get());
    reminders = &Copy(*Template("templates/Reminders"));
    world.Seconds(1.1);
  }
  std::string Shown() const {
    std::string texts;
    for (const Label* label : reminders->GetAllDownwards<Label>()) texts += label->text + ". ";
    return texts;
  }
  const auto& All() const { return reminders->Get<NotificationsManager>()->All(); }

  Ref<SceneObject> reminders;
};

TEST_F(NotificationsTest, TheLatestReminderIsSeenThreeDaysLaterUntilItIsTapped) {
  IAppHarvestNotification::CreateHarvestNotification();
  StartAt(1h);
  // Replaces the reminder of an hour before. That one was due at 72 h, so an empty screen at 72 h
  // 59 min shows that it is gone; this one is due at 73 h, which is 11:15 local time.
  IAppHarvestNotification::CreateHarvestNotification();
  StartAt(72h + 59min);
  EXPECT_EQ(Shown(), "");
  StartAt(74h);
  EXPECT_EQ(Shown(), "Zevrin 11:15. Your batteries have energy to harvest. ");
  reminders->GetDownwards<Button>()->OnClick.Raise();
  EXPECT_EQ(Shown(), "");
  StartAt(75h);
  EXPECT_EQ(Shown(), "");
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning), testing::IsEmpty());
}

TEST_F(NotificationsTest, AnotherLanguageMakesNoSecondReminder) {
  IAppHarvestNotification::CreateHarvestNotification();
  // The change of language makes the text anew, which must replace the scheduled notification and
  // not add another.
  Locales::Select(Locales::All()[1]);
  ASSERT_EQ(All().size(), 1u);
  EXPECT_THAT(All()[0].body, testing::StartsWith("Deine"));
}

TEST_F(NotificationsTest, EmptyBatteriesAreNotWorthAReminder) {
  // The template takes any type with this nesting, so a bare struct will do as an answer.
  struct {
    struct {
      struct {
        struct {
          int units = 0;
        } active;
      } data;
    } data;
  } response;
  IAppHarvestNotification::CreateHarvestNotification(response);
  EXPECT_TRUE(All().empty());
  response.data.data.active.units = 1;
  IAppHarvestNotification::CreateHarvestNotification(response);
  EXPECT_EQ(All().size(), 1u);
}

}  // namespace
}  // namespace zevrin::ui::media
