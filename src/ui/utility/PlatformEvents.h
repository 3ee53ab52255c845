#pragma once
#include <string>

#include "engine/scene/Types.h"

// What scenes do differently in an editor, a web page and on each kind of phone. This program is
// neither editor nor web page: what scenes say for those is kept and has no effect.

namespace zevrin::ui::utility {

class EditorOnlyEvent : public engine::Component {
 public:
  engine::Event<> onEditor;
  engine::Event<> onRuntime;

 protected:
  void WhenEnabled() override { onRuntime.Raise(); }
};
BOOST_DESCRIBE_STRUCT(EditorOnlyEvent, (), (onEditor, onRuntime))

/// Hides an object that only those who build the scene are to see.
class EditorOnlyBehaviour : public engine::Component {
 public:
  bool DisableInRuntime = true;
  bool DisableInEditor = false;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(EditorOnlyBehaviour, (), (DisableInRuntime, DisableInEditor))

/// Tells that it runs on the first of two kinds of phone.
class PlatformOnlyEvent : public engine::Component {
 public:
  bool inEditor = true;
  engine::Event<> onAndroid;
  engine::Event<> onIOS;  // never raised: scenes are shared with a build for that platform

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(PlatformOnlyEvent, (), (inEditor, onAndroid, onIOS))

class WebGLOnlyEvent : public engine::Component {
 public:
  engine::Event<> onWebGL;
  engine::Event<> onOther;

 protected:
  void WhenEnabled() override { onOther.Raise(); }
};
BOOST_DESCRIBE_STRUCT(WebGLOnlyEvent, (), (onWebGL, onOther))

/// In a web page, this tells the page of scenes that have opened and of the scene's own events.
class OnEngineSceneLoadedNotification : public engine::Component {
 public:
  void SendEngineCustomEvent(const std::string&) {}
};
BOOST_DESCRIBE_STRUCT(OnEngineSceneLoadedNotification, (), (SendEngineCustomEvent))

}  // namespace zevrin::ui::utility
