#pragma once
#include <string>

#include "engine/scene/Asset.h"

namespace engine {

/// A named block of text: what a file that ends in ".txt" or ".csv" is among the assets.
class TextAsset : public Asset {
 public:
  std::string text;

  static TextAsset& Make(std::string name, std::string text) {
    auto& asset = Assets::Make<TextAsset>(std::move(name));
    asset.text = std::move(text);
    return asset;
  }
};

}  // namespace engine
