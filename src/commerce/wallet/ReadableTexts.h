#pragma once
#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::commerce::wallet {

/// Writes the sum that its object's label gets the way in which all are read: "1 250.50 ZVN", in
/// German "1 250,50 ZVN", and keeps it to the last digit. What is no sum stays.
class SumText : public engine::Component {
 public:
  std::string unit = "ZVN";
  engine::Ref<engine::SceneObject> sign;  // while it is there it says the unit

  static std::string Read(const std::string& sum, const std::string& unit);

 protected:
  void WhenEnabled() override { EachFrameLate(); }  // or the screen would open with the raw sum
  void EachFrameLate() override;

 private:
  std::string sum_, written_;  // as the label got it, and as it stands there
  std::string point_;          // of the language that it is written in
};
BOOST_DESCRIBE_STRUCT(SumText, (), (unit, sign))

}  // namespace zevrin::commerce::wallet
