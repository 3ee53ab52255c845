#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace zevrin::games::course {

/// Turns its object as time goes by. With one global time, all clients see the same.
class Swing : public engine::Component {
 public:
  float offset = 0;
  float globalTime = 0;
  float localTime = 0;  // seconds
  float speedMod = 2;

  virtual void SetGlobalTime(float time) { globalTime = time; }
  /// Adds what is left over whole periods of a sine, and starts the local time anew.
  void AddOffset(float more);

 protected:
  virtual void Turn() = 0;
  float Phase() const { return globalTime + offset + localTime * speedMod; }

 private:
  void EachFrame() final;
};
BOOST_DESCRIBE_STRUCT(Swing, (),
                      (offset, globalTime, localTime, speedMod, SetGlobalTime, AddOffset))

/// Round and round about y; speedMod is degrees a second.
class SpinPlatform : public Swing {
 private:
  void Turn() override;
};
BOOST_DESCRIBE_STRUCT(SpinPlatform, (Swing), ())

/// To and fro about x; speedMod is radians of the sine a second.
class Pendulum : public Swing {
 public:
  float limit = 30;  // degrees to each side

 private:
  void Turn() override;
};
BOOST_DESCRIBE_STRUCT(Pendulum, (Swing), (limit))

/// To and fro about z, and tells of it. Its offset and global time are seconds.
class Pendulum1 : public Swing {
 public:
  float limit = 30;  // degrees to each side
  engine::Event<float> onTimeUpdate;
  engine::Event<float> onAngleUpdate;

  /// Starts the local time anew.
  void SetGlobalTime(float time) override;

 private:
  void Turn() override;
};
BOOST_DESCRIBE_STRUCT(Pendulum1, (Swing), (limit, onTimeUpdate, onAngleUpdate))

}  // namespace zevrin::games::course
