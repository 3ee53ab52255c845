#pragma once
#include "engine/scene/Types.h"
#include "session/Outcome.h"

namespace zevrin::games::race {

/// Asks the backend's race office something on behalf of the player. Log lines begin with the name
/// of the class.
class RaceRequest : public engine::Component {
 protected:
  /// A request to one of its paths, "/start-race".
  static engine::WebRequest Post(const std::string& path, const engine::WebForm& form);
  static engine::WebRequest Get();

  void LogInfo(const std::string& text) const;
  void LogError(const std::string& text) const;
  void LogFailure(const session::Outcome& outcome, const std::string& text) const;
};

}  // namespace zevrin::games::race
