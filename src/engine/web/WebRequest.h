#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "engine/loop/Task.h"
#include "engine/web/Transfer.h"

namespace engine {

/// A request over HTTP or HTTPS and, once it is done, its answer. All copies mean the same request.
/// It is done exactly once and never throws: how it went is its result. Nothing is tried again, and
/// it goes on to its end when nobody keeps it any more. Main thread only.
///
///   WebRequest request("GET", address);
///   request.Send();
///   co_await request.Completion();  // or look at IsDone() once a frame
///   if (request.Result() == WebResult::Success) Show(request.Body());
class WebRequest {
 public:
  WebRequest(std::string method, std::string address);
  WebRequest(std::string method, std::string address, const WebForm& form);

  /// What to ask for; only before it is sent.
  void SetMethod(std::string method);
  void SetHeader(std::string_view name, std::string_view value);  // replaces one of the same name
  void SetBody(std::string body, std::string_view contentType = {});
  void SetForm(const WebForm& form);
  void SetTimeout(double seconds);            // none unless set
  void SetMaximumSize(std::uint64_t octets);  // of the answer's body; 64 MiB unless set
  /// Into a file instead of Body(). It appears only when it is whole, and has that SHA-256 (in
  /// hexadecimal digits) if one is given. The last part of the disk stays free.
  void SaveTo(std::filesystem::path file, std::string sha256 = {});

  const std::string& Method() const;
  const std::string& Address() const;
  bool IsSigned() const;  // says who asks

  void Send();

  /// Ends with the request; cancelled by Abort().
  Task<> Completion() const;

  /// Blocks until this one request is done, while the rest of the program stands still.
  void Await();

  /// Ends it at once as a connection error, unless it is done.
  void Abort();

  bool IsDone() const;
  float Progress() const;                // of the answer, 0 to 1
  std::uint64_t ReceivedOctets() const;  // up to now

  WebResult Result() const;
  bool WasSent() const;  // if not, it has certainly changed nothing
  int Status() const;    // 404 and the like; 0 without an answer
  /// Empty after a success, the status line after an HTTP error: "HTTP/1.1 404 Not Found".
  const std::string& Error() const;
  /// Also after an HTTP error.
  const std::string& Body() const;
  std::string Header(std::string_view name) const;

  friend bool operator==(const WebRequest&, const WebRequest&) = default;

 private:
  struct State;
  std::shared_ptr<State> state_;
};

}  // namespace engine
