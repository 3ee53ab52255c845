/*
 * Enters the components of this module into the type registry, with the methods that can be called
 * by name and the names of their arguments. RegisterWorldTypes is the entry point and calls
 * RegisterTools for those that the assistant uses as tools. Overloaded methods are narrowed to one
 * signature before they are entered.
 */
#include "assistant/world/WorldTypes.h"

#include "assistant/world/AwarenessBehaviour.h"
#include "assistant/world/GalleryNavigator.h"
#include "assistant/world/Hands.h"
#include "assistant/world/LipSync.h"
#include "assistant/world/ListeningAssistant.h"
#include "assistant/world/NPCAssistantLoader.h"
#include "assistant/world/SpareMicrophone.h"
#include "assistant/world/ZevAIAgoraCommutator.h"
#include "engine/scene/ForSpaces.h"

namespace zevrin::assistant::world {
namespace {

using engine::Types;
using Text = const std::string&;

/// Of several methods with one name, the one that takes these.
template <class... Parameters, class Class>
constexpr auto Taking(void (Class::*method)(Parameters...)) {
  return method;
}

void RegisterTools() {
  Types::Add<ObjectDescription>()
      .Method<&ObjectDescription::AddTag>("AddTag", {"tag"})
      .Method<&ObjectDescription::RemoveTag>("RemoveTag", {"tag"})
      .Method<&ObjectDescription::SetStateDescription>("SetStateDescription", {"description"});
  Types::Add<AwarenessBehaviour>().Method<&AwarenessBehaviour::InspectObjectByName>(
      "InspectObjectByName", {"name"});
  // Of namesakes, the assistant gets the first.
  constexpr auto kGoToTexts = Taking<Text, Text, Text>(&GalleryNavigator::GoToCoordinates);
  // Naming an overloaded method alone would be ambiguous as a template argument; the parameter
  // list given to Taking leaves one that fits, and the class is deduced from it.
  constexpr auto kGoToVector = Taking<const engine::Vector3&>(&GalleryNavigator::GoToCoordinates);
  // So the version with three texts must stay ahead of the one with a vector: a tool call brings
  // sx, sy and sz as separate arguments.
  Types::Add<GalleryNavigator>()
      .Method<&GalleryNavigator::GoToDestination>("GoToDestination", {"s"})
      .Method<&GalleryNavigator::GoToPointN>("GoToPointN", {"n"})
      .Method<&GalleryNavigator::SelectPointN>("SelectPointN", {"n"})
      .Method<&GalleryNavigator::FollowPlayerByName>("FollowPlayerByName", {"name"})
      .Method<kGoToTexts>("GoToCoordinates", {"sx", "sy", "sz"})
      .Method<kGoToVector>("GoToCoordinates", {"coords"});
  Types::Add<InteractorBehaviour>()
      .Requires<AwarenessBehaviour>()
      .Method<&InteractorBehaviour::InteractWithObject>("InteractWithObject", {"objectName"});
  Types::Add<BuilderBehaviour>().Requires<AwarenessBehaviour>().Method<&BuilderBehaviour::Build>(
      "Build", {"templateName"});
}

}  // namespace

void RegisterWorldTypes() {
  Types::Add<ZevAIAgoraCommutator>()
      .Method<Taking<Text>(&ZevAIAgoraCommutator::SelectVoiceStream)>("SelectVoiceStream",
                                                                      {"combinedId"})
      .Method<&ZevAIAgoraCommutator::SendTranscriptionToOpenAI>("SendTranscriptionToOpenAI",
                                                                {"transcript", "sourceId"});
  Types::Add<SpareMicrophone>().Requires<MicAudioStreamer>();

  // Lives until the function returns, so the order counts: the types below are added while it
  // exists, the two above before it.
  const engine::ForSpaces rest;
  RegisterTools();
  // The LoadNPC without parameters needs a cast. Taking with an empty list would have its
  // parameters deduced, and then both overloads would fit.
  Types::Add<NPCAssistantLoader>()
      .Method<Taking<Text>(&NPCAssistantLoader::LoadNPC)>("LoadNPC", {"id"})
      .Method<static_cast<void (NPCAssistantLoader::*)()>(&NPCAssistantLoader::LoadNPC)>("LoadNPC");
  Types::Add<ListeningAssistant>().OnlyLent();
  Types::Add<LipSync>();
  Types::Add<LipSyncMeshFinder>();
}

}  // namespace zevrin::assistant::world
