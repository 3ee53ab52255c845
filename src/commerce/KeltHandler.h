#pragma once
#include "engine/scene/Types.h"

namespace zevrin::commerce {

/// The way into the battery program: the scene shows its screen when somebody opens it.
class KeltHandler : public engine::Component {
 public:
  inline static engine::Ref<KeltHandler> Instance;

  engine::Event<> keltOpen;

  void OpenKelt() { keltOpen.Raise(); }

 protected:
  void WhenCreated() override { Instance = this; }
};
BOOST_DESCRIBE_STRUCT(KeltHandler, (), (keltOpen, OpenKelt))

}  // namespace zevrin::commerce
