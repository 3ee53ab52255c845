#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::assistant {

/// Tools that do the assistant's sums.
class MathTool : public engine::Component {
 public:
  /// "0000 0000 0000 0101" for 5. What doesn't fit into 16 digits gets all 32.
  std::string DecimalToBinary(int input) const;
  void TestDecimalToBinary() const;

  /// Numbers as the person writes them or with a point, + - * / % and parentheses. NaN, and an
  /// error line, for anything else.
  float Evaluate(const std::string& expression) const;
};
BOOST_DESCRIBE_STRUCT(MathTool, (), (TestDecimalToBinary))

}  // namespace zevrin::assistant
