#pragma once
#include "engine/scene/Types.h"

// Components by which a scene depends on whether somebody is signed in.

namespace zevrin::session {

/// Says so when it is asked, and if it should, whenever the profile changes.
class ZevProfileCheck : public engine::Component {
 public:
  bool subscribeToZevConfigEvents = false;
  engine::Event<> onHasProfile;
  engine::Event<> onNoProfile;

  static bool HasProfile();
  void CheckIfProfileReceived() { (HasProfile() ? onHasProfile : onNoProfile).Raise(); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(ZevProfileCheck, (),
                      (subscribeToZevConfigEvents, onHasProfile, onNoProfile,
                       CheckIfProfileReceived))

/// Says so when it is enabled.
class ZevHasProfileBehaviour : public engine::Component {
 public:
  bool IsUpdate = true;
  engine::Event<> onEnableWithProfile;
  engine::Event<> onEnableWithoutProfile;

  /// Answers whether somebody is signed in; its object then becomes active.
  bool ForceUpdate();
  void ForcedCheck();
  void SetUpdate(bool update);

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(ZevHasProfileBehaviour, (),
                      (IsUpdate, onEnableWithProfile, onEnableWithoutProfile, ForceUpdate,
                       ForcedCheck, SetUpdate))

/// Hands on what the profile says, for labels and pictures.
class ZevConfigProfiile : public engine::Component {
 public:
  engine::Event<std::string> OnProfileNameSet;
  engine::Event<std::string> OnProfileAvatarSet;
  engine::Event<std::string> OnProfileEmailSet;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnProfileSet();
};
BOOST_DESCRIBE_STRUCT(ZevConfigProfiile, (),
                      (OnProfileNameSet, OnProfileAvatarSet, OnProfileEmailSet))

}  // namespace zevrin::session
