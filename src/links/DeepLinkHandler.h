#pragma once
#include <string>

#include "engine/scene/Scene.h"
#include "engine/scene/Types.h"

namespace zevrin::links {

class IDeepLinkHandler {
 public:
  virtual ~IDeepLinkHandler() = default;
  virtual void HandleDeepLink(const std::string& parameters) = 0;
};

/// Does what one type of link asks for. Of zevrin://coord?12,40 the type is "coord" and the
/// parameters are "12,40".
class AbstractDeepLinkHandler : public engine::Component, public IDeepLinkHandler {
 public:
  std::string linkType;
};
BOOST_DESCRIBE_STRUCT(AbstractDeepLinkHandler, (), (linkType))

/// One that has work to do when the city map opens, and keeps its link until then.
class BaseWaitForZevMapDeepLinkHandler : public AbstractDeepLinkHandler {
 protected:
  virtual void OnZevMapSceneCallback() = 0;
  /// Calls that now if the map is open.
  void ActIfOnMap();

  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnSceneLoaded(engine::Scene scene, engine::LoadMode mode);
};
BOOST_DESCRIBE_STRUCT(BaseWaitForZevMapDeepLinkHandler, (AbstractDeepLinkHandler), ())

}  // namespace zevrin::links
