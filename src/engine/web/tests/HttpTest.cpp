/*
 * Checks the value types beneath the HTTP client and server without any network: addresses, forms,
 * headers, status texts and route patterns. Each test hands literal input to one of them and
 * compares the exact outcome, so a change in escaping, order or letter case shows up here. Forms
 * are also decoded again after encoding, which holds both directions to the same rules.
 */
#include "engine/web/Http.h"

#include <gmock/gmock.h>

#include "engine/web/Address.h"
#include "engine/web/Routes.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::Pair;
using testing::StartsWith;

TEST(Address, IsTakenApartAsItGoesOnTheWire) {
  // The space becomes %20 and ë its two UTF-8 octets, while %41 and + stay as they were given, so
  // nothing is escaped twice. The fragment is not sent, and the port follows from the scheme.
  const auto plain = WebAddress::Parse("https://rooms.test/join/Air Test?name=Zoë&x=%41+b#top");
  ASSERT_TRUE(plain);
  EXPECT_EQ(plain->scheme, "https");
  EXPECT_EQ(plain->port, "443");
  EXPECT_EQ(plain->authority, "rooms.test");
  EXPECT_EQ(plain->target, "/join/Air%20Test?name=Zo%C3%AB&x=%41+b");

  // Brackets belong to the authority, where they part the address from the port, but not to the
  // host.
  const auto local = WebAddress::Parse("WS://[::1]:4711");
  ASSERT_TRUE(local);
  EXPECT_EQ(local->scheme, "ws");
  EXPECT_EQ(local->host, "::1");
  EXPECT_EQ(local->authority, "[::1]:4711");
  EXPECT_EQ(local->target, "/");

  for (const auto* malformed :
       {"", "rooms.test", "/path", "http://", "http://a b/", "http://a/\r\nX: y"}) {
    EXPECT_FALSE(WebAddress::Parse(malformed)) << malformed;
  }
}

TEST(WebForm, ComesBackAsItWasEncoded) {
  WebForm form{{"parcels[0]", "a&b=c"}, {"note", ""}, {"note", "ä +\r\n"}};
  form.Add("count", 3);
  const auto plain = form.Encode();
  EXPECT_EQ(plain.body, "parcels%5B0%5D=a%26b%3Dc&note=&note=%C3%A4%20%2B%0D%0A&count=3");
  EXPECT_EQ(WebForm::Decode(plain.contentType, plain.body).Fields(), form.Fields());

  // The length is passed because the content begins with a NUL, at which a plain literal would
  // end. The dashes after a line break resemble a multipart delimiter, which must not split the
  // file.
  form.AddFile("avatar", std::string("\0\r\n--part\r\n\r\n", 13), "me.png", "image/png");
  const auto parts = form.Encode();
  EXPECT_THAT(parts.contentType, StartsWith("multipart/form-data; boundary="));
  EXPECT_EQ(WebForm::Decode(parts.contentType, parts.body).Fields(), form.Fields());
}

TEST(HttpHeaders, KeepTheirOrderWhenOneIsReplaced) {
  HttpHeaders headers{{"Accept", "a"}, {"X-Lang", "en"}};
  headers.Set("accept", "b");
  EXPECT_THAT(std::vector(headers.begin(), headers.end()),
              ElementsAre(Pair("Accept", "b"), Pair("X-Lang", "en")));
}

TEST(Status, HasATextAndAName) {
  EXPECT_EQ(StatusText(401), "Unauthorized");
  EXPECT_EQ(StatusName(503), "ServiceUnavailable");
  EXPECT_EQ(StatusText(555), "");
  EXPECT_EQ(StatusName(555), "555");
}

TEST(Routes, MatchMethodPathOrWholeAddress) {
  struct Case {
    const char* pattern;
    bool fits;
    std::vector<std::string> wildcards;
  };
  const Case cases[] = {
      {"/rooms/Air%20Test/join", true, {}},
      {"POST /rooms/*/join", true, {"Air Test"}},
      {"GET /rooms/*/join", false, {}},
      {"/rooms/*", false, {}},
      {"/rooms/**", true, {"Air Test/join"}},
      {"https://*.test/*/**", true, {"api", "rooms", "Air Test/join"}},
      {"https://api.test/rooms", false, {}},
      {"/Rooms/*/join", false, {}},
  };
  for (const auto& [pattern, fits, wildcards] : cases) {
    // Fits writes the wildcards into the request, so each pattern gets a fresh one. The slash in
    // the query must not count as a further segment.
    HttpRequest request{"POST", "https://api.test/rooms/Air%20Test/join?as=/guest", {}, {}, {}};
    EXPECT_EQ(Fits(pattern, request), fits) << pattern;
    if (!fits) continue;
    EXPECT_EQ(request.wildcards, wildcards) << pattern;
  }
}

}  // namespace
}  // namespace engine
