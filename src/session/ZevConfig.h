#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Types.h"
#include "session/UserProfile.h"

namespace zevrin::session {

enum class EnterPermission { OnlyOwner, OnlyRegistered, All };

/// What the name of a scene says, if it leads to somebody's plot: "ZevFarmParcel_12".
struct EnterSceneData {
  std::string RawSceneString;
  std::string SceneName;
  std::string ParcelId;
  EnterPermission enterPermission = EnterPermission::OnlyOwner;
};

/// The session: who is signed in, and where he wants to go. What it knows belongs to the run and
/// can be read from anywhere; the component of the first scene lets scenes change it and hear of
/// it.
class ZevConfig : public engine::Component {
 public:
  static constexpr std::string_view ZevFarmParcelScenePrefix = "ZevFarmParcel_";

  /// The first one.
  inline static engine::Ref<ZevConfig> Instance;

  /// Proves to the backend who is signed in; empty for nobody.
  inline static std::string ZevAuthorizationToken;
  static bool IsTokenSet() { return !ZevAuthorizationToken.empty(); }

  /// None until somebody has signed in. Setting it tells everybody.
  static const std::optional<UserProfile>& userProfile();
  static void SetProfile(UserProfile profile);
  inline static engine::Event<UserProfile> onProfileSet;
  static bool IsLoggedIn() { return userProfile() && userProfile()->user_id != 0; }

  inline static int maxPlayersCount = 50;
  inline static int parcelId = 0;
  inline static std::string networkRoomName;
  inline static std::string additionalVersionString;  // of the rooms that people meet in
  static constexpr auto kUsualSpace = "Wardrobe";
  inline static std::string defaultSceneName = kUsualSpace;
  inline static bool isDefaultLinked = false;  // somebody wants to go there, by a link
  inline static std::string nextSceneName = "Rooftop";
  inline static bool UseEnterSceneData = false;
  inline static EnterSceneData enterSceneData;
  static bool IsEnterZevFarmParcelById();

  engine::Event<std::string> OnZevTokenSet;
  engine::Event<std::string> OnSceneLoadRequested;  // by name
  engine::Event<> OnZevTokenReset;
  int defaultNetworkSendRate = 15;

  /// Signs somebody in who has this token, and asks for his profile.
  void SetToken(const std::string& token);
  void FindZevLoginAndGetProfile();
  /// Signs out.
  void ResetToken();

  /// Choose where to go next; nothing is loaded yet.
  void SetSceneName(const std::string& name);
  void SetNextSceneName(const std::string& name);

  void LoadDefaultScene();
  void LoadNextScene() { OnSceneLoadRequested.Raise(nextSceneName); }
  void LoadSceneRequest(const std::string& name) { OnSceneLoadRequested.Raise(name); }
  /// Whether the present request leads somebody just to where people begin. If the world lacks that
  /// place, another will do.
  static bool IsBeginning() { return isBeginning_; }

  // What an embedding host may ask for.
  void SetNetworkRoomName(const std::string& name);
  void SetParcelId(int id) { parcelId = id; }
  void SetAppVersion(const std::string& version);
  void SetDebugMode(bool debugMode);
  void SetDevConfig();
  void SetProdConfig();
  void SetBaseURLDefault() { LoadNextScene(); }
  void SetNetworkRate(int rate);  // has no effect any more, nor has the next
  void SetMaxPlayers(int count);
  void LoadVirevara() { SetSceneName("VireVara"); }
  void LoadVirevaraFull();
  void LoadMultiplayer();

 protected:
  void WhenCreated() override;

 private:
  /// Returns the name of the scene itself.
  static std::string ParseEnterSceneData(const std::string& name);

  inline static bool isBeginning_ = false;
};
BOOST_DESCRIBE_STRUCT(ZevConfig, (),
                      (OnZevTokenSet, OnSceneLoadRequested, OnZevTokenReset, defaultNetworkSendRate,
                       SetToken, FindZevLoginAndGetProfile, ResetToken, SetSceneName,
                       SetNextSceneName, LoadDefaultScene, LoadNextScene, LoadSceneRequest,
                       SetNetworkRoomName, SetParcelId, SetAppVersion, SetDebugMode, SetDevConfig,
                       SetProdConfig, SetBaseURLDefault, SetNetworkRate, SetMaxPlayers,
                       LoadVirevara, LoadVirevaraFull, LoadMultiplayer))

}  // namespace zevrin::session
