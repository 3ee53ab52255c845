#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::world::media {

struct Url {
  std::string url;
};
BOOST_DESCRIBE_STRUCT(Url, (), (url))

struct UrlResponse {
  Url data;
};
BOOST_DESCRIBE_STRUCT(UrlResponse, (), (data))

/// Shows three films in turn, whose addresses the backend keeps under three keys. After a failed
/// request it stands still until it is enabled or asked again.
class GetVideoUrl : public engine::Component {
 public:
  std::string _firstKey, _secondKey, _thirdKey;
  std::string key;      // of the next request
  bool IsOnce = false;  // whether the event is raised
  engine::Event<> firstVideoEnded;
  engine::Ref<engine::SceneObject> video;  // with a player that starts by itself
  std::string path = "/api/v1/configurations?key=";

  void SendRequest() { StartRoutine(Update_Routine(path)); }
  void OnVideoEnded();

 protected:
  void WhenEnabled() override;
  void WhenStarted() override;

 private:
  engine::Routine Update_Routine(std::string additionalPath);

  int countSteps_ = 0;
};
BOOST_DESCRIBE_STRUCT(GetVideoUrl, (),
                      (_firstKey, _secondKey, _thirdKey, key, IsOnce, firstVideoEnded, video, path,
                       SendRequest, OnVideoEnded))

/// Activates the screen in the language that the backend has for the person; in doubt the English.
class GetLang : public engine::Component {
 public:
  struct LangResponseItem {
    std::string data;
    BOOST_DESCRIBE_CLASS(LangResponseItem, (), (data), (), ())
  };

  std::string path = "/api/v1/profile/language";
  engine::Ref<engine::SceneObject> videoEn, videoDe, videoEs, videoRu, videoTr, videoBg;

  void SendRequest() { StartRoutine(Update_Routine(path)); }

 protected:
  void WhenStarted() override { SendRequest(); }

 private:
  engine::Routine Update_Routine(std::string additionalPath);
  engine::SceneObject& ScreenFor(const std::string& code) const;
};
BOOST_DESCRIBE_STRUCT(GetLang, (),
                      (path, videoEn, videoDe, videoEs, videoRu, videoTr, videoBg, SendRequest))

/// Keeps only those of some objects active that are named like another.
class CompareLang : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SceneObject>> Videos;

  void Compare(engine::Ref<engine::SceneObject> object);
};
BOOST_DESCRIBE_STRUCT(CompareLang, (), (Videos, Compare))

}  // namespace zevrin::world::media
