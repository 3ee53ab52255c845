#pragma once
#include "engine/text/Enumeration.h"

// What a template says about how its objects replicate.

namespace quellin::sync {

enum class SimulationType { ClientSide = 0, ServerSide = 2, ServerSideWithClientInput = 3 };
BOOST_DESCRIBE_ENUM(SimulationType, ClientSide, ServerSide, ServerSideWithClientInput)

/// Whether an entity outlives the client that made it.
enum class LifetimeType { SessionBased, Persistent };
BOOST_DESCRIBE_ENUM(LifetimeType, SessionBased, Persistent)

/// How others get authority over an object.
enum class AuthorityTransferType { NotTransferable, Request, Stealing };
BOOST_DESCRIBE_ENUM(AuthorityTransferType, NotTransferable, Request, Stealing)

/// The same in a template, which may leave it to the runtime settings.
enum class AuthorityTransferConfig { Default = -1, NotTransferable, Request, Stealing };
BOOST_DESCRIBE_ENUM(AuthorityTransferConfig, Default, NotTransferable, Request, Stealing)

// Throw for values that do not exist.
AuthorityTransferType MapToType(AuthorityTransferConfig config);
AuthorityTransferConfig MapToConfig(AuthorityTransferType type);

/// What this client does with an object that nobody has authority over.
enum class OrphanedBehavior { DoNothing, AutoAdopt };
BOOST_DESCRIBE_ENUM(OrphanedBehavior, DoNothing, AutoAdopt)

/// Whether there may be several objects with one unique id.
enum class UniquenessType { AllowDuplicates, NoDuplicates };
BOOST_DESCRIBE_ENUM(UniquenessType, AllowDuplicates, NoDuplicates)

/// What becomes of a unique object when somebody else's was there before: it waits to stand for
/// that one, or goes.
enum class UniqueObjectReplacementStrategy { Replace, Destroy };
BOOST_DESCRIBE_ENUM(UniqueObjectReplacementStrategy, Replace, Destroy)

/// By what an entity that is there already finds the object that stands for it.
enum class UnsyncedNetworkEntityPriority { AssetId, UniqueId };
BOOST_DESCRIBE_ENUM(UnsyncedNetworkEntityPriority, AssetId, UniqueId)

/// In which steps of the frame an object's values are interpolated and sampled. Flags.
enum class InterpolationLoop {
  Update = 1,
  LateUpdate = 2,
  FixedUpdate = 4,
  UpdateAndFixedUpdate = 5,
  LateUpdateAndFixedUpdate = 6,
};
BOOST_DESCRIBE_ENUM(InterpolationLoop, Update, LateUpdate, FixedUpdate, UpdateAndFixedUpdate,
                    LateUpdateAndFixedUpdate)

constexpr bool Contains(InterpolationLoop location, InterpolationLoop loop) {
  return (static_cast<int>(location) & static_cast<int>(loop)) != 0;
}

/// How a replicated place reaches an object's body: past it, by moving it, or by an event alone.
enum class RigidbodyMode { Direct, Interpolated, Manual };
BOOST_DESCRIBE_ENUM(RigidbodyMode, Direct, Interpolated, Manual)

enum class FloatingOriginMode { DontMoveWithFloatingOrigin, MoveWithFloatingOrigin };
BOOST_DESCRIBE_ENUM(FloatingOriginMode, DontMoveWithFloatingOrigin, MoveWithFloatingOrigin)

}  // namespace quellin::sync
