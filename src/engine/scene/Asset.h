#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/json/Json.h"

namespace engine {

/// Data that scenes share by reference: settings, shared variables, textures, sounds. It lives
/// until it is released, whatever scenes come and go.
class Asset : public Object {
 public:
  std::string name;
  std::string Describe() const override { return name; }

  /// How much memory it takes, where that can be much.
  virtual std::size_t Octets() const { return 0; }
  /// Lets go what can be had again, as its space needs room for something else.
  virtual void MakeRoom() {}

  /// What a reference such as "@input/Actions#Player/Move" means by the text behind the "#".
  virtual Object* Part(std::string_view) { return nullptr; }

  /// Whether it is there for all. Of the program's other assets a stranger has copies of his own.
  virtual bool IsForAll() const { return false; }
  /// Whether his events and members may change it, too.
  virtual bool MayAllChange() const { return IsForAll(); }
};

/// Finds and loads assets by key, a path below an asset folder without its ending: "sounds/bell".
class Assets {
 public:
  /// Folders are searched last added first.
  static void AddFolder(std::filesystem::path folder);
  static void RemoveFolder(const std::filesystem::path& folder);
  static const std::vector<std::filesystem::path>& Folders();

  /// Tells where a file is that lies in no folder, by its path among the assets: "sounds/bell.ogg".
  /// Asked before the folders; an empty path means that it doesn't know.
  using Finder = std::function<std::filesystem::path(const std::string& path)>;
  static void SetFinder(Finder finder);

  /// How files with an ending (".png") become assets. JSON files with a "type" need no loader: they
  /// are objects of that registered class with its fields.
  using Loader = std::function<Asset*(const std::filesystem::path&)>;
  static void AddLoader(std::string ending, Loader loader);
  /// An asset that no file holds: code makes it when it is first asked for. A file with its key
  /// comes before it.
  static void AddMaker(std::string key, std::function<Asset*()> make);

  /// The asset, loaded at the first call; none, with an error line, when it can't be had.
  static Asset* Load(std::string_view key);
  template <class T>
  static T* Load(std::string_view key) {
    return dynamic_cast<T*>(Load(key));
  }
  /// Ends an asset. The next Load() reads it anew.
  static void Release(Asset* asset);
  /// Ends all that were loaded by keys below a folder: "spaces/Rooftop".
  static void ReleaseBelow(const std::string& folder);

  /// An asset made by code. It is not found by key.
  template <class T>
  static T& Make(std::string name) {
    auto* asset = new T;
    asset->name = std::move(name);
    Keep(asset);
    return *asset;
  }

  /// The first loaded asset of a class: how settings are found of which there is one.
  template <class T>
  static T* First() {
    for (const auto& asset : Loaded()) {
      if (auto* found = dynamic_cast<T*>(asset.Get())) return found;
    }
    return nullptr;
  }
  static const std::vector<Ref<Asset>>& Loaded();

  /// Throws std::runtime_error when a stranger acts and so much more is too much for all that is
  /// his, also once that has made room: to be asked before memory is taken.
  static void CheckRoom(std::size_t octets);

  /// The file of a key with an ending; empty if there is none.
  static std::filesystem::path FindFile(std::string_view key, std::string_view ending);
  /// The octets of a file. Throws std::runtime_error that names it.
  static std::string ReadFile(const std::filesystem::path& file);
  /// Reads a JSON file. Throws std::runtime_error that names the file and the place.
  static Json ReadJson(const std::filesystem::path& file);

 private:
  static void Keep(Asset* asset);
};

}  // namespace engine
