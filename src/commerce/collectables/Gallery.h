#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"

// What lists of cards and of boxes do alike.

namespace zevrin::commerce::collectables {

/// Shows copies of a template beside it, and owns them.
class Gallery : public engine::Component {
 public:
  const std::vector<engine::Ref<engine::SceneObject>>& Elements() const { return galleryElements; }

 protected:
  void Clear();
  /// A template without a parent gets its copies beside the gallery.
  engine::SceneObject& AddElement(const engine::SceneObject& original, const std::string& name);

 private:
  std::vector<engine::Ref<engine::SceneObject>> galleryElements;
};

/// Shows a date of the backend in the person's language, moved by the whole hours that his clock is
/// now ahead of UTC. Hides the label when it is no date.
void ShowDate(engine::Label& label, std::string_view utc, std::string_view pattern);

}  // namespace zevrin::commerce::collectables
