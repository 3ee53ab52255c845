/*
 * Checks which addresses count as the session's own services, which of them content may be loaded
 * from, and that the bearer token stays with the former. The first test runs a table against a
 * prepared Environment. The second uses two HTTP servers that answer with the Authorization header
 * they were sent, so the text that comes back shows who got the token.
 */
#include "session/Environment.h"

#include <thread>

#include "engine/web/HttpServer.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

TEST_F(SessionTest, AnAddressIsTrustedForWhereItLeadsNotForHowItBegins) {
  auto& services = Environment::Instance().Current();
  services.apiRequestBaseUrl = "https://api.test";
  services.brinElApiURL = "http://partner.test:8080/api/v1/quarrow";
  services.mapBaseUrl = "";
  services.ipLocationUrl = "https://location.test/json/";
  // An entry without a port admits port 81 as well, while one with a port admits just that port:
  // 4711 passes and 4712 doesn't.
  services.mediaHosts = {"models.test", "127.0.0.1:4711"};
  // Scheme, host and port decide, and the path doesn't. Capitals and a written-out 443 change
  // nothing for https, but 444 or plain http makes it another service. What stands before an @ or
  // after a ? is not the host.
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

TEST(Environment, NeitherASceneNorARedirectCarriesTheTokenElsewhere) {
  engine::TestWorld world;
  RegisterSessionTypes();
  engine::HttpServer backend, other;
  const auto tell = [](const engine::HttpRequest& request) {
    return '[' + request.headers.Get("Authorization") + ']';
  };
  engine::HttpResponse away(302);
  away.headers.Set("Location", other.Address() + "/who");
  backend.Answer("/away", away);
  backend.Answer("/who", tell);
  other.Answer("/who", tell);
  Environment::Instance().Current().apiRequestBaseUrl = backend.Address();
  ZevConfig::ZevAuthorizationToken = "token";

  auto& heard = world.Add<Heard>();
  auto& request = world.Add<AbstractZevAPIRequest>();
  request.onSuccess.Add(&heard, &Heard::Hear);
  const auto ask = [&](const engine::HttpServer& server, const std::string& path) {
    heard.lines.clear();
    request.SetBaseURL(server.Address());
    request.SendGetRequest(path);
    // The servers answer in real time, so each turn sleeps a millisecond before it runs a frame.
    // After 60,000 turns, at least a minute, at(0) throws if nothing was heard.
    for (int i = 0; i < 60'000 && heard.lines.empty(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      world.Frames();
    }
    return heard.lines.at(0);
  };
  EXPECT_EQ(ask(backend, "who"), "[Bearer token]");
  EXPECT_EQ(ask(other, "who"), "[]");
  // The request starts at the backend, which gets the token, but the server it is redirected to
  // sees none.
  EXPECT_EQ(ask(backend, "away"), "[]");
}

}  // namespace
}  // namespace zevrin::session
