#include "quellin/periphery/hosting/NlProcess.h"

#include <algorithm>
#include <filesystem>

#include "engine/core/Guard.h"
#include "engine/platform/Processes.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/ChildProcess.h"
#include "quellin/foundation/Log.h"

namespace quellin::periphery::hosting {

NlProcessStartupInfo::NlProcessStartupInfo(std::string executablePath, std::string_view arguments)
    : executablePath(std::move(executablePath)), arguments(SplitArguments(arguments)) {}

std::string NlProcessStartupInfo::ToString() const {
  std::string text = executablePath;
  for (const auto& argument : arguments) text += " " + argument;
  text += " ENV: ";
  for (const auto& [name, value] : environmentVariables) text += TextOf(name, "=", value, " ");
  return text;
}

NlProcess::NlProcess(NlProcessStartupInfo startupInfo)
    : startupInfo_(std::move(startupInfo)), logger_(Log::GetLogger<NlProcess>()) {}

bool NlProcess::Start() {
  if (process_ || disposal_.Token().IsCancelled()) return false;
  const std::string& path = startupInfo_.executablePath;
  try {
    process_.emplace(engine::ChildProcess::Start{.program = path,
                                                 .arguments = startupInfo_.arguments,
                                                 .environment = startupInfo_.environmentVariables,
                                                 .readsOutput = true});
  } catch (const std::runtime_error& failure) {
    std::error_code ignored;
    logger_.Error(log::Error::NlFailedToStartProcess,
                  {{"error", failure},
                   {"executable", path},
                   {"found", std::filesystem::exists(path, ignored)}});
    return false;
  }
  id_ = process_->Id();
  Watch(disposal_.Token()).Forget();
  return true;
}

void NlProcess::BeginOutputReadLine() {
  if (output_ == Output::Unread) output_ = Output::Reading;
}

bool NlProcess::Terminate(int timeoutMs) {
  if (!process_) return true;
  process_->Stop();
  const bool hasEnded = process_->ExitCode(timeoutMs / 1000.0).has_value();
  if (hasEnded) Look();
  return hasEnded;
}

void NlProcess::Dispose() {
  disposal_.Cancel();
  if (process_) process_->Kill();
  process_.reset();
}

engine::Task<> NlProcess::Watch(engine::CancelToken disposed) {
  for (;;) {
    co_await engine::NextFrame();
    if (disposed.IsCancelled() || HasExited()) co_return;
    Look();
  }
}

void NlProcess::Look() {
  if (HasExited()) return;
  // Asked before reading: then all that it has written is in the pipe.
  exitCode_ = process_->ExitCode();
  const bool tellsExit = HasExited() && startupInfo_.raiseOnExit;
  const engine::CancelToken disposed = disposal_.Token();
  for (const auto& line : ReadLines()) {
    engine::Guarded("OutputDataReceived", nullptr, [&] { OutputDataReceived.Raise(line); });
    if (disposed.IsCancelled()) return;
  }
  if (tellsExit) Exited.Raise();
}

std::vector<std::optional<std::string>> NlProcess::ReadLines() {
  if (output_ != Output::Reading) return {};
  const auto piece = process_->ReadOutput();
  const auto& complete = lineSplitter_.Append(piece.value_or(""));
  std::vector<std::optional<std::string>> lines(complete.begin(), complete.end());
  if (piece && !HasExited()) return lines;
  output_ = Output::Ended;
  if (auto rest = lineSplitter_.Flush(); !rest.empty()) lines.push_back(std::move(rest));
  lines.push_back(std::nullopt);
  return lines;
}

bool NlProcess::IsProcessAlreadyRunning() const {
  std::error_code missing;
  const std::string path = std::filesystem::canonical(startupInfo_.executablePath, missing);
  return !missing && std::ranges::any_of(engine::Processes::All(), [&](const auto& other) {
    return other.id != id_ && engine::EqualIgnoringCase(other.program, path);
  });
}

}  // namespace quellin::periphery::hosting
