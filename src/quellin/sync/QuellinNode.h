#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <string_view>

#include "quellin/sync/QuellinBehaviour.h"

namespace engine {
class Transform;
}

namespace quellin::sync {

class QuellinSync;

/// Lets the networked object beside it hang on any child of another networked object, not only on
/// that itself: on the hand of an avatar. It tells the others which child that is.
class QuellinNode : public QuellinBehaviour {
 public:
  static constexpr std::size_t PATH_MAX_LENGTH = 64;

  // Replicated.
  std::string path;          // from the parent up: its place among its siblings, "2,0"
  int pathDirtyCounter = 0;  // goes up with each new path

  /// For whoever decides over the object: it hangs on another parent, which belongs to this
  /// networked object, or to none.
  void DidSendConnectedEntity(const QuellinSync* newConnectedEntity);
  /// For the others: hangs the object where it belongs.
  void UpdateHierarchy();
  /// The object has no entity any more.
  void Reset();

 private:
  QuellinSync& Sync() const;
  engine::Transform& ChildAtPath(engine::Transform& start) const;

  int lastAppliedPathDirtyCounter_ = 0;
};
BOOST_DESCRIBE_STRUCT(QuellinNode, (), (path, pathDirtyCounter))

}  // namespace quellin::sync
