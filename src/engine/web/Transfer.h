#pragma once
#include <atomic>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/text/Enumeration.h"
#include "engine/text/Hash.h"
#include "engine/web/Http.h"

namespace engine {

/// Whether a web request has ended, and how.
enum class WebResult { InProgress, Success, ConnectionError, ProtocolError, DataProcessingError };
BOOST_DESCRIBE_ENUM(WebResult, InProgress, Success, ConnectionError, ProtocolError,
                    DataProcessingError)

/// A web request on its way: what is wanted, and what has come back so far. Whoever carries it out
/// reports to it from one thread, while the main thread looks on.
class Transfer {
 public:
  Transfer() = default;
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;
  ~Transfer();

  // Settled before the start.
  HttpRequest request;
  double timeout = 0;                    // seconds; 0 for none
  std::uint64_t maximumSize = 64 << 20;  // of the answer's body
  std::filesystem::path file;            // where the body of a good answer goes, if anywhere
  std::uint64_t toLeave = 0;             // octets of its disk, see DiskRoom
  std::string sha256;                    // that the file must have, if anybody knows it
  bool isForSpace = false;               // a space reads this: it has only so many at a time
  std::function<void()> whenEnded;       // called once, on the main thread

  // For everybody.
  std::atomic<bool> unwanted = false;
  std::atomic<std::uint64_t> received = 0, expected = 0;  // octets of the body
  std::atomic<bool> ended = false;

  // What came of it, once it has ended.
  WebResult result = WebResult::InProgress;
  std::string error;
  bool wasSent = true;  // if not, nobody can have heard of it
  HttpResponse answer = HttpResponse::HangUp();

  // For whoever carries it out.
  void BeginAnswer(int status);
  bool Receive(std::string_view part);  // of the body; false when no more can be taken
  bool Refuse(std::string reason);      // to take more of it: false
  void Finish();
  void Fail(WebResult result, std::string error);

 private:
  bool RefuseToWrite();
  bool Store(std::string_view part);
  bool KeepFile();
  void DropFile();
  void End(WebResult result, std::string error);

  std::string refusal_;  // why no more could be taken
  std::filesystem::path unfinished_;
  std::ofstream stream_;
  std::uint64_t stored_ = 0, looksAt_ = 0;  // for room on the disk
  std::optional<Sha256Digest> digest_;
};

}  // namespace engine
