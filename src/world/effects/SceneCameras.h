#pragma once
#include "engine/json/MathForms.h"
#include "engine/scene/Types.h"
#include "engine/ui/Camera.h"

namespace zevrin::world::effects {

/// Lets the camera of its object look as another one does, from a place beside that.
class OffsetCamera : public engine::Component {
 public:
  engine::Ref<engine::Camera> m_MainCamera;
  engine::Vector3 m_Offset;  // in the world's axes

  void SetOffset(const engine::Vector3& offset) { m_Offset = offset; }
  engine::Vector3 GetOffset() const { return m_Offset; }
  /// To the other side.
  void ToggleOffset() { m_Offset = -m_Offset; }
  /// It follows only when this is called.
  void UpdateWithOffset();
};
BOOST_DESCRIBE_STRUCT(OffsetCamera, (),
                      (m_MainCamera, m_Offset, SetOffset, GetOffset, ToggleOffset,
                       UpdateWithOffset))

/// Gives the camera of its object a texture of its own to draw on.
class ScreenCamera : public engine::Component {
 public:
  float m_RenderTextureScale = 1;  // of what the camera would draw on otherwise

  /// Makes the texture anew.
  void UpdateTarget();

 protected:
  void WhenCreated() override { UpdateTarget(); }
  void WhenDestroyed() override { Release(); }

 private:
  void Release();

  engine::Ref<engine::Texture> target_;
};
BOOST_DESCRIBE_STRUCT(ScreenCamera, (), (m_RenderTextureScale, UpdateTarget))

}  // namespace zevrin::world::effects
