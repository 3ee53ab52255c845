#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::content {

/// Stands in older scenes and does nothing.
class ContentCatalogCheckOperation : public engine::Component {};
BOOST_DESCRIBE_STRUCT(ContentCatalogCheckOperation, (), ())

}  // namespace zevrin::content
