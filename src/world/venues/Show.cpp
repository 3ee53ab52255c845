/*
 * Runs a stage show under a changing sky. ChangeSkybox picks the move by currentSkyboxIndex, hides
 * the button and, in all but the last stage, starts a fade of the sky whose end raises the index.
 * Each move is a chain of tweens in which the end of one starts the next; the last link calls
 * BeginPause, and EachFrame then counts the pause down and shows the button again. The positions
 * read in WhenStarted are what the first stage rises to, so they must be read before HidePieces
 * moves the pieces.
 */
#include "world/venues/Show.h"

#include "engine/loop/FrameSeconds.h"
#include "world/props/Tweens.h"

namespace zevrin::world::venues {

using namespace engine;
using props::RaiseTo;

namespace {

// Heights at which things are out of sight.
constexpr float kLow = -75;
constexpr float kLowForTall = -130;
constexpr float kLowForSets = -100;

void PutAt(Transform& piece, const Vector3& position) {
  piece.SetPosition(position);
  piece.Owner().SetActive(true);
}

}  // namespace

void SkySequence::ShowSky(int index) {
  if (textures.empty()) return;
  // With three pictures, index 1 shows 1 and 2, and index 2 or more shows 2 twice, so a fade there
  // changes nothing.
  const int last = static_cast<int>(textures.size()) - 1;
  skybox->textures["_Tex"] = textures[std::clamp(index, 0, last)];
  skybox->textures["_Tex2"] = textures[std::clamp(index + 1, 0, last)];
  skybox->numbers["_Blend"] = 0;
}

// Starts from the present blend, so that a call during a fade makes no jump. Blend 1 on pictures 0
// and 1 looks like blend 0 on 1 and 2, which is why goOn can swap the pair unseen.
void SkySequence::FadeSky(int lastIndex) {
  const auto blend = [this](float share) { skybox->numbers["_Blend"] = share; };
  const auto goOn = [this, lastIndex] {
    if (currentSkyboxIndex < lastIndex) ++currentSkyboxIndex;
    ShowSky(currentSkyboxIndex);
  };
  Tween::Value<float>(*this, skybox->NumberOr("_Blend", 0), 1, 10, blend,
                      {.ease = Ease::InCubic, .whenDone = goOn});
}

void ShowControl::WhenStarted() {
  elysiumPos = elysium->GetTransform().Position();
  mainPodiumPos = mainPodium->Position();
  leftTowerPos = leftTower->Position();
  rightTowerPos = rightTower->Position();
  roundStairsPos = roundStairs->Position();
  bigDecorPos = bigDecor->Position();
  decorGatePos = decorGate->Position();
  glassFloorPos = glassFloor->Position();
  buttonTemp->SetActive(false);
  HidePieces();
  ShowSky(0);
}

void ShowControl::EachFrame() {
  if (!OnTimer) return;
  Timer -= FrameSeconds();
  if (Timer > 0) return;
  OnTimer = false;
  buttonTemp->SetActive(true);
}

void ShowControl::ChangeSkybox() {
  constexpr std::array kStages{&ShowControl::MoveToTowers, &ShowControl::MoveToShogun,
                               &ShowControl::MoveToGae, &ShowControl::StartAgain};
  // The fade raises the index after 10 seconds; a call before that starts the same stage again.
  const int stage = currentSkyboxIndex;
  if (stage >= 0 && stage < std::ssize(kStages)) {
    buttonTemp->SetActive(false);
    (this->*kStages[stage])();
  }
  if (stage == std::ssize(kStages) - 1) {
    currentSkyboxIndex = 0;
  } else {
    FadeSky(std::ssize(kStages) - 1);
  }
}

void ShowControl::MoveToTowers() {
  Tween::Position(*glassFloor, glassFloorPos, 12);
  // The podium takes longer than the floor, so its end is what starts the towers.
  Tween::Position(*mainPodium, mainPodiumPos, 15,
                  {.whenDone = WhileThere([this] { RaiseTowers(); })});
}

void ShowControl::RaiseTowers() {
  Tween::Position(*leftTower, leftTowerPos, 5);
  Tween::Position(*rightTower, rightTowerPos, 5,
                  {.whenDone = WhileThere([this] { RaiseDecor(); })});
}

void ShowControl::RaiseDecor() {
  Tween::Position(*roundStairs, roundStairsPos, 10);
  Tween::Position(*bigDecor, bigDecorPos, 13);
  // The gate arrives first, after 7 seconds, and the hall begins to sink while the stairs and
  // bigDecor are still rising.
  Tween::Position(*decorGate, decorGatePos, 7,
                  {.whenDone = WhileThere([this] { SinkAway(*modernHall, -70, 15); })});
}

void ShowControl::MoveToShogun() {
  PutAt(shogun->GetTransform(), {25.8f, kLowForSets, 0});
  RaiseTo(shogun->GetTransform(), 0.55f, 10, WhileThere([this] { SinkPieces(); }));
}

void ShowControl::SinkPieces() {
  for (const auto& piece : {mainPodium, leftTower, rightTower, decorGate})
    RaiseTo(*piece, kLow, 25);
  for (const auto& piece : {roundStairs, bigDecor}) RaiseTo(*piece, kLowForTall, 25);
  glassFloor->SetPosition({0, kLow, 0});
  SinkAway(elysium->GetTransform(), kLowForSets, 25);
}

void ShowControl::MoveToGae() {
  PutAt(gae->GetTransform(), {0, kLowForSets, 0});
  RaiseTo(gae->GetTransform(), 0.43f, 10,
          WhileThere([this] { SinkAway(shogun->GetTransform(), kLowForSets, 25); }));
}

void ShowControl::StartAgain() {
  HidePieces();
  ShowSky(0);
  PutAt(elysium->GetTransform(), elysiumPos);
  modernHall->Owner().SetActive(true);
  RaiseTo(*modernHall, 0, 5, WhileThere([this] {
    BeginPause();
    // Hidden without sinking: MoveToGae puts it below the floor before it shows it again.
    gae->SetActive(false);
  }));
}

void ShowControl::HidePieces() {
  PutAt(*mainPodium, {31.5f, kLow, 0});
  PutAt(*leftTower, {-2.4f, kLow, 10.9f});
  PutAt(*rightTower, {-2.4f, kLow, -10.9f});
  PutAt(*roundStairs, {-48.1f, kLowForTall, 0});
  PutAt(*bigDecor, {66.9f, kLowForTall, 0});
  PutAt(*decorGate, {-34.87f, kLow, 0});
  PutAt(*glassFloor, {0, kLow, 0});
}

void ShowControl::SinkAway(Transform& set, float y, double seconds) {
  RaiseTo(set, y, seconds, WhileThere([this, &set] {
            set.Owner().SetActive(false);
            BeginPause();
          }));
}

void ShowControl::BeginPause() {
  Timer = 40;
  OnTimer = true;
}

// A tween ends with what it moves, and that may outlive the show.
ShowControl::Next ShowControl::WhileThere(Next next) {
  return [show = Ref(this), next = std::move(next)] {
    if (show) next();
  };
}

}  // namespace zevrin::world::venues
