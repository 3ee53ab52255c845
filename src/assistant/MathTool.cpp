/*
 * Works out arithmetic that comes as text, and writes whole numbers in binary. Evaluate hands the
 * text to Calculation, which computes while it reads: Sum calls Product, Product calls Factor, and
 * Factor returns to Sum for a parenthesis. They all eat from the front of one view, so the text
 * behind it must outlive the Calculation. What can't be read is thrown as std::invalid_argument
 * and ends in Evaluate as an error line and NaN.
 */
#include "assistant/MathTool.h"

#include <charconv>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/text/Culture.h"
#include "engine/text/Texts.h"

namespace zevrin::assistant {
namespace {

/// Works an expression out while it reads it. Throws std::invalid_argument where it can't go on.
class Calculation {
 public:
  explicit Calculation(std::string_view expression) : rest_(expression) {}

  double Result() {
    // Sum stops at the first thing it can't use, so in "2 3" the 3 is left over and an error.
    const double result = Sum(0);
    if (!rest_.empty()) throw std::invalid_argument("An operator is missing");
    return result;
  }

 private:
  static constexpr int kDeepest = 100;  // parentheses and signs within one another

  bool Takes(char sign) {
    // Blanks go even when the sign isn't there; Number needs that, since from_chars skips none.
    rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t\r\n"), rest_.size()));
    if (!rest_.starts_with(sign)) return false;
    rest_.remove_prefix(1);
    return true;
  }

  double Sum(int depth) {
    for (double sum = Product(depth);;) {
      if (Takes('+')) {
        sum += Product(depth);
      } else if (Takes('-')) {
        sum -= Product(depth);
      } else {
        return sum;
      }
    }
  }

  double Product(int depth) {
    for (double product = Factor(depth);;) {
      if (Takes('*')) {
        product *= Factor(depth);
      } else if (Takes('/')) {
        product /= Divisor(depth);
      } else if (Takes('%')) {
        // fmod keeps the sign of the left side: "-7 % 3" gives -1.
        product = std::fmod(product, Divisor(depth));
      } else {
        return product;
      }
    }
  }

  double Divisor(int depth) {
    const double divisor = Factor(depth);
    if (divisor == 0) throw std::invalid_argument("Division by zero");
    return divisor;
  }

  double Factor(int depth) {
    // Bounds the recursion, which would otherwise use up the stack on a long row of "(" or "-".
    if (depth > kDeepest) throw std::invalid_argument("It is nested too deeply");
    if (Takes('-')) return -Factor(depth + 1);
    if (Takes('+')) return Factor(depth + 1);
    if (!Takes('(')) return Number();
    const double inner = Sum(depth + 1);
    if (!Takes(')')) throw std::invalid_argument("A parenthesis is not closed");
    return inner;
  }

  double Number() {
    double number = 0;
    const auto [end, fault] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), number);
    // from_chars takes "inf" and "nan" as well, which are no numbers here.
    if (fault != std::errc() || !std::isfinite(number)) {
      throw std::invalid_argument("A number is missing");
    }
    rest_.remove_prefix(static_cast<std::size_t>(end - rest_.data()));
    return number;
  }

  std::string_view rest_;
};

}  // namespace

std::string MathTool::DecimalToBinary(int input) const {
  // Unsigned, so that negative numbers show their two's complement: -1 gives 32 ones.
  const auto bits = static_cast<std::uint32_t>(input);
  std::string digits;
  for (int place = bits > 0xffff ? 31 : 15; place >= 0; --place) {
    digits += (bits >> place & 1) ? '1' : '0';
    if (place % 4 == 0 && place > 0) digits += ' ';
  }
  return digits;
}

void MathTool::TestDecimalToBinary() const {
  engine::LogInfo(DecimalToBinary(1234));
}

float MathTool::Evaluate(const std::string& expression) const {
  using Limits = std::numeric_limits<float>;
  try {
    const std::string plain = engine::Replace(expression, engine::Culture::Current().point, ".");
    const double result = Calculation(plain).Result();
    // Negated so that NaN fails too; a double beyond float's range can't be cast.
    if (!(std::abs(result) <= Limits::max())) throw std::invalid_argument("It is too large");
    return static_cast<float>(result);
  } catch (const std::invalid_argument& failure) {
    engine::LogError("Error evaluating expression '" + expression + "': " + failure.what());
    return Limits::quiet_NaN();
  }
}

}  // namespace zevrin::assistant
