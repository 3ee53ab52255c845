#pragma once
#include <map>
#include <optional>
#include <vector>

#include "links/DeepLinkHandler.h"

namespace zevrin::links {

/// Hears the links that reach the program, for the whole run, and knows a handler for each type.
class DeepLinkReceiver : public engine::Component {
 public:
  std::vector<engine::Ref<AbstractDeepLinkHandler>> handlersList;  // the first of a type counts

  virtual void OnDeepLinkActivated(const std::string& url) = 0;
  const std::string& DeepLinkUrl() const { return deepLinkUrl_; }  // the last one

 protected:
  /// Returns the types that now have a handler.
  std::vector<std::string> StartListening();
  AbstractDeepLinkHandler* HandlerOf(const std::string& type) const;
  void WhenDestroyed() override;

  std::string deepLinkUrl_;

 private:
  std::map<std::string, engine::Ref<AbstractDeepLinkHandler>> handlers_;
  std::optional<int> listener_;
};
BOOST_DESCRIBE_STRUCT(DeepLinkReceiver, (), (handlersList, OnDeepLinkActivated))

/// Takes links of the form SCHEME://TYPE?PARAMETERS, and a first argument of the program of the
/// form -TYPE=PARAMETERS. There is one; it comes after its handlers in the first scene.
class DeepLinking : public DeepLinkReceiver {
 public:
  engine::Event<std::string> onDeepLinkActivated;
  engine::Event<> onDeepLinkHandled;
  engine::Event<> onDeepLinkNotHandled;

  void OnDeepLinkActivated(const std::string& url) override;

 protected:
  void WhenCreated() override;

 private:
  void Refuse(const std::string& reason);

  inline static bool initialized_ = false;
};
BOOST_DESCRIBE_STRUCT(DeepLinking, (DeepLinkReceiver),
                      (onDeepLinkActivated, onDeepLinkHandled, onDeepLinkNotHandled))

/// What older scenes have instead: it knows the first form only, with its "?", and tells nobody.
class DeepLinkingBehaviour : public DeepLinkReceiver {
 public:
  static constexpr auto LINK_COORDINATES = "coord";
  static constexpr auto LINK_POI = "poi";
  static constexpr auto LINK_ROOM = "room";

  void OnDeepLinkActivated(const std::string& url) override;

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(DeepLinkingBehaviour, (DeepLinkReceiver), ())

}  // namespace zevrin::links
