#pragma once
#include <boost/describe/class.hpp>

namespace zevrin::session {

/// What all answers of the backend have in common.
struct BaseZevResponse {
  /// An answer that holds a credential hides this with `true`: it is then never logged.
  static constexpr bool isSecret = false;

  /// An answer whose "no" is what was asked for hides this with `true`. It is a refusal otherwise.
  static constexpr bool isVerdict = false;

  /// Whether the answer says what it was asked for. Hide this where one that doesn't must count as
  /// a failure.
  bool IsComplete() const { return true; }
};

/// An answer with its payload: `using LanguageResponse = ZevResponse<std::string>;`
template <class Data>
struct ZevResponse : BaseZevResponse {
  Data data{};
  BOOST_DESCRIBE_CLASS(ZevResponse, (), (data), (), ())
};

}  // namespace zevrin::session
