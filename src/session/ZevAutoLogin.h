#pragma once
#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"

namespace zevrin::session {

/// Signs in whoever was signed in last, when the first scene starts. Whether his token is still
/// good shows when the profile comes.
class ZevAutoLogin : public engine::Component {
 public:
  inline static engine::Ref<ZevAutoLogin> instance;

  engine::Event<> OnAutoLoginStarted;
  engine::Ref<engine::SharedFlag> autoLoggedInThisSession;  // set: not again in this run

  void SetAutoLoggedInThisSession(bool done) { autoLoggedInThisSession->Set(done); }
  void SignIn();

  /// Where the store's edition for Windows keeps a token.
  std::string GetFilePath() const;
  /// "", with an error line, when the file is absent or can't be read. Scenes can't call it.
  std::string ReadFileContents(const std::string& path) const;

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(ZevAutoLogin, (),
                      (OnAutoLoginStarted, autoLoggedInThisSession, SetAutoLoggedInThisSession))

}  // namespace zevrin::session
