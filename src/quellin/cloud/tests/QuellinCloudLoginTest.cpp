#include "quellin/cloud/QuellinCloudLogin.h"

#include <gmock/gmock.h>

#include "engine/scene/Types.h"
#include "quellin/cloud/CloudTypes.h"
#include "quellin/cloud/tests/CloudWorld.h"

namespace quellin::cloud {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Notes what the login tells.
struct Listener : engine::Component {
  void Succeed() { heard.push_back("logged in"); }
  void Fail(std::string text) { heard.push_back(text); }
  std::vector<std::string> heard;
};

struct QuellinCloudLoginTest : testing::Test {
  QuellinCloudLoginTest() {
    RegisterCloudTypes();
    engine::Types::Add<Listener>();
    auto& object = engine::SceneObject::Make("Login");
    object.SetActive(false);
    login = &object.Add<QuellinCloudLogin>();
    listener = &object.Add<Listener>();
    login->OnLoggedIn.Add(listener, &Listener::Succeed);
    login->OnLoginFailed.Add(listener, &Listener::Fail);
  }

  CloudWorld world;
  QuellinCloudLogin* login;
  Listener* listener;
};

TEST_F(QuellinCloudLoginTest, LogsInWhenItsObjectAppearsAndOutWhenItGoes) {
  login->Owner().SetActive(true);
  ASSERT_TRUE(world.Live([&] { return !listener->heard.empty(); }));
  EXPECT_THAT(listener->heard, ElementsAre("logged in"));
  EXPECT_EQ(PlayerAccount::Main(), login->Services()->Auth().GetPlayerAccount());
  login->LogIn();
  EXPECT_TRUE(login->IsLoggedIn()) << "with the same credentials nothing happens";
  engine::DestroyNow(&login->Owner());
  EXPECT_THAT(PlayerAccount::All(), IsEmpty());
}

TEST_F(QuellinCloudLoginTest, OnlyTheLastLoginCounts) {
  login->login = LoginType::Password;
  login->autoSignup = false;
  login->username = "ada";
  login->password = "wrong";
  login->Owner().SetActive(true);
  login->SetPassword("wrong, too");
  login->LogIn();
  ASSERT_TRUE(world.Live([&] { return !listener->heard.empty(); }));
  EXPECT_THAT(listener->heard, ElementsAre(HasSubstr("invalid username and password")));

  login->autoSignup = true;
  login->LogIn();
  ASSERT_TRUE(world.Live([&] { return listener->heard.size() == 2; }));
  EXPECT_EQ(listener->heard.back(), "logged in") << "after the cloud was asked too often";
}

TEST_F(QuellinCloudLoginTest, SeesWhatIsWrongWithCredentials) {
  EXPECT_THAT(login->Validate(), IsEmpty());
  login->login = LoginType::Password;
  EXPECT_THAT(login->Validate(),
              ElementsAre("The username can not be empty.", "The password can not be empty."));
  login->password = "x";
  for (const auto* name : {"a", "0-_z", "a234567890123456789012345678901234567890"}) {
    login->username = name;
    EXPECT_THAT(login->Validate(), IsEmpty()) << name;
  }
  for (const auto* name : {"A", "-a", "a b", "a\n", "ä"}) {
    login->username = name;
    EXPECT_THAT(login->Validate(), ElementsAre(HasSubstr("lower-case letters"))) << name;
  }
  login->username = std::string(41, 'a');
  EXPECT_THAT(login->Validate(), ElementsAre("The username must be at most 40 characters long."));
}

}  // namespace
}  // namespace quellin::cloud
