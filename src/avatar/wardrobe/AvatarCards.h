#pragma once
#include <vector>

#include "avatar/AvatarCustomizationAPI.h"
#include "avatar/wardrobe/AvatarPortrait.h"
#include "engine/ui/Button.h"
#include "ui/PlayerPrefsStringSaver.h"

namespace zevrin::avatar::wardrobe {

/// The card of one saved model of the avatar service. Telling the backend of changes is up to the
/// scene.
class AvatarPrefab : public engine::Component {
 public:
  engine::Ref<engine::Button> _rpmChooseButton;
  engine::TextReference _rpmLink;              // this card's model; empty: the card is free
  engine::TextReference _readyPlayerMeAvatar;  // the model in use
  engine::Ref<ui::PlayerPrefsStringSaver> _readyPlayerMeSaver;
  // None: the first in the scenes, if there is one.
  engine::Ref<AvatarCustomizationAPI> _avatarCustomizationAPI;
  engine::Ref<AvatarPortrait> _renderPanel;
  engine::Ref<engine::SceneObject> _selectedSign;
  bool MarkedOnDeletion = false;
  engine::Ref<engine::SceneObject> deletionMark;    // seen while it is marked; may be none
  engine::Ref<engine::SceneObject> deletionButton;  // not for the model in use; may be none

  const std::string& RPMLink() const { return _rpmLink.Get(); }
  const std::string& ReadyPlayerMeAvatar() const { return _readyPlayerMeAvatar.Get(); }
  engine::SceneObject& SelectedSign() const { return *_selectedSign; }

  void SetRpmLink(const std::string& rpmLink);
  /// Shows or hides the button.
  void SetAvatarEnabled(bool avatarEnabled);
  /// At the end of the frame its model becomes the one in use, or it loses its sign. An inactive
  /// card ignores this.
  void SetLinkActive(bool active);
  /// The mark stays.
  void DeleteMarkedAvatarLink();

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  engine::Routine SetLinkActiveDelaed(bool active);
};
BOOST_DESCRIBE_STRUCT(AvatarPrefab, (),
                      (_rpmChooseButton, _rpmLink, _readyPlayerMeAvatar, _readyPlayerMeSaver,
                       _avatarCustomizationAPI, _renderPanel, _selectedSign, MarkedOnDeletion,
                       deletionMark, deletionButton, SetRpmLink, SetAvatarEnabled, SetLinkActive,
                       DeleteMarkedAvatarLink))

/// Looks after all cards at and below its object. When it is enabled and whenever a link changes,
/// it shows those that have a model, and marks the one in use.
class AvatartPrefabsHandler : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> deletionQuestion;  // seen while a card is marked; may be none

  /// None: no card keeps its sign.
  void SetPrefabActive(engine::Ref<AvatarPrefab> enabledController);
  /// Frees the marked cards.
  void PreformDeletion();
  void RefreshDeletionMarks();
  /// The model of the card that has the sign becomes the one in use again.
  void ReturnLastLink();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  std::vector<std::string> Links() const;

  std::vector<engine::Ref<AvatarPrefab>> cards_;
  std::vector<std::string> shown_;
};
BOOST_DESCRIBE_STRUCT(AvatartPrefabsHandler, (),
                      (deletionQuestion, PreformDeletion, RefreshDeletionMarks, ReturnLastLink))

}  // namespace zevrin::avatar::wardrobe
