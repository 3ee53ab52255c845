/*
 * Makes and removes the copies that a gallery shows, and writes dates in local time. AddElement
 * records each copy, and Clear removes what was recorded.
 */
#include "commerce/collectables/Gallery.h"

#include "commerce/Rows.h"
#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "ui/AppUIHelper.h"

namespace zevrin::commerce::collectables {

void Gallery::Clear() {
  // The exchange empties the member before the first row goes, so Elements() doesn't list rows
  // that are being removed. A copy that is already gone is skipped.
  for (const auto& element : std::exchange(galleryElements, {})) {
    if (element) RemoveRow(*element);
  }
}

engine::SceneObject& Gallery::AddElement(const engine::SceneObject& original,
                                         const std::string& name) {
  const auto& place = original.GetTransform();
  auto& element = place.Parent() ? engine::Copy(original, place.Parent())
                                 : engine::Copy(original, place.Position(), place.Rotation(),
                                                GetTransform().Parent());
  element.name = name;
  galleryElements.emplace_back(&element);
  // The copy of a hidden template is hidden too, so it has to be switched on, once it has its name
  // and is listed.
  element.SetActive(true);
  return element;
}

void ShowDate(engine::Label& label, std::string_view utc, std::string_view pattern) {
  auto date = engine::ParseAnyDate(utc, engine::Culture::Invariant());
  label.Owner().SetActive(date.has_value());
  if (!date) return;
  if (date->Kind() == engine::DateKind::Local) date = date->ToUtc();  // it named a zone
  const engine::DateTime now(engine::Clock::Utc());
  // The offset is that of this moment, not of the date shown. Three hours ahead of UTC, 21:30
  // becomes 0:30 on the next day.
  const auto ahead = std::chrono::duration_cast<std::chrono::hours>(now.ToLocal() - now);
  label.text = engine::FormatDate(*date + ahead, pattern,
                                  engine::Culture::Of(ui::AppUIHelper::GetLocaleByEnum()));
}

}  // namespace zevrin::commerce::collectables
