#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/web/HttpServer.h"
#include "local/backend/BackendData.h"

namespace zevrin::local {

/// Visitors' e-mail addresses end so. Whoever registers such a one again gets the account it has.
inline constexpr std::string_view kVisitorsHome = "@visitors.zevrin.example";

/// How a path of the backend says no.
struct Refusal : std::runtime_error {
  Refusal(int status, const std::string& message) : std::runtime_error(message), status(status) {}
  int status;
};

/// Stands in for the application's backend on this machine. Each of its paths is a function that
/// works on plain data and returns what the answer's "data" holds, or throws a Refusal:
///
///   Json GetBalance(BackendData&, Person& self, const HttpRequest&) { return self.balance; }
///
///   backend.AnswerMembers("GET /api/v1/user/balance", GetBalance);
///
/// What the data is after a request is kept in a file, for the next start. Several backends may
/// share that file.
class Backend {
 public:
  using Path = std::function<engine::Json(BackendData&, const engine::HttpRequest&)>;
  using RawPath = std::function<engine::HttpResponse(BackendData&, const engine::HttpRequest&)>;
  using MemberPath = std::function<engine::Json(BackendData&, Person&, const engine::HttpRequest&)>;

  /// Port 0 takes a free one; "0.0.0.0" can be reached from other machines.
  explicit Backend(std::filesystem::path file, std::uint16_t port = 0,
                   const std::string& host = "127.0.0.1");
  ~Backend();

  std::string Address() const { return server_.Address(); }
  std::uint16_t Port() const { return server_.Port(); }

  void Answer(std::string_view pattern, Path path);
  /// With an answer of the function's own making.
  void AnswerRaw(std::string_view pattern, RawPath path);
  /// Only for people who have signed in.
  void AnswerMembers(std::string_view pattern, MemberPath path);

  /// Lists the spaces of this world, each as its space.json describes it. Whichever of them has a
  /// "room_rental_price" can be rented for so many ZVN an hour.
  using Spaces = std::function<engine::Json()>;
  void OfferSpaces(Spaces spaces);

  /// Whoever asks meanwhile gets his answer when that is over.
  void SetPaused(bool isPaused) { server_.SetPaused(isPaused); }

  engine::HttpResponse Respond(const engine::HttpRequest& request) const {
    return server_.Respond(request);
  }

  /// Looks into the data, or changes it, between two requests.
  void Change(const std::function<void(BackendData&)>& change);

 private:
  struct State;
  std::shared_ptr<State> state_;
  engine::HttpServer server_;
};

}  // namespace zevrin::local
