#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class ContentKind { Asset, Template, Scene };
BOOST_DESCRIBE_ENUM(ContentKind, Asset, Template, Scene)

/// Where a key of the content leads.
struct ContentLocation {
  std::string key;    // a scene's name; the asset key of all else
  std::string asset;  // its asset key: "spaces/Rooftop/scenes/Rooftop"
  ContentKind kind = ContentKind::Asset;
};

struct ContentFile {
  std::uint64_t size = 0;
  std::string sha256;  // in hexadecimal digits

  /// Reads it in parts. Throws std::runtime_error that names the file when it can't be read.
  static ContentFile Of(const std::filesystem::path& file);

  friend bool operator==(const ContentFile&, const ContentFile&) = default;
};
BOOST_DESCRIBE_STRUCT(ContentFile, (), (size, sha256))

/// The files of a folder that others can fetch, as JSON: {"folder": "spaces/Rooftop", "files":
/// {"scenes/Rooftop.json": {"size": 512, "sha256": "9f86..."}}}. They travel together, so what
/// isn't needed together belongs in catalogs of its own. Once fetched they are found among the
/// assets, below the folder's name.
class ContentCatalog {
 public:
  /// Whether it is what an author keeps from others: all that begins with a dot, as ".git" does.
  static bool IsHidden(const std::filesystem::path& path);
  /// All files in a folder that aren't hidden. Hidden folders need not be readable.
  static std::vector<std::filesystem::path> FilesIn(const std::filesystem::path& folder);
  using Choice = std::function<bool(const std::filesystem::path& file)>;
  /// Of the files in `root` / `folder`, all or those that are given. Those at its top are not part
  /// of the content.
  static ContentCatalog Of(const std::filesystem::path& root, const std::string& folder,
                           const Choice& isGiven = nullptr);
  /// Throws std::runtime_error for what can't be a catalog.
  static ContentCatalog Read(std::string_view json, std::string address);
  /// Of things that the program has already.
  static ContentCatalog BuiltIn();

  /// Where it was read from.
  std::string address;
  /// Where that is, as whoever asked for it knows it: "spaces/Rooftop" on the usual host.
  std::string place;
  std::string folder;  // as it says itself
  std::map<std::string, ContentFile> files;

  /// The scenes (JSON files below "scenes"), templates (below "templates") and other assets.
  const std::vector<ContentLocation>& Locations() const { return locations_; }
  /// What a key means: one thing, or all that lies below a folder.
  std::vector<ContentLocation> Find(std::string_view key,
                                    std::optional<ContentKind> kind = {}) const;

  std::string AddressOf(const std::string& path) const;

 private:
  void Locate();
  std::vector<ContentLocation> locations_;
};
BOOST_DESCRIBE_STRUCT(ContentCatalog, (), (folder, files))

}  // namespace engine
