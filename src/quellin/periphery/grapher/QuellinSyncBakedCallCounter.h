#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"
#include "quellin/foundation/EntityMessages.h"

namespace quellin::sync {
class IQuellinBridge;
class QuellinSync;
}  // namespace quellin::sync

namespace quellin::periphery::grapher {

/// Beside a QuellinSync: counts how often the object has got an entity ("Initialize") and how many
/// commands have arrived for it ("ReceiveCommand"). With kTable as its `bakedScriptType` the object
/// takes part without touching any component.
class QuellinSyncBakedCallCounter : public engine::Component {
 public:
  static constexpr std::string_view kTable = "QuellinSyncBakedCallCounter";  // binds nothing

  int TimesCalled(std::string_view methodName) const;

 protected:
  void WhenCreated() override;
  void WhenDestroyed() override { StopListening(); }

 private:
  void Initialize();
  void ReceiveCommand(const std::shared_ptr<IEntityCommand>& command);
  void StopListening();

  engine::Ref<sync::QuellinSync> sync_;
  engine::Ref<sync::IQuellinBridge> bridge_;  // whose client it listens to
  std::map<std::string, int, std::less<>> callCountByName_;
};

}  // namespace quellin::periphery::grapher
