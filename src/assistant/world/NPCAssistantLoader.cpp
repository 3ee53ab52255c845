/*
 * Fetches a character's data over HTTP by its id and, if the answer is complete, puts a copy of
 * the template below this object and has it load the model. LoadNPC starts the routine, GetNPCData
 * waits for the answer, and Spawn checks it before it copies, so an incomplete answer leaves no
 * child behind.
 */
#include "assistant/world/NPCAssistantLoader.h"

#include "engine/models/ModelImporter.h"
#include "engine/text/Encoding.h"
#include "session/ReadAnswer.h"

namespace zevrin::assistant::world {

using namespace engine;

void NPCAssistantLoader::LoadNPC() {
  if (loadedNPC_) Destroy(std::exchange(loadedNPC_, nullptr).Get());
  // An answer still awaited for an earlier id would otherwise spawn a second character beside the
  // new one.
  StopRoutines();
  StartRoutine(GetNPCData(npcID));
}

void NPCAssistantLoader::LoadNPC(const std::string& id) {
  if (id.empty()) return;
  npcID = id;
  LoadNPC();
}

Routine NPCAssistantLoader::GetNPCData(std::string id) {
  WebRequest request("GET", serviceUrl + "/api/" + PercentEncode(id));
  request.Send();
  co_await request.Completion();
  if (request.Result() != WebResult::Success) {
    co_return LogError(request.Address() + " error: " + request.Error());
  }
  if (const auto data = session::ReadAnswer<NPCData>(request)) Spawn(*data);
}

void NPCAssistantLoader::Spawn(const NPCData& data) {
  LogInfo("Chat ID: " + data.chatId + ", Assistant ID: " + data.assistantID +
          ", Model URL: " + data.modelUrl);
  if (data.modelUrl.empty()) return LogError("Model URL is empty");
  if (data.apiKey.empty()) return LogError("API Key is empty");
  if (data.assistantID.empty()) return LogError("Assistant ID is empty");
  loadedNPC_ = &Copy(*npcTemplate, &GetTransform());
  Ref(loadedNPC_->GetDownwards<ModelLoader>(Seen::All))->Load(data.modelUrl);
}

}  // namespace zevrin::assistant::world
