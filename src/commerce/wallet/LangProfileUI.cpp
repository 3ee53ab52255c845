/*
 * Wires a row of language buttons and paints the chosen one. The base class makes the buttons and
 * hands each press, as a code and a position, to its subclasses. The one for the program switches
 * by position and paints at once; the one for mail sends the code and paints when the backend has
 * answered.
 */
#include "commerce/wallet/LangProfileUI.h"

#include "engine/platform/Locales.h"
#include "engine/scene/Listen.h"
#include "engine/text/Format.h"
#include "session/account/ZevLocalization.h"

namespace zevrin::commerce::wallet {

using session::account::ZevLocalization;

void LangProfileUI::AddMissingButtons() {
  const auto& languages = engine::Locales::All();
  // Two buttons and five languages give three copies, for the languages at 2, 3 and 4. Without a
  // button there is nothing to copy, and the row stays empty.
  while (!emailLangButtons.empty() && emailLangButtons.size() < languages.size()) {
    const auto& last = emailLangButtons.back()->Owner();
    auto& button = Copy(last, last.GetTransform().Parent());
    emailLangButtons.emplace_back(button.Get<SwitchGroupButton>());
    emailLangButtons.back()->Say(languages[emailLangButtons.size() - 1].code);
  }
}

void LangProfileUI::WhenCreated() {
  // Comes first, so that the copies are wired below as well.
  AddMissingButtons();
  int id = 0;
  for (const auto& button : emailLangButtons) {
    // The code is taken as it stands now; the position is that of the button in the list.
    button->Setup(this, [this, code = button->TextValue, id] { LangButtonListener(code, id); });
    ++id;
  }
}

void LangProfileUI::SetView(int view) {
  // Painted before it is shown.
  if (view == ELEMENTS_ID) UpdateElements();
  if (waitHolder) waitHolder->SetActive(view == WAIT_ID);
  elementsHolder->SetActive(view == ELEMENTS_ID);
}

void LangProfileUI::UpdateElements() {
  for (const auto& button : emailLangButtons) {
    button->Paint(button->TextValue == currActiveId, activeColor, inactiveColor);
  }
}

void AppLangProfileUI::WhenCreated() {
  LangProfileUI::WhenCreated();
  // Marks the button of the language in use, after the base has wired them all. Only the position
  // counts here.
  LangButtonListener("", ZevLocalization::Chosen());
}

void AppLangProfileUI::LangButtonListener(const std::string&, int id) {
  ZevLocalization::Instance->ChangeLang(id);
  // The language is changed even if no button stands for it; then the marks stay as they are.
  if (id < 0 || id >= std::ssize(emailLangButtons)) return;
  currActiveId = emailLangButtons[static_cast<std::size_t>(id)]->TextValue;
  SetView(ELEMENTS_ID);
}

void EmailLangProfileUI::WhenEnabled() {
  // Shows the last known choice until an answer comes.
  SetView(ELEMENTS_ID);
  ListenToRequests(true);
}

void EmailLangProfileUI::ListenToRequests(bool listens) {
  engine::Listen(listens, langGetRequest, this, &EmailLangProfileUI::OnLanguage,
                 &EmailLangProfileUI::OnError);
  engine::Listen(listens, langPostRequest, this, &EmailLangProfileUI::OnLanguage,
                 &EmailLangProfileUI::OnError);
}

void EmailLangProfileUI::LangButtonListener(const std::string& langId, int) {
  langPostRequest->Language = langId;
  langPostRequest->Send();
}

// Answers to reading and to changing both end here, so the mark follows what the backend says and
// not the press. After an error it stays where it was.
void EmailLangProfileUI::OnLanguage(const session::LanguageResponse& response) {
  engine::LogInfo("On Lang Response Success data:" + response.data, this);
  currActiveId = response.data;
  SetView(ELEMENTS_ID);
}

void EmailLangProfileUI::OnError(engine::WebResult result, const std::string& error) {
  engine::LogInfo(engine::Format("Lang get/post request result:{0} error:{1}", result, error),
                  this);
}

}  // namespace zevrin::commerce::wallet
