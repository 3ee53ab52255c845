#pragma once
#include <boost/describe/enum.hpp>
#include <cstdint>
#include <string>

namespace engine {

enum class Platform { Android, Ios, Headset, Desktop };
BOOST_DESCRIBE_ENUM(Platform, Android, Ios, Headset, Desktop)

/// The machine, and what the program takes it for.
class Device {
 public:
  /// A phone, since the application was made for one; `--platform Desktop` says otherwise. The
  /// replication layer doesn't ask: it always sees the desktop that it runs on.
  static Platform Profile();
  static void SetProfile(Platform profile);
  static bool IsMobile() { return Profile() != Platform::Desktop; }
  /// Whether somebody has said that it is one, so that fingers are all there is.
  static bool IsPhone();

  /// Tells this user's device from others; the same at each start. 32 hexadecimal digits.
  static std::string Id();
  static std::string Model();

  /// Whether there is a screen to open a window or a browser on.
  static bool HasDisplay();

  /// Of this process.
  static int ProcessId();
  static std::uint64_t UsedMemory();  // bytes
  static double SecondsSinceStart();  // of the program

  /// Whether the user lets the program use something, as in "android.permission.CAMERA". He does,
  /// unless it was refused with SetPermission().
  static bool HasPermission(const std::string& name);
  static void SetPermission(const std::string& name, bool granted);
};

}  // namespace engine
