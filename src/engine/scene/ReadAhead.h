#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Asset.h"
#include "engine/scene/Scene.h"

namespace engine {

/// Reads the pictures and sounds that a scene names of its own space on other threads, before it
/// opens: one frame would take as long as all of them. It goes with the opening, whatever becomes
/// of that, and so does all that nobody has needed. Main thread only.
class ReadAhead {
 public:
  /// How files with an ending (".png") become assets, where that takes long. The reader is called
  /// on any thread; what it answers makes the asset on the main one, once.
  struct Content {
    std::function<Asset*()> make;
    std::size_t octets = 0;
  };
  using Reader = std::function<Content(const std::filesystem::path&)>;
  static void AddReader(std::string ending, Reader reader);

  /// Begins at once, but for scenes that are added. `find` is asked on other threads; what it
  /// doesn't know is left out.
  ReadAhead(std::string scene, LoadMode mode, Assets::Finder find);
  ~ReadAhead();
  ReadAhead(const ReadAhead&) = delete;
  ReadAhead& operator=(const ReadAhead&) = delete;

  /// To be called each frame, after scenes have opened. Those that are added are read one after
  /// another: a space can have thousands, and each finds what the ones before it have read.
  static void GoOn();

  bool IsDone() const;
  float Progress() const;  // 0 to 1

  /// While one lives, files become assets without being read again.
  class Use {
   public:
    explicit Use(std::unique_ptr<ReadAhead> ahead);
    ~Use();
    Use(const Use&) = delete;
    Use& operator=(const Use&) = delete;

   private:
    std::unique_ptr<ReadAhead> ahead_;
  };

 private:
  static Asset* Make(const std::filesystem::path& file);

  struct State;
  using States = std::vector<std::shared_ptr<State>>;
  static States& Added();  // which wait or are being read
  static void Begin(const States& scenes, const std::shared_ptr<void>& turn);

  std::shared_ptr<State> state_;
};

/// Of all assets that are there.
std::set<std::string> LoadedKeys();

}  // namespace engine
