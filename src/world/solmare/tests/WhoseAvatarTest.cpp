/*
 * Goes through the triggers that react to a player and checks that another person's avatar leaves
 * them alone while the own one sets them off. Each case builds a small scene around one component,
 * sends in first a stranger and then the own player, and asks a function of the case whether
 * anything has happened. The objects are removed before the next case, because the lookups go by
 * name.
 */
#include "engine/view/MeshRenderer.h"
#include "world/props/Doors.h"
#include "world/props/Surfaces.h"
#include "world/props/Triggers.h"
#include "world/props/tests/PropsTest.h"
#include "world/solmare/DroneUIController.h"
#include "world/solmare/PortalWithUVRotation.h"
#include "world/solmare/SolmareTypes.h"

namespace zevrin::world::solmare {
namespace {

using namespace engine;

struct WhoseAvatar : props::PropsTest {
  WhoseAvatar() { RegisterSolmareTypes(); }

  // Looked up anew on each call, since "Thing" is built again for each case.
  static Animator& Flags() { return Find<Animator>("Thing"); }
  static bool IsSet(const char* flag) { return Flags().GetBool(flag); }
  static bool IsScrolled() {
    return Find<Renderer>("Thing").OwnMaterial().textureOffset != Vector2::zero;
  }
};

/// Everybody's avatar has the tag "Player", but what happens on this screen is for its own player.
TEST_F(WhoseAvatar, OnlyTheOwnOneSetsOffWhatIsForThePlayer) {
  // The text goes right after "type": in the scene below, so it begins with the name of the type
  // and continues with its fields.
  const struct {
    const char* component;
    bool (*hasReacted)();
  } cases[] = {
      {R"("ScreenToggleController", "screenObject": "Panel")", [] { return IsSeen("Panel"); }},
      {R"("WeaponController", "weaponAnimator": ".")", [] { return IsSet("TriggerFire"); }},
      {R"("WindowAndCharacterWithPreAnimation", "preAnimationAnimator": ".")",
       [] { return IsSet("PreTrigger"); }},
      {R"("AdvancedTriggerAnimatorUVScroll", "animator": ".")",
       [] { return IsSet("IsTriggered"); }},
      {R"("SmoothUVScrollAndAnimatorTrigger", "animator": ".")", [] { return IsSet("Activate"); }},
      {R"("PortalWithUVScroll", "targetPortal": ".", "scrollSettings": [{"renderer": "."}])",
       IsScrolled},
      {R"("PortalWithUVRotation", "targetPortal": ".", "animator": ".")",
       [] { return IsSet("Activate"); }},
      {R"("StartPanelTrigger", "droneUIController": "Station")", [] { return IsSeen("Panel"); }},
  };
  for (const auto& [component, hasReacted] : cases) {
    Build(R"({"name": "Panel"}, {"name": "Station", "components": [
        {"type": "DroneUIController", "startPanel": "Panel", "enabled": false}]},
      {"name": "Thing", "components": [{"type": "BoxCollider", "isTrigger": true},
        {"type": "MeshRenderer"}, {"type": "Animator"}, {"type": )" +
          std::string(component) + "}]}");
    // Each case gets all four flags, whichever one its component sets.
    GiveFlags(Flags(), {"TriggerFire", "PreTrigger", "IsTriggered", "Activate"});
    // Hidden beforehand, so that seeing it later can only be a reaction.
    Ref(Scenes::FindObject("Panel"))->SetActive(false);
    world.Frames(2);
    // The stranger has to come first: a flag that the own player has set would stay set and count
    // against him.
    for (const bool isOwn : {false, true}) {
      auto& person = Somebody(isOwn);
      person.GetTransform().SetPosition({});
      // Time for physics to notice the person inside the trigger at the origin.
      world.Seconds(0.1);
      EXPECT_EQ(hasReacted(), isOwn) << component;
      DestroyNow(&person.Owner());
    }
    for (const char* name : {"Thing", "Station"}) DestroyNow(Scenes::FindObject(name));
    // A panel that was never shown isn't found, hence the check.
    if (auto* panel = Scenes::FindObject("Panel")) DestroyNow(panel);
  }
}

}  // namespace
}  // namespace zevrin::world::solmare
