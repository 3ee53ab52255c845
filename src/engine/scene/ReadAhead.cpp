#include "engine/scene/ReadAhead.h"

#include <malloc.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <utility>
#include <vector>

#include "engine/core/Guard.h"
#include "engine/core/SpareStack.h"
#include "engine/loop/Allowance.h"
#include "engine/loop/Background.h"
#include "engine/platform/Rescue.h"
#include "engine/scene/Reading.h"

namespace engine {
namespace {

using SteadyClock = std::chrono::steady_clock;

std::map<std::string, ReadAhead::Reader>& Readers() {
  static auto* readers = new std::map<std::string, ReadAhead::Reader>;
  return *readers;
}

struct File {
  const ReadAhead::Reader* read;
  ReadAhead::Content content;
  std::exception_ptr failure;
};
using Files = std::multimap<std::filesystem::path, File>;  // a file can have several keys

struct Named {
  std::vector<std::string> templates, assets;
};

void FindNamed(const Json& json, Named& named) {
  for (const auto& [name, value] : json.Members()) {
    const bool isOriginal = name == "template" && !value.Text().starts_with('@');
    isOriginal ? named.templates.push_back(value.Text()) : FindNamed(value, named);
  }
  for (const Json& item : json.Items()) FindNamed(item, named);
  const auto* text = json.As<std::string>();
  if (text && text->starts_with('@')) named.assets.push_back(text->substr(1, text->find('#') - 1));
}

/// Whoever needs the file will tell what is wrong with it.
Named NamedBy(const std::filesystem::path& file, std::uintmax_t& left) {
  Named named;
  std::error_code missing;
  const auto size = std::filesystem::file_size(file, missing);
  if (missing || size > left) return named;
  left -= size;
  try {
    FindNamed(Assets::ReadJson(file), named);
  } catch (const std::runtime_error&) {
  }
  return named;
}

}  // namespace

/// What the opening shares with the threads that read for it.
struct ReadAhead::State {
  const std::string scene;
  const Assets::Finder find;
  std::atomic<bool> isGivenUp = false;
  std::atomic<int> threads = 1;

  // Complete before there is a second thread.
  Files files;
  std::vector<Files::value_type*> inOrder;

  std::mutex mutex;
  std::size_t begun = 0, ended = 0;
  SteadyClock::time_point lastEnd = SteadyClock::now();
  std::size_t octets = 0;

  void FindAll(std::set<std::string> known);
  bool Add(const std::string& key);
  void ReadInTurn();
  void Read(Files::value_type& file);
};

/// In the order in which the scene will need them.
void ReadAhead::State::FindAll(std::set<std::string> known) {
  const std::string folder = FolderOfSpace(scene) + '/';
  std::vector<std::string> next{scene};  // the last one first
  std::uintmax_t left = 32 << 20;        // octets of all scenes and templates
  while (!next.empty() && !isGivenUp) {
    const std::string key = std::move(next.back());
    next.pop_back();
    if (!key.starts_with(folder) || !known.insert(key).second || Add(key)) continue;
    const Named named = NamedBy(find(key + ".json"), left);
    next.insert(next.end(), named.assets.rbegin(), named.assets.rend());
    next.insert(next.end(), named.templates.rbegin(), named.templates.rend());
  }
}

bool ReadAhead::State::Add(const std::string& key) {
  for (const auto& [ending, reader] : Readers()) {
    const auto path = find(key + ending);
    if (path.empty()) continue;
    inOrder.push_back(&*files.emplace(path, File{&reader, {}, nullptr}));
    return true;
  }
  return false;
}

void ReadAhead::State::ReadInTurn() {
  constexpr double kSeconds = 240;  // a good computer takes a tenth of that for the most there is
  const Allowance allowance(kSeconds);
  Allowance::EndWith(&isGivenUp);
  std::unique_lock lock(mutex);
  while (begun < inOrder.size() && !isGivenUp) {
    auto& file = *inOrder[begun++];
    lock.unlock();
    Read(file);
    lock.lock();
    ++ended;
    lastEnd = SteadyClock::now();
  }
  Allowance::EndWith(nullptr);
}

void ReadAhead::State::Read(Files::value_type& file) {
  constexpr std::size_t kMost = std::size_t{2} << 30;  // as Assets::CheckRoom() has it
  auto& [path, into] = file;
  try {
    Allowance::Check();
    ReadAhead::Content content = (*into.read)(path);
    const std::lock_guard lock(mutex);
    if (octets + content.octets > kMost) content.make = nullptr;
    if (content.make) octets += content.octets;
    into.content = std::move(content);
  } catch (...) {
    into.failure = std::current_exception();
  }
}

/// As people are told.
static std::string NameOf(const std::string& scene) {
  return FolderOfSpace(scene) + scene.substr(scene.rfind('/'));
}

// Not one of those in the background: what the present space has asked for there keeps nobody from
// going on.
static void StartThread(const std::string& scene, std::function<void()> work) {
  if (Background::IsInPlace()) return work();
  try {
    std::thread([=] {
      MakeSpareStack();
      Rescue::SetSceneOfThread(NameOf(scene));
      work();
    }).detach();
  } catch (const std::system_error&) {  // there can be no more threads now
    work();
  }
}

/// As far as the first one that has files. The turn ends with all that reads.
void ReadAhead::Begin(const States& scenes, const std::shared_ptr<void>& turn) {
  StartThread(scenes.front()->scene, [scenes, turn, known = LoadedKeys()] {
    // The last space's pictures have left gaps, which new ones don't fit into.
    if (!turn) malloc_trim(0);
    constexpr std::size_t kAtOnce = 4;
    for (const auto& state : scenes) {
      Guarded("Reading ahead", nullptr, [&] { state->FindAll(known); });
      const std::size_t threads = std::min(kAtOnce, state->inOrder.size());
      state->threads = static_cast<int>(threads);
      for (std::size_t i = 0; i < threads; ++i) {
        StartThread(state->scene, [state, turn] {
          state->ReadInTurn();
          --state->threads;
        });
      }
      if (threads > 0) return;
    }
  });
}

ReadAhead::States& ReadAhead::Added() {
  static auto* added = new States;
  return *added;
}

static const ReadAhead* next = nullptr;  // where the person goes

static void ForgetNext() {
  next = nullptr;
  Rescue::SetNextScene("");
}

void ReadAhead::GoOn() {
  if (next && next->IsDone()) ForgetNext();  // it may be held for long
  static std::weak_ptr<void> last;
  if (!last.expired()) return;
  std::erase_if(Added(), [](const auto& each) { return each->isGivenUp.load(); });
  // What has ended just now opens in the next frame, and has what the others may need.
  const auto ended = std::erase_if(Added(), [](const auto& each) { return each->threads == 0; });
  if (ended > 0 || Added().empty()) return;
  const auto turn = std::make_shared<int>();
  last = turn;
  Begin(Added(), turn);
}

ReadAhead::ReadAhead(std::string scene, LoadMode mode, Assets::Finder find)
    : state_(new State{.scene = std::move(scene), .find = std::move(find)}) {
  if (mode == LoadMode::Single) {
    next = this;
    Rescue::SetNextScene(NameOf(state_->scene));
    Begin({state_}, nullptr);
  } else {
    Added().push_back(state_);
    GoOn();
  }
}

ReadAhead::~ReadAhead() {
  state_->isGivenUp = true;
  if (next == this) ForgetNext();
}

bool ReadAhead::IsDone() const {
  return state_->threads == 0;
}

/// Nobody knows how far a file is that is being read, so it counts by its time.
float ReadAhead::Progress() const {
  constexpr double kUsual = 5;  // seconds
  if (IsDone()) return 1;
  const std::lock_guard lock(state_->mutex);
  if (state_->begun == 0) return 0;
  const std::chrono::duration<double> time = SteadyClock::now() - state_->lastEnd;
  const double share = time.count() / (time.count() + kUsual);
  return static_cast<float>((state_->ended + share) / (state_->inOrder.size() + 1));
}

static ReadAhead* inUse = nullptr;

ReadAhead::Use::Use(std::unique_ptr<ReadAhead> ahead) : ahead_(std::move(ahead)) {
  inUse = ahead_.get();
}
ReadAhead::Use::~Use() {
  inUse = nullptr;
}

void ReadAhead::AddReader(std::string ending, Reader reader) {
  Assets::AddLoader(ending, [reader](const std::filesystem::path& file) {
    Asset* made = Make(file);
    return made ? made : reader(file).make();
  });
  Readers()[std::move(ending)] = std::move(reader);
}

/// None if the file wasn't read. What was wrong with it is told each time.
Asset* ReadAhead::Make(const std::filesystem::path& path) {
  if (!inUse) return nullptr;
  Files& files = inUse->state_->files;
  const auto found = files.find(path);
  if (found == files.end()) return nullptr;
  auto& [read, content, failure] = found->second;
  if (failure) std::rethrow_exception(failure);
  try {
    Assets::CheckRoom(content.octets);
    Asset* made = content.make ? std::exchange(content.make, {})() : nullptr;
    files.erase(found);
    return made;
  } catch (...) {
    content = {};
    failure = std::current_exception();
    throw;
  }
}

}  // namespace engine
