#pragma once
#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/web/Carrier.h"

namespace engine {

/// Carries transfers out over the network, all at the same time, on a thread of its own. So they go
/// on while the main thread is busy or waits for one of them.
class TransferThread final : public Carrier {
 public:
  /// A transfer without a time limit of its own fails when nothing has moved for so many seconds.
  inline static std::atomic<int> patience = 30;

  static TransferThread& Shared();
  ~TransferThread() override;

  void Start(std::shared_ptr<Transfer> transfer) override;
  void Await(Transfer& transfer) override { transfer.ended.wait(false); }
  void Wake() override;

 private:
  struct Exchange;

  TransferThread();
  void Run();
  void BeginNew();
  void Begin(const std::shared_ptr<Transfer>& transfer);
  void EndFinished();
  void LeaveRoom(const Transfer& transfer);  // for the next one of a space
  void EndAll();

  void* library_;  // its handle
  std::mutex mutex_;
  std::vector<std::shared_ptr<Transfer>> started_;
  std::deque<std::shared_ptr<Transfer>> waiting_;  // of spaces, until others of theirs have ended
  int forSpaces_ = 0;                              // of those that run
  std::map<void*, std::unique_ptr<Exchange>> running_;  // by the library's handle
  std::atomic<bool> stopping_ = false;
  std::thread thread_;
};

}  // namespace engine
