#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/web/WebForm.h"

namespace engine {

class FilePart;

/// The headers of a request or an answer, in order. The letter case of names does not count.
class HttpHeaders {
 public:
  using Header = std::pair<std::string, std::string>;

  HttpHeaders() = default;
  HttpHeaders(std::initializer_list<Header> headers) : headers_(headers) {}

  /// Replaces the value of a header that is there already, in its place.
  void Set(std::string_view name, std::string_view value);
  void Add(std::string_view name, std::string_view value);

  /// The first value under a name, or an empty text.
  std::string Get(std::string_view name) const;

  /// False when a name or a value would break out of its line.
  bool AreSound() const;

  auto begin() const { return headers_.begin(); }
  auto end() const { return headers_.end(); }

 private:
  std::vector<Header> headers_;
};

struct HttpRequest {
  std::string method;
  std::string address;  // as its sender gave it; a server sees path and query alone
  HttpHeaders headers;
  std::string body;
  std::vector<std::string> wildcards;  // what the stars of the route stand for, unescaped

  std::string_view Path() const;  // still escaped
  WebForm Query() const;
  WebForm Form() const { return WebForm::Decode(headers.Get("Content-Type"), body); }
};

struct HttpResponse {
  int status = 200;
  HttpHeaders headers;
  std::string body;
  std::shared_ptr<const FilePart> file;  // takes the place of the body
  std::optional<std::size_t> cutAfter;   // hangs up after so many octets of the body
  /// Makes the answer, where that takes long. A server does it on another thread, and answers
  /// others meanwhile.
  std::function<HttpResponse()> later;

  HttpResponse() = default;
  HttpResponse(int status, std::string body = {}) : status(status), body(std::move(body)) {}
  HttpResponse(std::string body) : body(std::move(body)) {}
  HttpResponse(const char* body) : body(body) {}
  HttpResponse(int status, std::shared_ptr<const FilePart> file)
      : status(status), file(std::move(file)) {}

  /// No answer at all: the connection ends.
  static HttpResponse HangUp() { return 0; }

  /// Of what is sent.
  std::uint64_t Size() const;
  /// At most so many octets of it from there on.
  std::string Part(std::uint64_t from, std::size_t most) const;
};

using HttpHandler = std::function<HttpResponse(const HttpRequest&)>;

/// What a handler answers: status 500 when it throws, which the console is told.
HttpResponse Respond(const HttpHandler& handler, const HttpRequest& request);
/// The answer itself, once it has been made, if that is for later.
HttpResponse Made(HttpResponse response, const HttpRequest& request);

/// "Not Found" for 404; empty for an unknown status.
std::string StatusText(int status);

/// "NotFound" for 404; the number for an unknown status.
std::string StatusName(int status);

}  // namespace engine
