#pragma once
#include "avatar/AvatarTypes.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/animation/Animator.h"
#include "engine/physics/tests/PhysicsTest.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar {

using namespace engine;  // a test's own header

/// Writes down the messages that reach its object.
struct Diary : Component {
  std::vector<std::string> entries;
  std::vector<std::string> Take() { return std::exchange(entries, {}); }

  void OnEnterLanding() { entries.push_back("OnEnterLanding"); }
  void OnExitLanding() { entries.push_back("OnExitLanding"); }
  void OnClimbing(bool climbs) { entries.push_back("OnClimbing " + ToText(climbs)); }
  void OnGrounded(bool stands) { entries.push_back("OnGrounded " + ToText(stands)); }
  void OnEnterWave() { entries.push_back("OnEnterWave"); }
  void OnExitWave() { entries.push_back("OnExitWave"); }
  void Write(std::string entry) { entries.push_back(std::move(entry)); }
};
BOOST_DESCRIBE_STRUCT(Diary, (),
                      (OnEnterLanding, OnExitLanding, OnClimbing, OnGrounded, OnEnterWave,
                       OnExitWave, Write))

/// A model of a human, 1.7 m high, with an animator that has a state for each tag. Its object is
/// still inactive.
struct FigureTest : PhysicsTest {
  FigureTest() {
    RegisterAnimationTypes();
    RegisterAvatarTypes();
    Types::Add<Diary>();
    Assets::AddFolder(TEST_ASSETS);
    auto& holder = SceneObject::Make("Holder");
    holder.SetActive(false);
    figure = &Copy(*Template("templates/Figure"), &holder.GetTransform());
    figure->SetActive(false);
    figure->GetTransform().SetParent(nullptr);
    model = &figure->GetTransform().Find("Model")->Owner();
    animator = model->Get<Animator>();
  }

  Ref<SceneObject> figure;
  Ref<SceneObject> model;
  Ref<Animator> animator;
};

}  // namespace zevrin::avatar
