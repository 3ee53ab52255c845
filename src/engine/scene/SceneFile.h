#pragma once
#include <string>
#include <string_view>

#include "engine/json/Json.h"
#include "engine/scene/Scene.h"

namespace engine {

class Asset;
class Transform;

/// Makes the objects of a scene file in the active scene, or below a parent. What can't be read
/// gives a warning that names file and place; the rest is made all the same. `docs/scenes.md` shows
/// the format.
std::vector<SceneObject*> BuildObjects(const Json& file, const std::string& fileName,
                                       Transform* parent = nullptr);

/// Opens a scene of the asset folders by key: "scenes/Rooftop". Fails when there is no such file or
/// it is no JSON.
SceneLoading OpenScene(std::string_view key, LoadMode mode = LoadMode::Single,
                       bool activate = true);

/// A template of the asset folders by key: "templates/Guest". Read once; none, with an error line,
/// when it can't be had. While a stranger's file is read, one of the program comes as the
/// stranger's own: see Reading::PlaceOfOwn().
SceneObject* Template(std::string_view key);
/// The same of any other asset.
Asset* AssetForReader(std::string_view key);
/// " (did you mean spaces/Hall/templates/Lamp?)" for a key that leaves out the space, else nothing.
std::string DidYouMeanOwn(std::string_view key);
/// Ends the templates whose keys lie below a folder.
void ReleaseTemplatesBelow(const std::string& folder);

}  // namespace engine
