#pragma once
#include "engine/scene/Types.h"

namespace zevrin::session {

/// Keeps its object, with all that a run has one of, when other scenes are loaded. A second one
/// goes again.
class ZevCore : public engine::Component {
 public:
  inline static engine::Ref<ZevCore> Instance;

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(ZevCore, (), ())

}  // namespace zevrin::session
