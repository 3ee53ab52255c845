#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "session/account/DoubleAuthRequests.h"
#include "ui/media/CachedTextureDownloader.h"

// Where people turn the second factor on and off. The scene sends those two requests, when a code
// has been typed.
namespace zevrin::commerce::wallet {

/// Shows a new secret whenever it is enabled, unless the backend may have taken the last one.
/// Without one it closes, so that it can be opened again; and if it is on already.
class ZevDoubleAuthInit : public engine::Component {
 public:
  engine::Ref<session::account::DoubleAuthInitRequest> doubleAuthInitRequest;
  engine::Ref<session::account::DoubleAuthOnRequest> doubleAuthOnRequest;
  engine::Ref<engine::RawImage> qr;  // seen when its picture has come
  engine::Ref<ui::media::CachedTextureDownloader> imageDownloader;
  engine::Ref<engine::Label> key;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { ListenToAll(false); }

 private:
  engine::Routine Open();
  void ListenToAll(bool listens);
  void OnInit(const session::account::DoubleAuthInitResponse& response);
  void OnInitError(engine::WebResult result, const std::string& error);
  void OnPicture(engine::Ref<engine::Texture> picture);
  void OnTurnedOn(const session::account::DoubleAuthOnResponse& response);
  void OnTurnOnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevDoubleAuthInit, (),
                      (doubleAuthInitRequest, doubleAuthOnRequest, qr, imageDownloader, key))

/// Where it is turned off.
class ZevDoubleAuthOff : public engine::Component {
 public:
  engine::Ref<session::account::DoubleAuthOffRequest> doubleAuthOffRequest;

 protected:
  void WhenEnabled() override { ListenToRequest(true); }
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void OnTurnedOff(const session::account::DoubleAuthOffResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevDoubleAuthOff, (), (doubleAuthOffRequest))

/// Shows the button that turns it on, or the one that turns it off.
class AboutTabDoubleAuthCheck : public engine::Component {
 public:
  engine::Ref<session::account::DoubleAuthCheckApiRequest> doubleAuthCheckApiRequest;
  engine::Ref<engine::SceneObject> _buttonOn, _buttonOff;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void OnCheck(const session::account::DoubleAuthCheckResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(AboutTabDoubleAuthCheck, (),
                      (doubleAuthCheckApiRequest, _buttonOn, _buttonOff))

}  // namespace zevrin::commerce::wallet
