#pragma once
#include "engine/json/JsonForm.h"

namespace quellin::cloud {

/// A list or map in the body of a request, where null tells the cloud that none was given.
template <class Collection>
engine::Json NullIfEmpty(const Collection& collection) {
  return collection.empty() ? engine::Json() : engine::ToJson(collection);
}

}  // namespace quellin::cloud
