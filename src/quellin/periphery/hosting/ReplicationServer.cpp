#include "quellin/periphery/hosting/ReplicationServer.h"

#include <system_error>

#include "engine/core/Guard.h"
#include "quellin/foundation/Log.h"

namespace quellin::periphery::hosting {

ReplicationServer::ReplicationServer(std::unique_ptr<NlProcess> nlProcess)
    : logger_(Log::GetLogger<ReplicationServer>()), nlProcess_(std::move(nlProcess)) {
  nlProcess_->OutputDataReceived.Add([this](const auto& line) { Enqueue(line.value_or("")); });
  nlProcess_->Exited.Add([this] { HandleExit(nlProcess_->ExitCode()); });
}

ReplicationServer::ReplicationServer(std::string executable, std::vector<std::string> arguments)
    : logger_(Log::GetLogger<ReplicationServer>()),
      executable_(std::move(executable)),
      arguments_(std::move(arguments)) {}

bool ReplicationServer::Start() {
  if (state_ == State::Running) return true;
  const auto id = state_ == State::Created ? StartProcess() : std::nullopt;
  if (!id) {
    logger_.Error(log::Error::ReplicationServerFailedToStart);
    return false;
  }
  try {
    threadResumer_.emplace(*id, RuntimeSettings::Instance().threadResumer);
  } catch (...) {
    CleanUp();
    throw;
  }
  state_ = State::Running;
  Watch(end_.Token()).Forget();
  return true;
}

/// Answers its id.
std::optional<int> ReplicationServer::StartProcess() {
  if (nlProcess_) {
    if (!nlProcess_->Start()) return {};
    nlProcess_->BeginOutputReadLine();
    return nlProcess_->Id();
  }
  try {
    process_.emplace(executable_, arguments_,
                     ChildProcess::Listeners{
                         .onOutput = [this](std::string_view line) { Enqueue(line); },
                         .onError = [this](std::string_view line) { logger_.Warning(line); }});
    return process_->Id();
  } catch (const std::system_error& failure) {
    logger_.Error(failure.what());
    return {};
  }
}

bool ReplicationServer::Stop(int timeoutMs) {
  if (state_ != State::Running) return true;
  if (nlProcess_) return nlProcess_->Terminate(timeoutMs);
  process_->Kill();
  const auto exitCode = process_->WaitForExit(std::chrono::milliseconds(timeoutMs));
  if (exitCode) HandleExit(*exitCode);
  return exitCode.has_value();
}

engine::Task<> ReplicationServer::Watch(engine::CancelToken ended) {
  for (;;) {
    co_await engine::NextFrame();
    if (ended.IsCancelled()) co_return;
    Look();
  }
}

void ReplicationServer::Look() {
  const auto memory = shared_from_this();  // listeners may let go of the server
  ForwardLog();
  if (!process_) return;
  if (const auto exitCode = process_->WaitForExit({})) HandleExit(*exitCode);
}

void ReplicationServer::Enqueue(std::string_view line) {
  const std::lock_guard lock(mutex_);
  if (!line.empty()) logQueue_.emplace_back(line);
}

/// One by one: a listener that stops the server still gets the rest in order.
void ReplicationServer::ForwardLog() {
  for (std::unique_lock lock(mutex_); !logQueue_.empty(); lock.lock()) {
    const std::string line = std::move(logQueue_.front());
    logQueue_.pop_front();
    lock.unlock();
    engine::Guarded("OnLog", nullptr, [&] { OnLog.Raise(line); });
  }
}

void ReplicationServer::HandleExit(int exitCode) {
  const auto memory = shared_from_this();
  CleanUp();
  ForwardLog();
  engine::Guarded("OnExit", nullptr, [&] { OnExit.Raise(exitCode); });
  OnLog.RemoveAll();
  OnExit.RemoveAll();
}

void ReplicationServer::CleanUp() {
  state_ = State::Ended;
  end_.Cancel();
  threadResumer_.reset();
  process_.reset();
  if (nlProcess_) nlProcess_->Dispose();
}

}  // namespace quellin::periphery::hosting
