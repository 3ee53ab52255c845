#pragma once
#include <functional>
#include <string>

#include "engine/content/ContentReference.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::content::objects {

using Placement = engine::ContentLoad<engine::Ref<engine::SceneObject>>;

/// Begins to copy a template of the content, or of the program. It is done within the call when
/// nothing has to be fetched. `change` comes before the copy's callbacks.
Placement Place(const engine::Component& asker, const std::string& key,
                engine::Transform* parent = nullptr, engine::Content::Change change = {});

/// Hands a component the copy that it has asked for; after a failure, which is an error line, none.
/// A copy whose component has gone meanwhile, with its scene perhaps, is ended instead. Nothing is
/// heard of a placement that was given up.
void WhenPlaced(const Placement& placement, engine::Component& asker,
                std::function<void(engine::SceneObject*)> take);

}  // namespace zevrin::content::objects
