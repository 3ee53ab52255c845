#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"
#include "engine/scene/SharedReference.h"

namespace zevrin::games::course {

/// Keeps a shared number from run to run, as the preference of its name; a downloaded space's apart
/// from the program's. It starts at 0.
class SaveLoadIntAtom : public engine::Component {
 public:
  engine::Ref<engine::SharedInt> atomVariable;

 protected:
  void WhenEnabled() override;
  void WhenStarted() override;
  void WhenDisabled() override;

 private:
  void Save(int value);
};
BOOST_DESCRIBE_STRUCT(SaveLoadIntAtom, (), (atomVariable))

/// Lets events count.
class IntReferenceHelper : public engine::Component {
 public:
  engine::IntReference intReference;

  void Set(int value) { intReference.Set(value); }
  void Add(int more);
};
BOOST_DESCRIBE_STRUCT(IntReferenceHelper, (), (intReference, Set, Add))

/// Makes a reference follow a variable.
class IntVariableSyncValue : public engine::Component {
 public:
  engine::Ref<engine::SharedInt> intVariable_local;
  engine::IntReference intReference;
  bool trigerInitialEvents = true;  // also each time that it is switched on

  void SyncValue(int value) { intReference.Set(value); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(IntVariableSyncValue, (),
                      (intVariable_local, intReference, trigerInitialEvents, SyncValue))

}  // namespace zevrin::games::course
