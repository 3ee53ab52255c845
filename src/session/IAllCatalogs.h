#pragma once
#include "engine/scene/Types.h"

namespace zevrin::session {

/// Whoever knows all spaces and where their scenes lie. No scene can be found before it has them.
class IAllCatalogs {
 public:
  virtual ~IAllCatalogs() = default;

  engine::Event<> OnAllLocationsLoaded;

  /// Asks for the spaces. Raises the event also when they are there already.
  virtual void RequestCatalogsInfo() = 0;
};
BOOST_DESCRIBE_STRUCT(IAllCatalogs, (), (OnAllLocationsLoaded, RequestCatalogsInfo))

}  // namespace zevrin::session
