/*
 * Supplies the quiz's requests with addresses and form fields, and sorts what the question request
 * brings back. The two posts leave sending and reading to their base class. The question request
 * starts itself, then raises OnSuccess, stays silent or goes through Fail(), which raises OnError
 * and shows a message.
 */
#include "games/quests/VorqRequests.h"

#include "session/Toast.h"
#include "ui/AppConstants.h"

namespace zevrin::games::quests {

using namespace engine;
using session::ApiUrl;

void GetQuestionVorqQuestApiRequest::Send() {
  if (!MayStart()) return;
  WebRequest request = session::BearerGet(ApiUrl("/api/v1/vorq-quest"));
  request.SetHeader("Content-Type", "application/json");
  Start(request);
}

void GetQuestionVorqQuestApiRequest::Succeed(const WebRequest& request) {
  session::LogAnswer(request);
  const Json answer = session::ObjectIn(request);
  const auto& questions = answer["data"].Items();
  // An empty list means that no question is left, which is no failure. Data that is no list, or a
  // first entry without answers, is one.
  if (questions.empty() && answer["data"].IsList()) return;
  if (questions.empty() || !questions.front().Find("answers")) return Fail(request);
  OnSuccess.Raise(FromJson<VorqResponseForAnswers>(answer));
}

void GetQuestionVorqQuestApiRequest::Fail(const WebRequest& request) {
  OnError.Raise(request.Result(), request.Error());
  session::LogFailure(request);
  auto outcome = session::Outcome::Of(request);
  // Succeed() also comes here, with a request that went through; its outcome has to be turned into
  // a failure before it is shown.
  if (outcome.IsDone()) outcome.Overrule(session::Outcome::Refused, "");  // it has answered, oddly
  session::ShowFailure(outcome, ui::AppConstants::Error);
}

std::string PostOpenVorqQuestApiRequest::CreateUrl() {
  LogInfo("[PostOpenVorqQuestApiRequest] /api/v1/vorq-quest/open");
  return ApiUrl("/api/v1/vorq-quest/open");
}

WebForm PostOpenVorqQuestApiRequest::CreateForm() {
  LogInfo("Post Open Vorq Quest Api Request");
  return {};
}

std::string PostAnswerVorqQuestApiRequest::CreateUrl() {
  LogInfo("[PostAnswerVorqQuestApiRequest] /api/v1/vorq-quest/answer");
  return ApiUrl("/api/v1/vorq-quest/answer");
}

WebForm PostAnswerVorqQuestApiRequest::CreateForm() {
  LogInfo("Post Answer Vorq Quest Api Request");
  // Reads the fields as they stand now, so the setters must have run before.
  return {{"right_answer_index", std::to_string(right_answer_index)},
          {"question_index", std::to_string(question_index)},
          {"raven_id", std::to_string(raven_id)}};
}

}  // namespace zevrin::games::quests
