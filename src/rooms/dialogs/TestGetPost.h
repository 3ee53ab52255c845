#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::rooms::dialogs {

/// For developers: tries a meetup service on their own machine, and logs what it answers.
class TestGetPost : public engine::Component {
 public:
  std::string path = "http://127.0.0.1:8080/v1/meet";

  /// Reads a person from there.
  void SendRequest() { StartRoutine(Read()); }
  /// Posts a record, always the same one, to "/v1/saveInfo" of the same service.
  void PostDate() { StartRoutine(Post()); }

 private:
  engine::Routine Read();
  engine::Routine Post();
};
BOOST_DESCRIBE_STRUCT(TestGetPost, (), (path, SendRequest, PostDate))

}  // namespace zevrin::rooms::dialogs
