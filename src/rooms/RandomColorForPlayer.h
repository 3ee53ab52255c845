#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/math/Color.h"
#include "engine/scene/Event.h"
#include "quellin/sync/QuellinSync.h"

namespace zevrin::rooms {

/// Gives each player a colour of the palette, the same one for everybody who sees him.
class RandomColorForPlayer : public engine::Component {
 public:
  engine::Ref<quellin::sync::QuellinSync> sync;  // none: the nearest from its object upwards
  engine::Event<engine::Color> onColorSet;
  std::vector<engine::Color> colorsPalette{engine::Color()};
  int selectedColorIndex = 0;  // replicated

  /// A new index has arrived.
  void InvokeOnColorSet(const int& oldValue, const int& newValue);

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  engine::Routine Begin();

  bool hasColor_ = false;
};
BOOST_DESCRIBE_STRUCT(RandomColorForPlayer, (),
                      (sync, onColorSet, colorsPalette, selectedColorIndex))

}  // namespace zevrin::rooms
