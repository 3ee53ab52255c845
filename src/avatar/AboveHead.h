#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/animation/Animator.h"

namespace zevrin::avatar {

/// Keeps the things above an avatar, such as his name, as near to his head when he sits as when he
/// stands. They don't follow each step of his.
class AboveHead : public engine::Component {
 public:
  engine::Ref<engine::Animator> animator;
  std::vector<engine::Ref<engine::Transform>> things;

 protected:
  void WhenCreated() override { standing_ = HeadHeight(); }
  void EachFrameLate() override;

 private:
  float HeadHeight() const;

  float standing_ = 0;
  float lowered_ = 0;  // by so many metres
};
BOOST_DESCRIBE_STRUCT(AboveHead, (), (animator, things))

}  // namespace zevrin::avatar
