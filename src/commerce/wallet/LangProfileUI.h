#pragma once
#include "commerce/wallet/SwitchGroupButton.h"
#include "session/ProfileRequests.h"

namespace zevrin::commerce::wallet {

/// A row with a button for each language. For those that it lacks it makes some like the last.
class LangProfileUI : public engine::Component {
 public:
  static constexpr int WAIT_ID = 0, ELEMENTS_ID = 1;

  engine::Ref<engine::SceneObject> elementsHolder, waitHolder;
  std::vector<engine::Ref<SwitchGroupButton>> emailLangButtons;
  engine::Color activeColor, inactiveColor;
  std::string currActiveId;  // the TextValue of the chosen one

  void SetView(int view);
  void UpdateElements();

 protected:
  virtual void LangButtonListener(const std::string& langId, int id) = 0;
  void WhenCreated() override;

 private:
  void AddMissingButtons();
};
BOOST_DESCRIBE_STRUCT(LangProfileUI, (),
                      (elementsHolder, waitHolder, emailLangButtons, activeColor, inactiveColor,
                       SetView, UpdateElements))

/// The language of the program. Its buttons stand in the order of engine::Locales::All().
class AppLangProfileUI : public LangProfileUI {
 protected:
  void LangButtonListener(const std::string& langId, int id) override;
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(AppLangProfileUI, (LangProfileUI), ())

/// The language that the backend writes to the person in. The scene sends the first request.
class EmailLangProfileUI : public LangProfileUI {
 public:
  engine::Ref<session::LanguageGetApiRequest> langGetRequest;
  engine::Ref<session::LanguagePostApiRequest> langPostRequest;

 protected:
  void LangButtonListener(const std::string& langId, int id) override;
  void WhenEnabled() override;
  void WhenDisabled() override { ListenToRequests(false); }

 private:
  void ListenToRequests(bool listens);
  void OnLanguage(const session::LanguageResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(EmailLangProfileUI, (LangProfileUI), (langGetRequest, langPostRequest))

}  // namespace zevrin::commerce::wallet
