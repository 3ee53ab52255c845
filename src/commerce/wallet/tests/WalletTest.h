/*
 * Sets up a world for wallet page tests and gives them short verbs to drive a page: open its
 * template, type into a field, press a button, then read what is seen. The constructor puts
 * assets, culture, component types and a web answer in place before a page is opened. Open and
 * Press run frames before they return, while Type does not, so what takes frames to follow from
 * typing shows only after a later Settle.
 */
#pragma once
#include "commerce/tests/CommerceTest.h"
#include "commerce/wallet/WalletTypes.h"
#include "engine/scene/Asset.h"
#include "engine/text/Culture.h"
#include "engine/text/DateTime.h"
#include "engine/text/Texts.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "session/account/AccountTypes.h"
#include "ui/media/MediaTypes.h"
#include "ui/utility/UtilityTypes.h"

namespace zevrin::commerce::wallet {

/// The wallet's own pages, before a backend that is a table.
struct WalletTest : CommerceTest {
  WalletTest() {
    engine::Assets::AddFolder(ASSETS);
    engine::Culture::SetCurrent("en-US");
    ui::media::RegisterMediaTypes();
    ui::utility::RegisterUtilityTypes();
    session::account::RegisterAccountTypes();
    RegisterWalletTypes();
    web.Answer("POST /index/rates/zvn/usd", R"({"data": {"rate": 0.5}})");
  }

  void Open(const std::string& page) {
    engine::Copy(*engine::Template("templates/wallet/" + page)).SetActive(true);
    Settle();
  }
  void Settle() { world.Frames(10); }
  void Press(const std::string& button) {
    Find<engine::Button>(button).OnSubmit();
    Settle();
  }
  static void Type(const std::string& field, const std::string& text) {
    Find<engine::InputField>(field).SetText(text);
  }

  static bool IsSeen(const std::string& name) { return engine::Scenes::FindObject(name); }
  static bool IsFree(const std::string& button) {
    return Find<engine::Button>(button).interactable;
  }
  /// All that is written on an object and below it.
  static std::string TextOf(const std::string& name) {
    std::vector<std::string> texts;
    for (const auto* label : engine::Scenes::FindObject(name)->GetAllDownwards<engine::Label>()) {
      texts.push_back(label->text);
    }
    // Labels that read "Send" and "12" come back as "Send|12", and an object without labels gives
    // an empty string.
    return engine::Join(texts, "|");
  }
  template <class T>
  static std::size_t Count(const std::string& holder) {
    return engine::Scenes::FindObject(holder)->GetAllDownwards<T>().size();
  }
};

}  // namespace zevrin::commerce::wallet
