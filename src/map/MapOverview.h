#pragma once
#include <vector>

#include "engine/scene/Types.h"
#include "engine/ui/RectTransform.h"

namespace zevrin::map {

/// Beside a ZevMapCamera: lets the land fill the screen as far as panels leave it free. A panel
/// that is narrower than half of the screen may lie over the land's edge.
class MapOverview : public engine::Component {
 public:
  // The land's corners, x and z.
  engine::Vector2 low, high;
  std::vector<engine::Ref<engine::RectTransform>> panels;
  float widest = 560;  // orthographic size; on a phone the land reaches beyond the screen

  /// Done at the start and when the window gets another size.
  void Show();

 protected:
  void EachFrame() override;

 private:
  engine::Rect FreeArea() const;

  engine::Vector2 screen_;
};
BOOST_DESCRIBE_STRUCT(MapOverview, (), (low, high, panels, widest, Show))

}  // namespace zevrin::map
