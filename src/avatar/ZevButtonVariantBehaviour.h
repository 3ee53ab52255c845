#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::avatar {

/// Lets the button on its object be used while the player has one thing of the wardrobe.
class ZevButtonVariantBehaviour : public engine::Component {
 public:
  std::string zevButtonID;  // the thing
  bool isAvailable = false;

  /// It does so by itself when it starts, and when the thing comes or goes.
  void UpdateButton();

 protected:
  void WhenStarted() override;

 private:
  void WhenAdded(const std::string& item) { Follow(item, true); }
  void WhenRemoved(const std::string& item) { Follow(item, false); }
  void Follow(const std::string& item, bool available);
};
BOOST_DESCRIBE_STRUCT(ZevButtonVariantBehaviour, (), (zevButtonID, isAvailable, UpdateButton))

}  // namespace zevrin::avatar
