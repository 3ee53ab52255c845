#include "session/Environment.h"

#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

TEST_F(SessionTest, AnAddressIsTrustedForWhereItLeadsNotForHowItBegins) {
  auto& services = Environment::Instance().Current();
  services.apiRequestBaseUrl = "https://api.test";
  services.brinElApiURL = "http://partner.test:8080/api/v1/quarrow";
  services.mapBaseUrl = "";
  services.ipLocationUrl = "https://location.test/json/";
  services.mediaHosts = {"models.test", "127.0.0.1:4711"};
  const struct {
    const char* url;
    bool isOwn, mayLoad;
  } cases[] = {
      {"https://api.test/api/v1/profile", true, true},
      {"HTTPS://Api.Test:443/", true, true},
      {"http://partner.test:8080/other", true, true},
      {"http://api.test/", false, false},
      {"https://api.test:444/", false, false},
      {"https://api.test.evil.test/", false, false},
      {"https://api.test@evil.test/", false, false},
      {"https://evil.test/?https://api.test", false, false},
      {"https://location.test/json/", false, false},
      {"https://models.test/a.glb", false, true},
      {"http://models.test:81/a.glb", false, true},
      {"ftp://models.test/a.glb", false, false},
      {"http://127.0.0.1:4711/a.glb", false, true},
      {"http://127.0.0.1:4712/a.glb", false, false},
      {"/api/v1/profile", false, false},
      {"", false, false},
  };
  for (const auto& [url, isOwn, mayLoad] : cases) {
    EXPECT_EQ(IsOwnService(url), isOwn) << url;
    EXPECT_EQ(MayLoadFrom(url), mayLoad) << url;
  }
}

}  // namespace
}  // namespace zevrin::session
