#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

// What an input asset's file says, member for member.

namespace engine {

/// Connects a control with an action. A composite makes one value out of several controls: its path
/// is its kind ("Dpad"), and its parts follow it, with the names of their roles ("up").
struct InputBinding {
  std::string name;
  std::string id;
  std::string path;
  std::string interactions;
  std::string processors;
  std::string groups;  // separated by ";"
  std::string action;
  bool isComposite = false;
  bool isPartOfComposite = false;
};
BOOST_DESCRIBE_STRUCT(InputBinding, (),
                      (name, id, path, interactions, processors, groups, action, isComposite,
                       isPartOfComposite))

struct InputActionData {
  std::string name;
  std::string type;  // "Value", "Button" or "PassThrough"
  std::string id;
  std::string expectedControlType;
  std::string processors;
  std::string interactions;
  bool initialStateCheck = false;
};
BOOST_DESCRIBE_STRUCT(InputActionData, (),
                      (name, type, id, expectedControlType, processors, interactions,
                       initialStateCheck))

struct InputMapData {
  std::string name;
  std::string id;
  std::vector<InputActionData> actions;
  std::vector<InputBinding> bindings;
};
BOOST_DESCRIBE_STRUCT(InputMapData, (), (name, id, actions, bindings))

/// Devices that people use together. A missing one keeps nobody from using the others.
struct InputScheme {
  struct Device {
    std::string devicePath;
    bool isOptional = false;
    bool isOR = false;
  };
  std::string name;
  std::string bindingGroup;
  std::vector<Device> devices;
};
BOOST_DESCRIBE_STRUCT(InputScheme::Device, (), (devicePath, isOptional, isOR))
BOOST_DESCRIBE_STRUCT(InputScheme, (), (name, bindingGroup, devices))

struct InputAssetData {
  int version = 1;
  std::string name;
  std::vector<InputMapData> maps;
  std::vector<InputScheme> controlSchemes;
};
BOOST_DESCRIBE_STRUCT(InputAssetData, (), (version, name, maps, controlSchemes))

}  // namespace engine
