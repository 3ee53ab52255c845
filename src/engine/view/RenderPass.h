#pragma once
#include <memory>
#include <vector>

#include "engine/scene/Asset.h"
#include "engine/scene/Types.h"
#include "engine/text/Enumeration.h"
#include "engine/ui/Camera.h"

namespace engine {

/// Points in the drawing of a camera's picture. Numbers between them count too.
enum class RenderPassEvent {
  BeforeRendering = 0,
  BeforeRenderingOpaques = 250,
  AfterRenderingOpaques = 300,
  BeforeRenderingSkybox = 350,
  AfterRenderingSkybox = 400,
  BeforeRenderingTransparents = 450,
  AfterRenderingTransparents = 500,
  BeforeRenderingPostProcessing = 550,
  AfterRenderingPostProcessing = 600,
  AfterRendering = 1000,
};
BOOST_DESCRIBE_ENUM(RenderPassEvent, BeforeRendering, BeforeRenderingOpaques, AfterRenderingOpaques,
                    BeforeRenderingSkybox, AfterRenderingSkybox, BeforeRenderingTransparents,
                    AfterRenderingTransparents, BeforeRenderingPostProcessing,
                    AfterRenderingPostProcessing, AfterRendering)

/// A piece of work in the drawing of a camera's picture.
class RenderPass {
 public:
  virtual ~RenderPass() = default;

  int passEvent = static_cast<int>(RenderPassEvent::AfterRenderingOpaques);

  /// Before the camera looks, also where nothing is drawn.
  virtual void Configure() {}
  /// At its event, in a picture that is drawn.
  virtual void Execute(const Camera&) {}
};

/// The passes of the picture that is being made.
class RenderPasses {
 public:
  /// For listeners of View::OnBeginCamera(): the pass is part of that one picture.
  static void Enqueue(std::shared_ptr<RenderPass> pass);

  // For who draws.

  static void Clear();
  static void Configure();
  /// Those that haven't run yet, by their events; and all that are left.
  static void RunUpTo(RenderPassEvent event, const Camera& camera);
  static void RunRest(const Camera& camera);
  /// Those that have run will run again, for the other eye.
  static void Repeat();
};

/// An asset that adds passes to the pictures of all cameras.
class RendererFeature : public Asset {
 public:
  virtual void Create() = 0;
  virtual void AddRenderPasses(const Camera& camera) = 0;
};

/// Lets features work while it is enabled.
class RendererFeatures : public Component {
 public:
  std::vector<Ref<RendererFeature>> features;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void AddPasses(Ref<Camera> camera);
};
BOOST_DESCRIBE_STRUCT(RendererFeatures, (), (features))

}  // namespace engine
