#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/SceneObject.h"

namespace zevrin::assistant::world {

/// What the service tells of a character.
struct NPCData {
  std::string chatId, assistantID;
  std::string modelUrl;  // the link to its model
  std::string apiKey;    // a secret
  std::string gender;
};
BOOST_DESCRIBE_STRUCT(NPCData, (), (chatId, assistantID, modelUrl, apiKey, gender))

/// Asks a service for a character that stands for an assistant, and puts it below its object.
class NPCAssistantLoader : public engine::Component {
 public:
  std::string serviceUrl;  // like "https://characters.example"
  std::string npcID;
  engine::Ref<engine::SceneObject> npcTemplate;  // has a ModelLoader

  /// The present character goes at once, and a load that is under way is given up.
  void LoadNPC();
  /// Nothing happens for an empty id.
  void LoadNPC(const std::string& id);
  engine::SceneObject* loadedNPC() const { return loadedNPC_.Get(); }

 protected:
  void WhenStarted() override { LoadNPC(); }

 private:
  engine::Routine GetNPCData(std::string id);
  void Spawn(const NPCData& data);

  engine::Ref<engine::SceneObject> loadedNPC_;
};
BOOST_DESCRIBE_STRUCT(NPCAssistantLoader, (), (serviceUrl, npcID, npcTemplate))

}  // namespace zevrin::assistant::world
