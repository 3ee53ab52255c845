#pragma once
#include <optional>
#include <vector>

#include "engine/scene/Types.h"
#include "engine/ui/RectTransform.h"

namespace zevrin::map {

/// A piece of the land, between two corners: x and z.
struct LandPart {
  engine::Vector2 low, high;
};
BOOST_DESCRIBE_STRUCT(LandPart, (), (low, high))

/// Beside a ZevMapCamera: shows the whole land, as large as it can be without lying under a panel.
class MapOverview : public engine::Component {
 public:
  std::vector<LandPart> land;
  std::vector<engine::Ref<engine::RectTransform>> panels;

  /// Done at the start and when the window gets another size.
  void Show();

 protected:
  void EachFrameLate() override;

 private:
  std::vector<engine::Rect> Covered() const;

  engine::Vector2 window_;  // in units of the panels' canvas
};
BOOST_DESCRIBE_STRUCT(MapOverview, (), (land, panels, Show))

}  // namespace zevrin::map
