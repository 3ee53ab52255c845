/*
 * Runs a quiz that gives keys for right answers, checks a password, and hands out the texts of
 * signs. A person's Quest holds his keys and the right answers since the last one, and the
 * question that is due is worked out from these two, not stored. GetKeys goes back to the start of
 * a pair, GetQuestion shows what is due, and Judge moves on, gives a key or throws back.
 */
#include <algorithm>
#include <array>

#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

// What is asked and answered at the festival: by its ravens, its doors and its signposts.

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

// Five ravens ask two questions each about what stands around them. Who answers both has a key.

constexpr std::size_t kRavens = 5, kQuestionsEach = 2;

struct Question {
  const char* text;
  // Where there are fewer than four, the rest are null, and GetQuestion sends them as empty texts.
  std::array<const char*, 4> answers;
  int right;  // the number of that answer, from 1
};

// The order counts: each two neighbours are a pair that earns one key, so a question put in
// between would shift all pairs after it.
constexpr Question kQuestions[kRavens * kQuestionsEach] = {
    {"How many of us live at the festival?", {"3", "4", "5", "6"}, 3},
    {"What is in the sky when the evening begins?", {"Snow", "Fireworks", "Balloons"}, 2},
    {"What colour is the boat's sail?", {"Red", "Blue", "Yellow", "Green"}, 1},
    {"How many can steer it at a time?", {"1", "2", "3"}, 1},
    {"How many films does the cinema show?", {"1", "2", "3", "4"}, 2},
    {"What grows there while you watch?", {"A tree", "A coin", "A queue"}, 2},
    {"How many arms has the drone?", {"2", "3", "4", "6"}, 3},
    {"And what does it bring home?", {"Fish", "Pictures", "Coffee"}, 2},
    {"How many steps lead up to the stage?", {"1", "2", "3", "4"}, 3},
    {"Where is the chest that our keys fit?",
     {"In the pond", "On the stage", "Under the big tree"},
     3},
};

/// That of the next question, from 0. Beyond the last: he has all keys.
std::size_t NextQuestion(const Quest& quest) {
  // With two keys and one right answer it is 2 * 2 + 1 = 5, the sixth question.
  return quest.keys.size() * kQuestionsEach + static_cast<std::size_t>(quest.rightAnswers);
}

Json GetQuestion(BackendData&, Person& self, const HttpRequest& request) {
  const std::size_t next = NextQuestion(self.quest);
  // Five keys give 5 * 2 + 0 = 10, the size of the table, and the list is empty.
  if (next >= std::size(kQuestions)) return Json::List();
  Json question, answers;
  for (std::size_t i = 0; i < kQuestions[next].answers.size(); ++i) {
    const char* answer = kQuestions[next].answers[i];
    answers.Set(std::to_string(i + 1), answer ? Say(request, answer) : "");
  }
  // Sent counting from 1; Judge takes that one off again.
  question.Set("question_index", next + 1);
  question.Set("question", Say(request, kQuestions[next].text));
  question.Set("answers", answers);
  return Json::List{question};
}

// The result is "success" after a wrong answer too: only the message tells them apart. Keys go out
// as one text, such as "1, 3".
Json TellKeys(const std::string& message, const Quest& quest) {
  std::vector<std::string> keys;
  for (const int key : quest.keys) keys.push_back(std::to_string(key));
  Json answer;
  answer.Set("result", "success");
  answer.Set("message", message);
  answer.Set("keys", engine::Join(keys, ", "));
  return answer;
}

/// Asked before a raven's first question: whoever has left in between begins with that again.
Json GetKeys(BackendData&, Person& self, const HttpRequest&) {
  self.quest.rightAnswers = 0;
  return TellKeys(self.quest.keys.empty() ? "no keys collected" : "", self.quest);
}

int NumberUpTo(std::size_t last, const engine::WebForm& form, std::string_view field) {
  // What is no number becomes 0, and is refused like any other number below 1.
  const int number = engine::ParseNumber<int>(Needed(form, field)).value_or(0);
  if (number < 1 || number > static_cast<int>(last)) throw Refusal(422, "There is no such number");
  return number;
}

/// An answer that comes twice counts once.
Json Judge(BackendData&, Person& self, const HttpRequest& request) {
  const auto form = request.Form();
  const int raven = NumberUpTo(kRavens, form, "raven_id");
  const std::size_t asked = NumberUpTo(std::size(kQuestions), form, "question_index") - 1;
  Quest& quest = self.quest;
  // Measured against the question that the form names, even if another one is due. A wrong answer
  // costs the pair's progress, but no key.
  if (NumberUpTo(4, form, "right_answer_index") != kQuestions[asked].right) {
    quest.rightAnswers = 0;
    return TellKeys("wrong answer", quest);
  }
  // Only the question that is due counts, and the increment doesn't run for others. At the start,
  // question_index 1 gives asked 0, which is due, and the count becomes 1. The same answer again
  // finds 1 due and changes nothing. Question 2 then makes the count 2, which earns the key.
  if (asked == NextQuestion(quest) && ++quest.rightAnswers == kQuestionsEach) {
    quest.rightAnswers = 0;
    // The form says which raven it was. No raven is noted twice, so the number of keys is the
    // number of different ravens, which HasAllKeys relies on.
    if (std::ranges::count(quest.keys, raven) == 0) quest.keys.push_back(raven);
  }
  return TellKeys("right answer", quest);
}

/// The word behind the festival's switches.
Json VerifyPasskey(BackendData&, Person&, const HttpRequest& request) {
  const Json body = BodyOf(request);
  // The key must match exactly, the password in upper or lower case alike.
  return body["key"].Text() == "backstage" &&
         engine::ToLower(body["password"].Text()) == "nightingale";
}

/// What its signposts say.
Json GetConfiguration(BackendData&, Person&, const HttpRequest& request) {
  if (request.Query().Get("key") != "festival") throw Refusal(404, "There is no such entry");
  Json texts;
  int number = 0;
  // The place in this list makes the name: "Stage" is arc0 and "Games" is arc4. Another order
  // would put the texts on other signs.
  for (const char* place : {"Stage", "Pond", "Cinema", "Photos", "Games"}) {
    texts.Set("arc" + std::to_string(number++), Say(request, place));
  }
  return texts;
}

}  // namespace

bool HasAllKeys(const Person& person) {
  // Counting is enough, as Judge takes only numbers from 1 to kRavens and each of them once.
  return person.quest.keys.size() == kRavens;
}

void AddQuestPaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/vorq-quest", GetQuestion);
  backend.AnswerMembers("POST /api/v1/vorq-quest/open", GetKeys);
  backend.AnswerMembers("POST /api/v1/vorq-quest/answer", Judge);
  backend.AnswerMembers("POST /api/v1/passkey/verify", VerifyPasskey);
  backend.AnswerMembers("GET /api/v1/configurations", GetConfiguration);
}

}  // namespace zevrin::local
