#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <utility>

namespace engine {

class Asset;
class Component;
class SceneObject;
class Type;

/// Downloaded files are written by strangers. The components that such a file has made or filled
/// are foreign, and may do less than the program's own: docs/spaces.md says what.
class Foreign {
 public:
  static bool Is(const Component& component);
  /// The components of an object and of all below it are foreign from now on.
  static void Mark(const SceneObject& object);

  /// The same of an asset.
  static bool Is(const Asset& asset);
  static void Mark(const Asset& asset);
  /// Whether the file that is being read may call and change an asset. A stranger's may do so with
  /// those that came with such files, and with what is there for all to change.
  static bool MayChange(const Asset& asset);

  /// Whether the file that is being read may have components of a type, fill and call them. What is
  /// only lent is left to the files of the program that a stranger's asks for.
  static bool MayUse(const Type& type);

  /// The folder of the space whose file is being read, "spaces/Rooftop"; else that of the open one.
  static std::string Space();
  /// Whether what lies there belongs to another space.
  static bool IsOthers(std::string_view key);
  /// Whoever reads for a stranger gets what the program or another space has as the stranger's own:
  /// read once more and kept in this place, where it ends with his space. So whatever is done to it
  /// there changes nothing for others.
  static std::string PlaceOfOwn(std::string_view key) { return Space() + "//" + std::string(key); }

  /// A scene is about to take the place of the others.
  static void Open(std::string_view scene);

  /// All files are a stranger's but those in the asset folders of the program itself. This is none
  /// of them.
  static void AddFolder(const std::filesystem::path& folder);
  static bool IsFile(const std::filesystem::path& file);

  /// While one lives, a file is read that is a stranger's, or isn't.
  class Reading {
   public:
    explicit Reading(bool isForeign, std::string_view file = "", bool isLent = false)
        : before_(std::exchange(isForeign_, isForeign)),
          fileBefore_(std::exchange(file_, file)),
          lentBefore_(std::exchange(isLent_, isLent)) {}
    ~Reading() {
      isForeign_ = before_;
      file_ = fileBefore_;
      isLent_ = lentBefore_;
    }
    Reading(const Reading&) = delete;
    Reading& operator=(const Reading&) = delete;

   private:
    friend class Foreign;
    static inline bool isForeign_ = false;
    static inline std::string_view file_;
    static inline bool isLent_ = false;  // the program wrote it
    bool before_;
    std::string_view fileBefore_;
    bool lentBefore_;
  };
  static bool IsBeingRead() { return Reading::isForeign_; }
  /// The asset key of the file; none while something else asks for a stranger.
  static std::string_view FileBeingRead() { return Reading::file_; }

 private:
  friend class Component;
  friend class SceneObject;
  static void Take(const Component& newOne);
  static void Forget(const Component& component);
};

}  // namespace engine
