#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/EntityUpdates.h"
#include "quellin/foundation/IDefinition.h"

namespace zevrin::local {

/// Counts the changes in a room. Every change is later than 0.
using Revision = std::uint64_t;

/// An entity as its room has it: the latest values of its components with the changes that they
/// come from, and who decides about it. All ids are absolute.
class RoomEntity {
 public:
  /// More do not fit into a packet.
  static constexpr std::size_t MaxComponents = 31;

  RoomEntity(quellin::Entity id, quellin::ChannelID channel, quellin::ClientID creator,
             Revision created, const quellin::IDefinition& schema)
      : id(id),
        channel(channel),
        created(created),
        stateAuthority_(creator),
        inputAuthority_(creator),
        authorityChange_(created),
        lastChange_(created),
        schema_(schema) {}

  const quellin::Entity id;
  const quellin::ChannelID channel;  // its changes travel on it
  const Revision created;

  // The server, while nobody decides.
  quellin::ClientID StateAuthority() const { return stateAuthority_; }
  quellin::ClientID InputAuthority() const { return inputAuthority_; }
  quellin::AuthorityType AuthorityOf(quellin::ClientID client) const;
  bool IsOrphan() const { return stateAuthority_ == quellin::ClientID::Server; }
  void Give(quellin::AuthorityType authority, quellin::ClientID to, Revision now);

  /// Takes over what its authority says.
  void Apply(const quellin::DeltaComponents& changes, quellin::ClientID author, Revision now);
  /// Another entity has gone: nothing leads to it any more.
  void ForgetReferences(quellin::Entity gone, Revision now);

  bool Has(std::uint32_t component) const { return Find(component) != nullptr; }
  const quellin::IQuellinComponentData* Find(std::uint32_t component) const;
  /// Nothing but a question to the server, which nobody else needs to see.
  bool IsQuery() const;

  Revision LastChange() const { return lastChange_; }

  /// Adds what others than the receiver have changed since a revision. Components that are sent in
  /// order come again until a later one: the receiver is not known to have them yet. False when
  /// there is nothing to say.
  bool AddChanges(quellin::DeltaComponents& changes, quellin::ClientID receiver, Revision since,
                  Revision orderedSince, const quellin::Vector3d& floatingOrigin) const;

 private:
  struct Change {
    Revision revision = 0;
    quellin::ClientID author;
  };
  struct Component {
    quellin::ComponentData data;  // none: it has been removed
    std::vector<Change> changes;  // by field; without fields, one for the component
  };

  void Mark(Component& component, std::uint32_t fields, Change change);
  void Remove(std::uint32_t type, Change change);
  std::uint32_t ChangedFields(const Component& component, quellin::ClientID receiver,
                              Revision since) const;

  quellin::ClientID stateAuthority_, inputAuthority_;
  Revision authorityChange_;
  Revision lastChange_;
  std::map<std::uint32_t, Component> components_;
  quellin::Entity parent_ = quellin::Entity::InvalidAbsolute;
  quellin::Vector3d floatingOrigin_;  // that the world position counts from
  const quellin::IDefinition& schema_;
};

}  // namespace zevrin::local
