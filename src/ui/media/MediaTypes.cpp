/*
 * Enters the media components into the engine's type registry, so that scenes can use them. Most
 * need only Types::Add, while overloaded methods and a property made of a getter and a setter are
 * added by hand. A ForSpaces object splits the entries into two groups, so their order matters.
 */
#include "ui/media/MediaTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "ui/media/CachedTextureDownloader.h"
#include "ui/media/CameraPictures.h"
#include "ui/media/LoadAudio.h"
#include "ui/media/RawImageDownloader.h"
#include "ui/media/RawImageExtensions.h"
#include "ui/media/ScreenSettings.h"
#include "ui/media/Transitions.h"
#include "ui/media/Versions.h"
#include "ui/media/ZevMobileNotifications.h"

namespace zevrin::ui::media {

using engine::Types;

/// Of the methods with one name, that which takes these.
template <class T, class... Args>
using Taking = void (T::*)(Args...);

void RegisterMediaTypes() {
  // TakeScreenshot is overloaded, so its bare name doesn't say which method is meant, and Taking
  // picks one by its parameters. The header's description lists Capture but not this method, hence
  // the entries here. Both go under one name.
  Types::Add<ScreenshotHandler>()
      .Method<Taking<ScreenshotHandler>(&ScreenshotHandler::TakeScreenshot)>("TakeScreenshot")
      .Method<Taking<ScreenshotHandler, const std::string&>(&ScreenshotHandler::TakeScreenshot)>(
          "TakeScreenshot");

  Types::Add<ScreenFullscreenBehaviour>();
  Types::Add<AppInfo>();
  Types::Add<ModuleVerisonInfo>();
  Types::Add<BuildDateGUI>();
  Types::Add<VersionsChecker>();
  // Gives the registry a function for "AppInfo", in addition to the type entered above.
  engine::Assets::AddMaker("AppInfo", AppInfo::OfThisProgram);

  Types::Add<NotificationsManager>();
  Types::Add<ZevMobileNotifications>()
      .Property<&ZevMobileNotifications::NotificationBody,
                &ZevMobileNotifications::SetNotificationBody>("NotificationBody");

  // Exists until the function returns, so it covers the entries below and none above. Moving a
  // line across it changes the group of that type.
  const engine::ForSpaces rest;
  Types::Add<CachedTextureDownloader>();
  Types::Add<RawImageDownloader>();
  Types::Add<RawImageExtensionsHelper>();
  Types::Add<VideoPlayerExtensionsHelper>();
  Types::Add<RenderCameraToRawImage>();
  Types::Add<LoadAudio>();
  Types::Add<AudioSourceExt>();
  // Each name is entered twice, once with one float and once with two. An overload added to the
  // class needs its own line here.
  Types::Add<LightController>()
      .Method<Taking<LightController, float>(&LightController::SetIntensitySmoothly)>(
          "SetIntensitySmoothly")
      .Method<Taking<LightController, float, float>(&LightController::SetIntensitySmoothly)>(
          "SetIntensitySmoothly")
      .Method<Taking<LightController, float>(&LightController::SetRangeSmoothly)>(
          "SetRangeSmoothly")
      .Method<Taking<LightController, float, float>(&LightController::SetRangeSmoothly)>(
          "SetRangeSmoothly");
  Types::Add<MaterialController>()
      .Method<Taking<MaterialController, float>(&MaterialController::SetEmissionIntensitySmoothly)>(
          "SetEmissionIntensitySmoothly")
      .Method<Taking<MaterialController, float, float>(
          &MaterialController::SetEmissionIntensitySmoothly)>("SetEmissionIntensitySmoothly");

  Types::Add<PowerManager>();
  Types::Add<QualitySettingsSetter>();
  Types::Add<ScreenTimeoutBehaviour>();
  Types::Add<HasDepthTexture>();
}

}  // namespace zevrin::ui::media
