#pragma once
#include <array>
#include <string>

#include "engine/animation/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/ui/Label.h"

// The pieces of a partner's event area.

namespace zevrin::games::campaigns {

/// What an arc is called, in the scene and at the backend: "arc7".
inline std::string ArcName(std::integral auto number) {
  return "arc" + std::to_string(number);
}

class ModvikArc : public engine::Component {
 public:
  int NumberArc = 0;
  engine::Ref<engine::Label> TextOnArc;
  engine::Ref<engine::Label> TextOnUp;  // for its number

  /// Names its object after the number, and shows that.
  void Numbers();
  void SetTextToArc(const std::string& text) { TextOnArc->text = text; }
};
BOOST_DESCRIBE_STRUCT(ModvikArc, (), (NumberArc, TextOnArc, TextOnUp, Numbers, SetTextToArc))

/// Puts the texts of an entry of the backend's configuration on the arcs. One that the entry
/// doesn't name keeps its own.
class ModvikGetText : public engine::Component {
 public:
  static constexpr std::size_t kArcs = 32;

  std::string key;
  std::string path = "/api/v1/configurations?key=";

  template <std::size_t number>
  engine::Ref<ModvikArc> Arc() const {
    return std::get<number>(arcs_);
  }
  template <std::size_t number>
  void SetArc(engine::Ref<ModvikArc> arc) {
    std::get<number>(arcs_) = arc;
  }

  void SendRequest();

 protected:
  void WhenStarted() override;

 private:
  engine::Routine Load();

  std::array<engine::Ref<ModvikArc>, kArcs> arcs_;
};
BOOST_DESCRIBE_STRUCT(ModvikGetText, (), (key, path, SendRequest))

/// Counts down in minutes and seconds.
class ModvikTimerGate : public engine::Component {
 public:
  engine::Ref<engine::Label> timerText;
  float seconds = 0;
  engine::Event<> EndTimer;  // in each frame from zero on, until the scene switches it off

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(ModvikTimerGate, (), (timerText, seconds, EndTimer))

/// Two leaves, which are open where they aren't turned, and what keeps people out until then.
class GatesModvik : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> Lgate, Rgate, Blocker;

  void OpenGate();
};
BOOST_DESCRIBE_STRUCT(GatesModvik, (), (Lgate, Rgate, Blocker, OpenGate))

/// A ticket to be found. The device remembers it.
class ticketsModvik : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> ticket1;    // where it lies
  engine::Ref<engine::SceneObject> ticket1UI;  // says that one has it

  void GetTicket1();

 protected:
  void WhenStarted() override { Show(); }

 private:
  void Show();
};
BOOST_DESCRIBE_STRUCT(ticketsModvik, (), (ticket1, ticket1UI, GetTicket1))

/// Carries people to a point, and is back at once without them. They stand on its first child.
class ModvikTravelPlatform : public engine::Component {
 public:
  engine::Ref<engine::Transform> Point;
  engine::Ref<engine::SceneObject> Collider;  // active on the way
  float Speed = 0;                            // seconds that the way takes

  void MovePlatform();
  void GetBackPlatform();

 protected:
  void WhenStarted() override { startingPoint_ = GetTransform().Position(); }

 private:
  engine::Vector3 startingPoint_;
  engine::Tween travel_;
};
BOOST_DESCRIBE_STRUCT(ModvikTravelPlatform, (),
                      (Point, Collider, Speed, MovePlatform, GetBackPlatform))

}  // namespace zevrin::games::campaigns
