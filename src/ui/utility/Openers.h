#pragma once
#include <string>

#include "engine/scene/Types.h"

// Components that open something outside the program.

namespace zevrin::ui::utility {

/// Opens the product's page on a social network in the user's browser.
class OpenURL : public engine::Component {
 public:
  std::string address;

  void OpenURLclick();
};
BOOST_DESCRIBE_STRUCT(OpenURL, (), (address, OpenURLclick))

/// Opens any page in the user's browser.
class OpenLinkBehaviour : public engine::Component {
 public:
  void OpenURL(const std::string& url);
};
BOOST_DESCRIBE_STRUCT(OpenLinkBehaviour, (), (OpenURL))

/// Lets the user choose one of his pictures.
class EditorFileInteractor : public engine::Component {
 public:
  engine::Event<std::string> OnPathSet;  // unless he chose none
  engine::Event<> OnNoDialog;            // his desktop lacks the one in which he would choose

  void OpenExplorer();
  const std::string& Path() const { return path_; }

 private:
  std::string path_;
};
BOOST_DESCRIBE_STRUCT(EditorFileInteractor, (), (OnPathSet, OnNoDialog, OpenExplorer, Path))

}  // namespace zevrin::ui::utility
