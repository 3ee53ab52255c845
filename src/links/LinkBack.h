#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::links {

/// Lets a page that opens in the browser lead back here: for a while the desktop opens links of the
/// program's scheme with this program. Any page may have such a link, so only one of the type that
/// is waited for counts, only once, and none when the object is no longer active.
class LinkBack : public engine::Component {
 public:
  std::string linkType;

  void Open();

  /// For the process that the desktop starts with a link: leaves it where somebody waits for it.
  /// Returns the exit status.
  static int HandOver(const std::string& place, const std::string& link);
  /// Where this program waits.
  static std::string Place();

 protected:
  void EachFrame() override;
  void WhenDisabled() override { waiting_.reset(); }

 private:
  struct Waiting;
  std::shared_ptr<Waiting> waiting_;
};
BOOST_DESCRIBE_STRUCT(LinkBack, (), (linkType, Open))

}  // namespace zevrin::links
