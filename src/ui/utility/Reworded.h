#pragma once
#include <map>
#include <string>

#include "engine/scene/Types.h"

namespace zevrin::ui::utility {

/// Says something else in place of some words of what its object's label gets.
class Reworded : public engine::Component {
 public:
  std::map<std::string, std::string> words;

 protected:
  void EachFrameLate() override;

 private:
  std::string written_;
};
BOOST_DESCRIBE_STRUCT(Reworded, (), (words))

}  // namespace zevrin::ui::utility
