/*
 * Runs rounds of traps: enabling draws a random choice, and a timer resets the chosen traps again
 * and again. activeTraps holds indices into plates and links the two: DrawTraps fills it, and
 * ResetActiveTraps resets the traps in it and disables the others. Moving columns run beside this
 * in a routine of their own.
 */
#include "games/course/TrapFields.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/media/AudioSource.h"
#include "games/course/Traps.h"

namespace zevrin::games::course {

using engine::Random, engine::Ref, engine::SceneObject;

namespace {

/// An index for each row. A row has at least one thing, and ends where the list does.
std::vector<int> DrawOnePerRow(const std::vector<Ref<SceneObject>>& things, int rows, int width) {
  const int count = static_cast<int>(things.size());
  // With 36 things in 9 rows, rows start at 0, 4, 8 and so on. The inner limit avoids a division
  // by zero, the outer one a loop that doesn't advance.
  const int advance = std::max(count / std::max(rows, 1), 1);
  std::vector<int> drawn;
  for (int start = 0; start < count; start += advance) {
    // The width shrinks to what is left: from 8 of 10 things, a width of 4 becomes 2.
    drawn.push_back(start + Random::Range(0, std::clamp(width, 1, count - start)));
  }
  return drawn;
}

TrapPlatform* TrapOf(const Ref<SceneObject>& plate) {
  return plate ? plate->Get<TrapPlatform>() : nullptr;
}

}  // namespace

void TrapRounds::ResetActiveTraps() {
  engine::LogInfo("[LevelController] ResetActiveTraps");
}

void TrapRounds::WhenEnabled() {
  activeTraps.clear();
  Begin();
  ResetActiveTraps();
}

void TrapRounds::EachFrame() {
  timer += static_cast<float>(engine::Clock::Delta());
  if (timer <= resetTrapsTime) return;
  ResetTimer();
  ResetActiveTraps();
}

void TrapRounds::WhenDisabled() {
  // With the list emptied first, the reset finds no trap chosen and a TrapField disables them all.
  activeTraps.clear();
  ResetActiveTraps();
}

void ColumnsController::Begin() {
  StartRoutine(MoveColumns());
}

engine::Routine ColumnsController::MoveColumns() {
  while (true) {
    // The wait comes before both checks, so a round that is skipped still waits and the loop can't
    // spin without pause.
    co_await engine::Delay(Random::Range(0.f, 1.1f));
    if (columns.empty()) continue;
    const Ref<SceneObject> column = columns[Random::Range(0, static_cast<int>(columns.size()))];
    if (!column) continue;
    if (auto* animator = column->Get<engine::Animator>()) animator->SetTrigger("columnAnim1");
    if (auto* source = column->Get<engine::AudioSource>()) source->Play();
  }
}

void TrapField::DrawTraps(int rows, int width) {
  activeTraps = DrawOnePerRow(plates, rows, width);
  for (const int index : activeTraps) {
    if (auto* trap = TrapOf(plates[index])) trap->onTriggered.Add(this, &TrapField::ResetTimer);
  }
}

void TrapField::ResetActiveTraps() {
  TrapRounds::ResetActiveTraps();
  for (int index = 0; index < std::ssize(plates); ++index) {
    auto* trap = TrapOf(plates[index]);
    if (!trap) continue;
    if (std::ranges::count(activeTraps, index) > 0) {
      trap->ResetTrap();
    } else {
      trap->SetEnabled(false);
    }
  }
}

void LevelController::Begin() {
  for (const int index : DrawOnePerRow(rbWalls, 4, 4)) {
    // One wall drawn from each row stops being kinematic, so that physics can move it.
    if (rbWalls[index]) rbWalls[index]->Send("SetIsKinematic", {false});
  }
  DrawTraps(9, 4);
}

}  // namespace zevrin::games::course
