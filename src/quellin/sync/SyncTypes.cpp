/*
 * Makes this module's classes known to the type registry, so that data can name them, and teaches
 * the JSON reader to fill a field that owns an object of such a class. RegisterSyncTypes enters
 * the types, and the reader later looks up the name under "type" and makes the object from what it
 * finds.
 */
#include "quellin/sync/SyncTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Rights.h"
#include "engine/scene/Types.h"
#include "quellin/interpolation/InterpolationTypes.h"
#include "quellin/sync/ComponentActions.h"
#include "quellin/sync/NetworkPool.h"
#include "quellin/sync/QuellinNode.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"
#include "quellin/sync/QuellinSyncInstantiator.h"
#include "quellin/sync/TemplateProviders.h"
#include "quellin/sync/TemplateSyncGroup.h"

namespace engine {

/// An object of a registered class that belongs to the field: {"type": "NetworkPool", ...}.
template <class T>
  requires std::derived_from<T, Object>
struct JsonForm<std::shared_ptr<T>> {
  // The type is looked up and checked before anything is made, and the object is checked against
  // the field before its members are read. The field is assigned last, so a problem reported on
  // the way leaves its old value in place.
  static bool Read(JsonReader& reader, const Json& json, std::shared_ptr<T>& value) {
    auto* scene = dynamic_cast<SceneReader*>(&reader);
    const Type* type = Types::Find(json["type"].Text());
    const bool isKnown = type && MayHaveType(*type);
    if (!scene || !isKnown) return reader.Problem("expected an object with its type");
    const std::shared_ptr<Object> made(type->Make(), Expiring());
    auto fitting = std::dynamic_pointer_cast<T>(made);
    if (!fitting) return reader.Problem(type->name + " does not fit");
    // Reads into the object as made, not as T, since the class named in the data may have more
    // members than the field's own type.
    ReadMembers(*made, json, *scene);
    value = std::move(fitting);
    return true;
  }
};

}  // namespace engine

namespace quellin::sync {

void RegisterSyncTypes() {
  interpolation::RegisterInterpolationTypes();
  using engine::Types;
  Types::Add<QuellinSyncConfigRegistry>();

  // Lives to the end of the function, so it is there for the types added below but not for the
  // registry above. Mind the side when adding a type.
  const engine::ForSpaces rest;
  Types::Add<QuellinSyncConfig>();
  Types::Add<DirectReferenceProvider>();
  Types::Add<ResourcesProvider>();
  Types::Add<AddressablesProvider>();
  Types::Add<DefaultInstantiator>();
  Types::Add<QuellinSyncInstantiator>();
  Types::Add<NetworkPool>();
  // Field gives a member the name it has in data where that differs: unsyncedEntityPriority is
  // written as unsyncedNetworkEntityPriority. Changing such a text breaks data that uses it.
  Types::Add<QuellinSync>()
      .Field<&QuellinSync::unsyncedEntityPriority>("unsyncedNetworkEntityPriority")
      .Field<&QuellinSync::rigidbodyUpdateMode>("RigidbodyUpdateMode");
  Types::Add<QuellinNode>();
  Types::Add<TemplateSyncGroup>().Order(-50);  // gives the networked objects below it their ids
  Types::Add<DisableBehaviourComponentAction>();
  Types::Add<DisableColliderComponentAction>();
  Types::Add<DisableRendererComponentAction>();
  using Kinematic = KinematicRigidbodyComponentAction;
  Types::Add<Kinematic>()
      .Field<&Kinematic::enableOnRemote>("setOnRemote")
      .Field<&Kinematic::disableOnAuthority>("resetOnAuthority");
  // The members belong to Kinematic, but their names in data are given again for this type, so a
  // change has to be made in both places.
  Types::Add<KinematicRigidbody2DComponentAction>()
      .Field<&Kinematic::enableOnRemote>("setOnRemote")
      .Field<&Kinematic::disableOnAuthority>("resetOnAuthority");
  Types::Add<MaterialRendererComponentAction>();
}

}  // namespace quellin::sync
