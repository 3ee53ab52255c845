#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <utility>

#include "engine/core/Object.h"

namespace engine {

class Asset;
class Component;
class SceneObject;
class Transform;
class Type;

/// Downloaded files are written by strangers. The components and assets that such a file has made
/// or filled are foreign, and so is whatever comes of what they do: the engine says who acts
/// (core/Acting.h) while a file is read, and around all that a component does. docs/spaces.md says
/// what a stranger may not.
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

  /// Whether whoever acts may call and change a thing by names that he chooses. A stranger may do
  /// so with what came with such files, but for people, and with assets that are there for all.
  /// Types::Call() and SceneObject::SendNamed() ask it for every name that isn't written in the
  /// program's own code.
  static bool MayChange(const Object& thing);
  /// The same of an asset, where it is about to be done. Tells of it if not.
  static bool Changes(const Asset& asset);
  /// Whether whoever acts may have components of a type, fill and call them. What is only lent is
  /// left to the files of the program that a stranger's asks for.
  static bool MayUse(const Type& type);
  /// Whether a stranger may be handed a thing: his own, what is lent to him, assets, and the
  /// people who are there.
  static bool MayHave(const Object& thing);
  /// Strangers may be handed an object with all below it, a person, though it is the program's.
  static void Show(SceneObject& object);

  /// The folder of the space whose file is being read, "spaces/Rooftop"; else that of the open one.
  static std::string Space();
  /// Whether what lies there belongs to another space.
  static bool IsOthers(std::string_view key);
  /// Whoever reads for a stranger gets what the program or another space has as the stranger's own:
  /// read once more and kept in this place, where it ends with his space. So whatever is done to it
  /// there changes nothing for others.
  static std::string PlaceOfOwn(std::string_view key) { return Space() + "//" + std::string(key); }

  /// All files are a stranger's but those in the asset folders of the program itself. This is none
  /// of them.
  static void AddFolder(const std::filesystem::path& folder);
  static bool IsFile(const std::filesystem::path& file);

  /// While one lives, a file is read for somebody.
  class Reading {
   public:
    explicit Reading(Actor actor, std::string_view file = "")
        : acting_(actor), before_(std::exchange(file_, file)) {}
    ~Reading() { file_ = before_; }
    Reading(const Reading&) = delete;
    Reading& operator=(const Reading&) = delete;

   private:
    friend class Foreign;
    static inline std::string_view file_;
    Acting acting_;
    std::string_view before_;
  };
  /// The asset key of the file; none while something else asks for a stranger.
  static std::string_view FileBeingRead() { return Reading::file_; }

 private:
  friend class Component;
  friend class SceneObject;
  static bool IsShown(const Transform* place);
  static void Take(SceneObject& newOne);
  static void Take(Component& newOne);
  static Actor ActorAt(const SceneObject& place);
  static void Forget(const Component& component);
  static void Set(Component& component, Actor actor);
};

}  // namespace engine
