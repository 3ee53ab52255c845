/*
 * Sends a GET and a POST through the session's request routine and logs what comes back. Both are
 * coroutines with a request object of their own, so the caller goes on before the answer is there,
 * and the two can run side by side.
 */
#include "rooms/dialogs/TestGetPost.h"

#include "engine/core/Console.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ReadAnswer.h"

namespace zevrin::rooms::dialogs {

using engine::LogInfo, engine::WebRequest, engine::WebResult;
using session::AbstractZevAPIRequest;

namespace {

struct Person {
  std::string FirstName;
  std::string LastName;
  int Age = 0;
};
BOOST_DESCRIBE_STRUCT(Person, (), (FirstName, LastName, Age))

struct TestPostRequestData {
  bool isLeft = true;
  bool isRight = false;
  int Day = 465;
  bool isPublic = true;
};
BOOST_DESCRIBE_STRUCT(TestPostRequestData, (), (isLeft, isRight, Day, isPublic))

/// Up to the end of the port.
std::string ServiceOf(const std::string& address) {
  // With the default path the "//" is at 5, so the search starts at 7, past both slashes, and
  // stops at the '/' before "v1". Without such a '/' the whole address is kept.
  const auto slashes = address.find("//");
  return address.substr(0, address.find('/', slashes == address.npos ? 0 : slashes + 2));
}

}  // namespace

engine::Routine TestGetPost::Read() {
  WebRequest request("GET", path);
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() == WebResult::Success) LogInfo(request.Body());
  // An answer that yields no person ends the routine here, before the fields are read.
  const auto person = session::ReadAnswer<Person>(request);
  if (!person) co_return;
  LogInfo(person->FirstName);
  LogInfo(person->LastName);
  LogInfo(std::to_string(person->Age));
}

engine::Routine TestGetPost::Post() {
  WebRequest request("POST", ServiceOf(path) + "/v1/saveInfo");
  const std::string body = WriteJson(engine::ToJson(TestPostRequestData()));
  LogInfo(body);
  request.SetBody(body, "application/json");
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != WebResult::Success) co_return;
  LogInfo("-------------------------------");
  LogInfo(ToText(request.Result()));
  LogInfo(request.Body());
  LogInfo("-------------------------------");
}

}  // namespace zevrin::rooms::dialogs
