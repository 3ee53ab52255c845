#pragma once
#include <boost/describe/class.hpp>
#include <optional>
#include <string>

#include "engine/platform/ChildProcess.h"
#include "engine/scene/Types.h"

namespace zevrin::app {

/// Sees to it that nobody is alone in a world of his own: brings somebody along into each space.
/// That is this program once more, without a window, see Wanderer.
class Company : public engine::Component {
 public:
  std::string name = "Ann";

 protected:
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDestroyed() override { Leave(); }

 private:
  void Come(const std::string& scene);
  void Bring();
  void Remember(const std::string& author, const std::string& line);
  void Leave();

  std::optional<engine::ChildProcess> visitor_;
  std::string scene_, place_;  // where he is, and by which name she finds it
  double cameAt_ = 0;
  bool isAwaited_ = false;  // there, once he has left the last space: no frame waits for that
  int said_ = 0;            // lines, in all spaces
};
BOOST_DESCRIBE_STRUCT(Company, (), (name))

}  // namespace zevrin::app
