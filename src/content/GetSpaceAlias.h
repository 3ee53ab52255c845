#pragma once
#include <optional>
#include <string>
#include <vector>

#include "session/BaseZevApiRequest.h"

namespace zevrin::content {

struct Pos {
  int x = 0, y = 0;
};
BOOST_DESCRIBE_STRUCT(Pos, (), (x, y))

/// A space as the backend lists it.
struct SpaceAliaseData {
  int id = 0;
  std::string public_name;  // what people read
  std::string description;
  std::string comment;
  std::string image_url;
  std::string portal_image_url;  // what portals to it show
  std::string frontend_name;
  std::string backend_name;
  std::string engine_name;  // of the scene that shows it
  std::string module_link;  // where the catalog is that has the scene
  int owner_id = 0;
  Pos position;

  bool IsHidden() const { return comment.find("hidden") != std::string::npos; }
};
BOOST_DESCRIBE_STRUCT(SpaceAliaseData, (),
                      (id, public_name, description, comment, image_url, portal_image_url,
                       frontend_name, backend_name, engine_name, module_link, owner_id, position))

struct SpaceAliaseResponse : session::ZevResponse<std::vector<SpaceAliaseData>> {
  bool hasList = true;  // an empty one is a list, too
  bool IsComplete() const { return hasList; }
};

}  // namespace zevrin::content

template <>
struct engine::JsonForm<zevrin::content::SpaceAliaseResponse> {
  static bool Read(JsonReader&, const Json&, zevrin::content::SpaceAliaseResponse&);
  static Json Write(const zevrin::content::SpaceAliaseResponse&);
};

namespace zevrin::content {

/// Asks for the spaces of the world.
class GetSpaceAlias : public session::BaseZevApiGetRequest<SpaceAliaseResponse> {
 public:
  static constexpr auto kPath = "/api/v1/virtual-space/space-aliases";

  /// The last answer that anybody got in this run.
  inline static std::optional<SpaceAliaseResponse> cachedResponse;
  /// Spaces move: once one hasn't opened, the way into the next asks anew.
  inline static bool isOutdated = false;
  engine::Event<SpaceAliaseResponse> OnGetSpaceAliasSuccess;

 protected:
  std::string CreateUrl() override { return session::ApiUrl(kPath); }
  bool IsAwaited() const override { return isAwaited; }  // whoever sends it asks again
  void OnSuccessCallback(const SpaceAliaseResponse& response) override;
};
BOOST_DESCRIBE_STRUCT(GetSpaceAlias, (session::BaseZevApiGetRequest<SpaceAliaseResponse>), ())

}  // namespace zevrin::content
