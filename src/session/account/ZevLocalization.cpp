/*
 * Applies a language by its index in Locales::All(), stores the choice under one preference key,
 * and keeps a row of language buttons in step. A click goes through LocalizationSettingsSelector
 * to the newest ZevLocalization, so one must have been created before the row is. Select does the
 * work as a routine, because the locales may not be ready yet.
 */
#include "session/account/ZevLocalization.h"

#include "engine/core/Console.h"
#include "engine/platform/Locales.h"
#include "engine/platform/Preferences.h"
#include "ui/ClickRelay.h"

namespace zevrin::session::account {

using engine::Locales;

namespace {

constexpr auto kKey = "LocalKey";

}  // namespace

int ZevLocalization::Chosen() {
  return engine::Preferences::Int(kKey);
}

void ZevLocalization::WhenCreated() {
  Instance = this;
  Owner().KeepAcrossScenes();
  ChangeLang(Chosen());
}

engine::Routine ZevLocalization::Select(int id) {
  co_await Locales::WhenReady();
  if (id < 0 || id >= std::ssize(Locales::All())) {
    co_return engine::LogWarning("[ZevLocalization] There is no language " + std::to_string(id),
                                 this);
  }
  engine::Preferences::Set(kKey, id);  // first: whoever hears of the change asks servers in it
  Locales::Select(Locales::All()[static_cast<std::size_t>(id)]);
}

void LocalizationSettingsSelector::WhenCreated() {
  // First, so that the loop numbers the copies and gives them click handlers too.
  AddMissingButtons();
  for (const engine::Transform* child : GetTransform().Children()) {
    const int id = static_cast<int>(gradients_.size());
    // Stored even when the child has none, so that positions in the list stay equal to the ids.
    gradients_.push_back(child->Owner().Get<engine::UIGradient>());
    if (auto* button = child->Owner().Get<engine::Button>()) {
      ui::ClickRelay::Add(*button, this, [this, id] { ChangeLang(id); });
    }
  }
  ChangeLang(ZevLocalization::Chosen());
}

void LocalizationSettingsSelector::AddMissingButtons() {
  const auto& buttons = GetTransform().Children();
  while (!buttons.empty() && buttons.size() < Locales::All().size()) {
    auto& button = Copy(buttons.back()->Owner(), &GetTransform());
    // The list already includes the copy: with three buttons before, size() is 4 and the new one
    // gets language 3.
    button.name = engine::ToUpper(Locales::All()[buttons.size() - 1].code);
    if (auto* label = button.GetDownwards<engine::Label>()) label->text = button.name;
  }
}

void LocalizationSettingsSelector::ChangeLang(int id) {
  ZevLocalization::Instance->ChangeLang(id);
  RefreshColors(id);
}

void LocalizationSettingsSelector::RefreshColors(int id) {
  for (int i = 0; const auto& gradient : gradients_) {
    if (gradient) gradient->SetEnabled(i == id);
    ++i;
  }
}

}  // namespace zevrin::session::account
