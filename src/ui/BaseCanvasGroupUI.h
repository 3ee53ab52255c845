#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Event.h"
#include "engine/ui/CanvasGroup.h"

namespace zevrin::ui {

/// Shows and hides what is on its object's canvas group, without the ways of a panel.
class BaseCanvasGroupUI : public engine::Component {
 public:
  engine::Event<> OnEnabled;
  engine::Event<> OnDisabled;

  virtual void SetActive(bool isActive);
};

class BaseTabUI : public BaseCanvasGroupUI {};
BOOST_DESCRIBE_STRUCT(BaseTabUI, (), (OnEnabled, OnDisabled, SetActive))

}  // namespace zevrin::ui
