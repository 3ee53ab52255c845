#pragma once
#include <cstdint>

namespace quellin {

/// The components and commands that every schema begins with. Through them clients and replication
/// server tell each other where an entity is, what it is a copy of, whose child it is, who decides
/// over it and who wants to see it. Behind each stand its values.
struct BuiltIn {
  enum Component : std::uint32_t {
    WorldPosition = 0,       // value
    WorldOrientation = 1,    // value
    LocalUserComponent = 2,  // localIndex
    WorldPositionQuery = 3,  // position, radius, buffer
    ArchetypeComponent = 4,  // index
    Persistence = 5,
    ConnectedEntity = 6,  // value, pos, rot, scale
    UniqueID = 7,         // uuid
    Connection = 8,       // id, type
    ConnectionScene = 9,  // value
    Global = 10,
    GlobalQuery = 11,
    Tag = 12,       // tag
    TagQuery = 13,  // tag
    PreserveChildren = 14,
    Scene = 15,         // value
    AssetId = 16,       // value, isFromGroup
    GenericScale = 17,  // value
    kFirstOfApplication = 18,
  };
  enum Command : std::uint32_t {
    AuthorityRequest = 0,   // requester, authorityType
    AuthorityTransfer = 1,  // newAuthority, accepted, authorityType
    QuerySynced = 2,        // liveQuerySynced, globalQuerySynced
    AdoptOrphan = 3,
    PersistenceReady = 4,
    SceneIndexChanged = 5,  // sceneIndex
  };
};

}  // namespace quellin
