#pragma once

namespace zevrin::session {

/// Whoever was signed in when this was made, nobody included. Kept with what was begun for him, it
/// says whether that still concerns anybody.
class Asker {
 public:
  Asker();

  /// He has signed out since, or somebody else has signed in. He may have come back.
  bool HasLeft() const;
  /// The same person is signed in, anew or still.
  bool IsHere() const;

  /// Whoever is signed in leaves.
  static void Leave();

 private:
  int session_;
  int person_;  // 0 if his profile hadn't come yet
};

}  // namespace zevrin::session
