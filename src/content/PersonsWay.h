#pragma once
#include <string>
#include <vector>

#include "engine/content/ContentOperation.h"
#include "engine/core/Acting.h"
#include "engine/loop/Task.h"
#include "engine/scene/Event.h"
#include "engine/scene/Scene.h"

namespace zevrin::content {

class AddressableSceneLoader;

/// The person's way from space to space. He can be in one only, so the latest wish counts,
/// whichever loader has it. But a space's wish never ends his own.
///
/// | he is    | since                                  | until                                  |
/// |----------|----------------------------------------|----------------------------------------|
/// | There    | he has arrived                         | somebody wishes him elsewhere          |
/// | Led      | a space wishes him elsewhere           | he is there, or there is another wish  |
/// | Going    | he has chosen a place, or clicked on   | he is there, it fails, or he cancels   |
/// |          | something that leads there             |                                        |
/// | Choosing | his "Cancel", or a space has failed to | some seconds have passed, or he is     |
/// |          | lead him elsewhere                     | where he chose to go                   |
///
/// In the last two a space leads him nowhere, and adds its scenes later.
class PersonsWay {
 public:
  using Opening = engine::ContentLoad<engine::SceneLoading>;
  enum class State { There, Led, Going, Choosing };

  static State Now();
  static bool IsFreeForSpaces() { return Now() == State::There || Now() == State::Led; }
  /// Whether a space may add a scene to itself. After one that it couldn't have that waits for some
  /// seconds, while its doors stay open.
  static bool MaySpaceAdd();
  static void MissAdded();

  inline static engine::Event<> OnSetOut;   // not where a space leads on as it begins
  inline static engine::Event<> OnGivenUp;  // it has failed, or he has cancelled it

  /// Ends the way that somebody else has wished. `isHisWish`: not a space's. `leadsOn`: a space
  /// begins with it.
  static void SetOut(AddressableSceneLoader& loader, bool isHisWish, bool leadsOn);
  static void Open(const Opening& scene, const std::string& asset);
  static void Arrive();
  /// After a "Cancel" the time is longer with each in a row, or two spaces that lead to each other
  /// would keep whoever is slow to find another way.
  static void GiveTimeToChoose(bool hasCancelled);
  /// The others are being told of something that has happened here, and that may lead all of them
  /// on: he leaves once they know it.
  static void StayFor(const engine::Task<>& telling);
  /// Ends once they know what has happened until now. What happens meanwhile doesn't hold him, or
  /// lamps that blink would for ever.
  static engine::Task<> WhenTold();

  /// Ends one whose loader has gone, or is switched off. Answers with the scene's name, if so.
  static std::string EndWithoutLoader();

  /// The scene that he was brought to last and is still in; none if there is no such.
  static Opening Scene();
  static const std::string& SceneAsset() { return asset_; }
  /// The folder of the space that he was in last.
  static const std::string& LastSpace() { return space_; }
  /// The visit from which he has set out last.
  static const engine::Space* CameFrom() { return leaves_; }

 private:
  static bool IsOpening() { return opening_.IsValid() && !opening_.IsDone(); }
  static bool HasArrived();
  static bool HasChosenSince();
  static void EndChoosing();

  static constexpr double kShortest = 5;  // seconds: enough to choose another way
  static constexpr double kLongest = 60;

  inline static engine::Ref<AddressableSceneLoader> loader_;  // the opening outlives it
  inline static Opening opening_;
  inline static std::string asset_;
  inline static const engine::Space* leaves_ = nullptr;  // where he was as he set out
  inline static bool isHisWish_ = false;
  inline static const engine::Space* choosesIn_ = nullptr;
  inline static double choosesUntil_ = 0;
  inline static double timeToChoose_ = kShortest;
  inline static std::vector<engine::Task<>> tellings_;
  inline static std::string space_;
  inline static const engine::Space* lacksIn_ = nullptr;  // a scene that was to be added
  inline static double lacksUntil_ = 0;
};

}  // namespace zevrin::content
