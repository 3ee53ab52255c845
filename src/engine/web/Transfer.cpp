/*
 * Gathers the answer to a web request, in memory or in a file, and reports its end once.
 * BeginAnswer() starts an answer, Receive() takes its body part by part, and Finish() or Fail()
 * closes it through End(). A file grows under an unfinished name and gets its real one only in
 * KeepFile(), so a broken download never replaces an older file. A refusal is kept in refusal_
 * until Fail() reports it.
 */
#include "engine/web/Transfer.h"

#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>

#include "engine/loop/MainThread.h"
#include "engine/text/Encoding.h"
#include "engine/web/DiskRoom.h"

namespace engine {
namespace {

constexpr int kFirstError = 400;

// Beside the file that it becomes, and apart from those of other programs.
std::filesystem::path UnfinishedName(std::filesystem::path file) {
  static std::atomic<int> count = 0;
  return file += "." + std::to_string(getpid()) + "-" + std::to_string(++count) + ".part";
}

}  // namespace

Transfer::~Transfer() {
  DropFile();
}

// Comes again for each further answer, as after a redirect, and drops the headers and body of the
// one before.
void Transfer::BeginAnswer(int status) {
  answer = HttpResponse(status);
  received = 0;
}

bool Transfer::Receive(std::string_view part) {
  received += part.size();
  if (received > maximumSize) {
    return Refuse("The answer is longer than " + std::to_string(maximumSize) + " bytes");
  }
  // The body of an error stays in memory even if a file is wanted, so it can be read and doesn't
  // end up in that file.
  if (!file.empty() && answer.status < kFirstError) return Store(part);
  answer.body += part;
  return true;
}

bool Transfer::Store(std::string_view part) {
  constexpr std::uint64_t kStep = 64 << 10;  // some disks are slow to say what is free
  if (unfinished_.empty()) {
    std::error_code ignored;  // opening fails then
    std::filesystem::create_directories(file.parent_path(), ignored);
    unfinished_ = UnfinishedName(file);
    stream_.open(unfinished_, std::ios::binary);
    if (!sha256.empty()) digest_.emplace();
  }
  stored_ += part.size();
  // The first octets always lead to a look at the disk, as looksAt_ starts at 0. After a first
  // part of 16 KiB the next look comes once more than 80 KiB are stored.
  if (stored_ > looksAt_) {
    if (!DiskRoom::Has(file.parent_path(), part.size(), toLeave)) return Refuse(DiskRoom::kNone);
    looksAt_ = stored_ + kStep;
  }
  stream_.write(part.data(), static_cast<std::streamsize>(part.size()));
  if (digest_) digest_->Add(part);
  return stream_.good() || RefuseToWrite();
}

bool Transfer::Refuse(std::string reason) {
  refusal_ = std::move(reason);
  return false;
}

bool Transfer::RefuseToWrite() {
  return Refuse(std::string("The file cannot be written: ") + std::strerror(errno));
}

void Transfer::Finish() {
  if (answer.status >= kFirstError) {
    auto line = "HTTP/1.1 " + std::to_string(answer.status);
    if (const auto text = StatusText(answer.status); !text.empty()) line += ' ' + text;
    return End(WebResult::ProtocolError, line);
  }
  // Whatever makes KeepFile() fail has set refusal_, which Fail() prefers to the empty text given
  // here.
  if (!file.empty() && !KeepFile()) return Fail(WebResult::DataProcessingError, {});
  End(WebResult::Success, {});
}

void Transfer::Fail(WebResult kind, std::string text) {
  answer.body.clear();  // nobody shall take a part for the whole
  // A refusal is the real cause; the text passed in may only say that the transfer was broken off.
  if (refusal_.empty()) {
    End(kind, std::move(text));
  } else {
    End(WebResult::DataProcessingError, std::move(refusal_));
  }
}

bool Transfer::KeepFile() {
  if (!Store({})) return false;  // an empty answer makes an empty file
  if (digest_ && ToHex(digest_->Finish()) != sha256) {
    return Refuse("The file is not the one that was announced");
  }
  // Closing writes out what is still buffered, so a full disk shows before the file gets its name.
  stream_.close();
  if (!stream_ || std::rename(unfinished_.c_str(), file.c_str()) != 0) return RefuseToWrite();
  // DropFile(), which End() calls next, would otherwise look for a file to remove.
  unfinished_.clear();
  return true;
}

void Transfer::DropFile() {
  if (unfinished_.empty()) return;
  stream_.close();
  std::error_code ignored;
  std::filesystem::remove(unfinished_, ignored);
  unfinished_.clear();
}

void Transfer::End(WebResult kind, std::string text) {
  DropFile();
  result = kind;
  error = std::move(text);
  // What the main thread keeps in this call must not be released on this one.
  auto call = std::exchange(whenEnded, nullptr);
  // Set after result and error, so whoever sees it can read both.
  ended = true;
  ended.notify_all();
  if (MainThread::IsCurrent()) return call();
  MainThread::Post(std::move(call));
}

}  // namespace engine
