#pragma once
#include <string>
#include <vector>

#include "session/BaseZevApiRequest.h"
#include "session/PlainRequests.h"

// The quiz's requests. The backend alone knows which keys a person has, and what is right.

namespace zevrin::games::quests {

struct Vorq {
  std::string result;
  std::string message;
  std::string keys;  // their numbers, with anything between them
};
BOOST_DESCRIBE_STRUCT(Vorq, (), (result, message, keys))

struct VorqResponse : session::ZevResponse<Vorq> {
  static constexpr bool isVerdict = true;
};
BOOST_DESCRIBE_STRUCT(VorqResponse, (session::ZevResponse<Vorq>), ())

struct Answers {
  static constexpr engine::JsonName jsonNames[] = {
      {"_1", "1"}, {"_2", "2"}, {"_3", "3"}, {"_4", "4"}};

  std::string _1, _2, _3, _4;  // empty where there are fewer
};
BOOST_DESCRIBE_STRUCT(Answers, (), (_1, _2, _3, _4))

struct VorqAnswers {
  int question_index = 0;
  std::string question;
  Answers answers;
};
BOOST_DESCRIBE_STRUCT(VorqAnswers, (), (question_index, question, answers))
using VorqResponseForAnswers = session::ZevResponse<std::vector<VorqAnswers>>;

/// Asks for the next question. Where there is none, nothing is raised.
class GetQuestionVorqQuestApiRequest : public session::SingleRequest {
 public:
  engine::Event<engine::WebResult, std::string> OnError;
  engine::Event<VorqResponseForAnswers> OnSuccess;

  void Send();

 private:
  void Succeed(const engine::WebRequest& request) override;
  void Fail(const engine::WebRequest& request) override;
};
BOOST_DESCRIBE_STRUCT(GetQuestionVorqQuestApiRequest, (), (OnError, OnSuccess, Send))

/// Asks which keys have been collected. A VorqRequestsManager raises its three events.
class PostOpenVorqQuestApiRequest : public session::BaseZevApiBearerPostRequest<VorqResponse> {
 public:
  engine::Event<> OnNoKeysCollected;
  engine::Event<> OnReadyToAskQuestions;  // some, but not all
  engine::Event<> AllKeysCollected;

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  session::SpacesMay Spaces() const override { return session::SpacesMay::Send; }
};
BOOST_DESCRIBE_STRUCT(PostOpenVorqQuestApiRequest,
                      (session::BaseZevApiBearerPostRequest<VorqResponse>),
                      (OnNoKeysCollected, OnReadyToAskQuestions, AllKeysCollected))

/// Has an answer judged.
class PostAnswerVorqQuestApiRequest : public session::BaseZevApiBearerPostRequest<VorqResponse> {
 public:
  int right_answer_index = 0;  // the one that the player takes for right, 1 to 4
  int question_index = 0;
  int raven_id = 0;

  /// Not while one is being judged: the verdict is for that.
  void SetRightAnswerIndex(int index) {
    if (!IsBusy()) right_answer_index = index;
  }
  void SetQuestionIndex(int index) { question_index = index; }
  void SetRavenId(int id) { raven_id = id; }

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  session::SpacesMay Spaces() const override { return session::SpacesMay::Send; }
};
BOOST_DESCRIBE_STRUCT(PostAnswerVorqQuestApiRequest,
                      (session::BaseZevApiBearerPostRequest<VorqResponse>),
                      (right_answer_index, question_index, raven_id, SetRightAnswerIndex,
                       SetQuestionIndex, SetRavenId))

}  // namespace zevrin::games::quests
