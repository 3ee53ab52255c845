#pragma once
#include <boost/describe/class.hpp>
#include <compare>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "quellin/foundation/MessageTypes.h"

// A replication schema as data. Whoever builds the schema fills these records; at run time only the
// source texts are read.

namespace quellin {

/// Settings of an encoding, by name.
using DictionaryOfStringString = std::map<std::string, std::string>;

struct BaseDefinition {
  int id = 0;
  std::string name;
};

/// A field of a component, command or input.
struct ComponentMemberDescription {
  std::string variableName;           // in the schema
  std::string generatedVariableName;  // in the code
  std::string typeName;               // in the schema
  std::string generatedTypeName;      // in the code
  std::string bitMask;
  int fieldOffset = 0;
  bool isEnum = false;
  DictionaryOfStringString overrides;
};

struct ComponentDefinition : BaseDefinition {
  std::string bitMasks;
  std::vector<ComponentMemberDescription> members;
  DictionaryOfStringString overrides;
  int totalSize = 0;
  std::string baseComponentName;      // the component that this one specialises
  bool generatedByArchetype = false;  // for a level of detail
  std::string bakeConditional;
};

struct EnumDefinition : BaseDefinition {
  std::vector<std::string> names;
  std::vector<std::string> values;
  int bits = 0;
  int min = 0;
  int max = 0;
};

struct CommandDefinition : BaseDefinition {
  std::vector<ComponentMemberDescription> members;
  MessageTarget routing = MessageTarget::All;
  int totalSize = 0;
  std::string bakeConditional;
};

struct InputDefinition : BaseDefinition {
  std::vector<ComponentMemberDescription> members;
  int totalSize = 0;
};

struct ArchetypeItemField {
  std::string fieldName;
  DictionaryOfStringString overrides;
};

struct ArchetypeItem {
  int id = 0;
  int baseComponentId = 0;
  std::string componentName;
  std::string bakeConditional;
  std::vector<ArchetypeItemField> fields;
};

struct ArchetypeLOD {
  int level = 0;
  std::vector<ArchetypeItem> items;
  float distance = 0;
  std::vector<std::string> excludedComponentNames;
};

struct ArchetypeDefinition : BaseDefinition {
  std::vector<ArchetypeLOD> lods;
};

struct SchemaDefinition {
  std::string schemaId;
  std::vector<ComponentDefinition> componentDefinitions;
  std::vector<CommandDefinition> commandDefinitions;
  std::vector<ArchetypeDefinition> archetypeDefinitions;
  std::vector<InputDefinition> inputDefinitions;
  std::map<std::string, EnumDefinition> enumDefinitions;
};

/// Ordered by identifier.
struct SchemaAsset {
  std::string raw;  // the source text
  std::string identifier;
  SchemaDefinition schemaDefinition;

  friend auto operator<=>(const SchemaAsset& a, const SchemaAsset& b) {
    return a.identifier <=> b.identifier;
  }
};
BOOST_DESCRIBE_STRUCT(SchemaAsset, (), (raw, identifier))

struct BakedComponent {
  ComponentDefinition componentDefinition;
  std::vector<ArchetypeDefinition> archetypes;
  bool hasRefFields = false;  // some member refers to an entity
  std::vector<ComponentMemberDescription> fieldsWithSimFrames;
};

struct BakedCommand {
  CommandDefinition commandDefinition;
  bool hasRefFields = false;
};

/// The last id given to each kind.
struct IdOffsets {
  int componentId = -1;
  int commandId = -1;
  int archetypeId = -1;
  int inputId = -1;
};

struct ComponentMember {
  std::string memberNameInComponentData;
  std::string memberNameInEngineComponent;
  std::string bindingName;
  std::string bindingGuid;
  std::string bindingClassName;
  std::string propertyGetter;
  std::string propertySetter;
  std::string propertyGeneratedType;
  std::string propertyBitMask;
};

struct SyncedComponent {
  std::string componentName;
  bool needCachedProperty = false;
  std::string property;
  std::string propertyType;
  std::string engineComponentType;
  bool overrideSetter = false;
  bool overrideGetter = false;
  std::uint32_t fieldMasks = 0;
  std::vector<ComponentMember> membersInfo;
  std::string bakeConditional;

  std::string FieldMasksString() const;  // 32 binary digits
};

struct CommandParameterInfo {
  std::string name;
  std::string bakedType;
  std::string type;
  bool isEnum = false;
};

struct CommandDescription {
  std::string commandName;
  std::string methodName;
  std::string methodDeclaringClass;
  std::string bindingName;
  std::string bindingGuid;
  std::string routing;
  std::vector<CommandParameterInfo> parametersInfo;
  std::string bakeConditional;
  std::vector<std::string> classInterfaces;

  std::string Signature() const;  // the parameters' types in brackets
};

/// A networked behaviour with what it replicates.
struct SyncedBehaviour {
  std::string behaviourName;
  std::string unmangledBehaviourName;
  std::string assetId;
  bool isGlobal = false;
  std::vector<SyncedComponent> components;
  std::vector<CommandDescription> commands;
};

}  // namespace quellin
