#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>
#include <vector>

#include "quellin/sync/QuellinBehaviour.h"

namespace quellin::sync {

class QuellinSync;

/// At the root of a template with further networked objects below that. It sees to it that each of
/// them stands for the same entity at everybody: whoever decides over the root chooses their ids,
/// and the others wait for them.
class TemplateSyncGroup : public QuellinBehaviour {
 public:
  std::vector<std::uint8_t> ids;  // replicated: four octets for each child, in order

  /// For the binding of the ids.
  void OnReceivedIds(const std::vector<std::uint8_t>& old, const std::vector<std::uint8_t>& newIds);

  bool IsChildFromSyncGroup(const QuellinSync& sync);

 protected:
  void WhenEnabled() override;

 private:
  void GatherChildren();
  engine::Routine EnableChildren();
  bool IsElsewhere(const QuellinSync& child) const;
  bool CanJoin(const QuellinSync& child) const;
  void NameChildren(const std::vector<std::uint8_t>& childIds);

  std::vector<engine::Ref<QuellinSync>> children_;
};
BOOST_DESCRIBE_STRUCT(TemplateSyncGroup, (), (ids))

}  // namespace quellin::sync
