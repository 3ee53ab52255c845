#pragma once
#include <string>
#include <vector>

#include "content/LoadAllCatalogs.h"

// Catalogs as the backend's configurations list them. The way into a space goes by GetSpaceAlias.

namespace zevrin::content {

struct ExternalCatalogsDictResponse {
  static constexpr auto kKey = "ExternalCatalogsDict";  // of that configuration
  SceneCatalogsData data;
};
BOOST_DESCRIBE_STRUCT(ExternalCatalogsDictResponse, (), (data))

struct ListResponse {
  std::vector<std::string> ExternalCatalogsList;
};
BOOST_DESCRIBE_STRUCT(ListResponse, (), (ExternalCatalogsList))

struct ExternalCatalogsResponse {
  ListResponse data;
};
BOOST_DESCRIBE_STRUCT(ExternalCatalogsResponse, (), (data))

}  // namespace zevrin::content
