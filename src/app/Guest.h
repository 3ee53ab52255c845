#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::app {

/// Signs in who comes without an account, by making one for him. Whoever was here before is signed
/// in as himself, and whoever signs out gets the form.
class Guest : public engine::Component {
 public:
  inline static std::string Name;  // none: "Guest" and a number

 protected:
  void WhenStarted() override;

 private:
  engine::Routine SignIn();
};
BOOST_DESCRIBE_STRUCT(Guest, (), ())

}  // namespace zevrin::app
