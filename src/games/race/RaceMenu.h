#pragma once
#include "games/race/AnswerListener.h"

namespace zevrin::games::race {

using SkyrushNFTResponse = session::ZevResponse<bool>;

/// Asks whether the player holds an NFT of the race.
class GetSkyrushNFTApiRequest : public session::BaseZevApiBearerGetRequest<SkyrushNFTResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/is-skyrush-holder"); }
};
BOOST_DESCRIBE_STRUCT(GetSkyrushNFTApiRequest,
                      (session::BaseZevApiBearerGetRequest<SkyrushNFTResponse>), ())

class ZevSkyrushNFTHandler : public AnswerListener<GetSkyrushNFTApiRequest> {
 public:
  ZevSkyrushNFTHandler() : AnswerListener("ZevSkyrushNFTHandler", "SkyrushNFT") {}

  engine::Event<bool> OnSkyrushNFTSet;  // only for a holder, so always true
  engine::Ref<GetSkyrushNFTApiRequest> _getSkyrushNFTApiRequest;

 private:
  engine::Ref<GetSkyrushNFTApiRequest> Heard() const override { return _getSkyrushNFTApiRequest; }
  void Take(const SkyrushNFTResponse& answer) override;
};
BOOST_DESCRIBE_STRUCT(ZevSkyrushNFTHandler, (), (OnSkyrushNFTSet, _getSkyrushNFTApiRequest))

/// Beside an AddressableSceneLoader: opens the race room that the player has picked.
class SkyrushShopUI : public engine::Component {
 public:
  std::string selected_room_uid;  // the name of its scene

  void SetRoomUID(const std::string& room) { selected_room_uid = room; }
  /// Without a room that is an error, and the loader's default scene opens.
  void LoadSelectedLevel();
};
BOOST_DESCRIBE_STRUCT(SkyrushShopUI, (), (selected_room_uid, SetRoomUID, LoadSelectedLevel))

}  // namespace zevrin::games::race
