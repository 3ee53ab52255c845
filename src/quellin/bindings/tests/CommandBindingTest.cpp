/*
 * Checks that a CommandBinding finds a component's method, turns untyped values into its arguments
 * and calls it. A Chat component is taken through valid calls, calls with wrong arguments, one on
 * a foreign object and one after the component is gone.
 */
#include "quellin/bindings/CommandBinding.h"

#include <gmock/gmock.h>

#include "engine/scene/Foreign.h"
#include "engine/testing/TestWorld.h"
#include "quellin/bindings/tests/Avatar.h"

namespace quellin::bindings {
namespace {

using interpolation::UntypedValue;

struct Chat : engine::Component {
  std::string said;
  void Say(const std::vector<std::uint8_t>& letters, int times, bool loudly) {
    for (; times > 0; --times) said.append(letters.begin(), letters.end());
    if (loudly) said += "!";
  }
  void Clear() {
    said.clear();
    cleared = engine::Acting::Now();
  }
  engine::Actor cleared{};
};

TEST(CommandBinding, CallsItsMethodWithWhatItTakes) {
  engine::TestWorld world;
  auto& avatar = world.Add<Avatar>();
  auto& chat = avatar.Owner().Add<Chat>();
  BindingSettings settings;
  // The settings point at the avatar, yet the calls land on the Chat beside it: the binding looks
  // for its component on the same object.
  settings.engineComponent = &avatar;
  const CommandBinding say(Command<&Chat::Say>("Say"), settings, avatar);
  EXPECT_EQ(say.Signature(), "Say(Bytes, Int, Bool)");
  EXPECT_EQ(say.command.method, engine::Method(&Chat::Say));

  const auto letters = std::make_shared<std::vector<std::uint8_t>>(2, 'h');
  say.Invoke(std::vector<UntypedValue>{letters, 2, true});
  EXPECT_EQ(chat.said, "hhhh!");
  // A missing argument and an unsigned 2 in place of an Int are both refused before the method
  // runs, so the text stays as it was.
  EXPECT_THROW(say.Invoke(std::vector<UntypedValue>{letters, 2}), std::invalid_argument);
  EXPECT_THROW(say.Invoke(std::vector<UntypedValue>{letters, 2u, true}), std::invalid_argument);
  say.Invoke(std::vector<UntypedValue>{interpolation::Bytes(), 1, true});  // nothing, loudly
  EXPECT_EQ(chat.said, "hhhh!!");

  const CommandBinding clear(Command<&Chat::Clear>("Clear"), settings, avatar);
  clear.Invoke({});
  EXPECT_EQ(chat.said, "");
  engine::Foreign::Mark(chat.Owner());
  clear.Invoke({});
  EXPECT_EQ(chat.cleared, engine::Actor::Stranger) << "whoever has sent it";
  engine::DestroyNow(&chat);
  EXPECT_THROW(clear.Invoke({}), engine::MissingObject);
}

}  // namespace
}  // namespace quellin::bindings
