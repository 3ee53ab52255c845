#pragma once
#include <filesystem>

#include "engine/core/Object.h"

namespace engine {

class Asset;
class Component;
class SceneObject;
class Transform;

/// Whose a thing is. Downloaded files are written by strangers. The components and assets that such
/// a file has made or filled are foreign, and so is whatever comes of what they do: the engine says
/// who acts (core/Acting.h) while a file is read, and around all that a component does. Rights.h
/// says what they may, docs/spaces.md what that is good for.
class Foreign {
 public:
  /// A component, object or asset that isn't the program's.
  static bool Is(const Object& object) { return object.ActsFor() != Actor::Program; }
  /// What of an object and of all below it was the program's is a stranger's from now on.
  static void Mark(const SceneObject& object);
  static void Mark(Asset& asset);
  /// The file that is being read fills it: then it does what that file wants.
  static void Fill(Component& component);
  /// A copy belongs to whom the original belongs to, wherever it is put.
  static void BeLike(const Component& original, Component& copy);

  /// Whether a stranger, or what is lent to him, acts now.
  static bool Acts() { return Acting::Now() != Actor::Program; }

  /// Strangers may be handed an object with all below it, a person, though it is the program's.
  static void Show(SceneObject& object);
  static bool IsShown(const Object& thing);

  /// All files are a stranger's but those in the asset folders of the program itself. This is none
  /// of them.
  static void AddFolder(const std::filesystem::path& folder);
  static bool IsFile(const std::filesystem::path& file);

 private:
  friend class Component;
  friend class SceneObject;
  static void Take(SceneObject& newOne);
  static void Take(Component& newOne);
  static Actor ActorAt(const SceneObject& place);
  static void Forget(const Component& component);
  static void Set(Component& component, Actor actor);
};

}  // namespace engine
