#pragma once
#include <concepts>
#include <string>
#include <string_view>

namespace engine {

/// What the user's choices and the program's notes leave behind for the next start: whole numbers,
/// fractions and texts by key, shared by all processes of the user. Reading what is missing or of
/// another kind gives the fallback. A change is written within a second, and when the program ends;
/// Save() does it at once. Main thread only.
class Preferences {
 public:
  static int Int(std::string_view key, int fallback = 0);
  static float Float(std::string_view key, float fallback = 0);
  static std::string Text(std::string_view key, std::string_view fallback = "");
  static bool Has(std::string_view key);
  /// How many keys begin like this.
  static int Count(std::string_view start);

  static void Set(std::string_view key, int value);
  static void Set(std::string_view key, float value);
  static void Set(std::string_view key, std::string_view value);
  static void Set(std::string_view key, std::same_as<bool> auto value) = delete;  // 0 or 1

  /// Takes the credential of that name with it.
  static void Delete(std::string_view key);
  static void DeleteAll();

  /// Scenes choose names for what they keep; never this one. The names of credentials are taken
  /// from the first time that the program asks for them.
  static void Reserve(std::string_view key);
  static bool IsReserved(std::string_view key);

  /// Throws std::runtime_error when the file can't be written.
  static void Save();
};

/// Texts that prove who the user is: tokens, passwords. They lie in a file of their own, which only
/// the user can read, under the same keys as preferences. One that still lies among the preferences
/// is found there.
class Credentials {
 public:
  static std::string Get(std::string_view key);  // "" when there is none
  static bool Has(std::string_view key);
  static void Set(std::string_view key, std::string_view value);
  /// Takes the preference of that name with it.
  static void Delete(std::string_view key) { Preferences::Delete(key); }
};

}  // namespace engine
