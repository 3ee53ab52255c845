#pragma once
#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "session/BaseZevResponse.h"
#include "session/Environment.h"
#include "session/PlainRequests.h"
#include "session/RequestSender.h"

// Requests to the backend. A class for each takes a few lines:
//
//   using RoomsResponse = ZevResponse<std::vector<Room>>;
//
//   class RoomsApiRequest : public BaseZevApiPostRequest<RoomsResponse> {
//    public:
//     int district = 0;
//
//    protected:
//     std::string CreateUrl() override { return ApiUrl("/api/v1/rooms"); }
//     engine::WebForm CreateForm() override { return {{"district", std::to_string(district)}}; }
//   };
//   BOOST_DESCRIBE_STRUCT(RoomsApiRequest, (BaseZevApiPostRequest<RoomsResponse>), (district))
//
// The module's Register...Types() adds it. A test answers it: web.Answer("POST /api/v1/rooms",
// "{}").

namespace zevrin::session {

/// Who asks: the headers that go with it. Without a token it is the person who is signed in. Throws
/// std::invalid_argument where a space asks for what it may not do in his name.
void AddBearer(engine::WebRequest& request, SpacesMay spaces = SpacesMay::NotSend);
void AddBearer(engine::WebRequest& request, const std::string& token);  // whose it is
void AddLanguage(engine::WebRequest& request);  // the language that he reads

/// A request whose answer is a record.
template <class Response>
class BaseZevApiRequest : public RequestSender {
 public:
  using Answer = Response;

  /// Comes after onSuccessRawData.
  engine::Event<Response> onSuccess;

 protected:
  virtual std::string CreateUrl() = 0;
  virtual void OnSuccessCallback(const Response& response) { onSuccess.Raise(response); }

  Outcome Judge(const engine::WebRequest& request) const override {
    auto judged = Outcome::OfRecord(request, Response::isVerdict);
    if (judged.IsDone() && !engine::FromJson<Response>(ObjectIn(request)).IsComplete()) {
      judged.Overrule(Outcome::Unknown, "The answer is not complete");
    }
    return judged;
  }

 private:
  void TakeAnswer(const engine::Json& answer, const std::string& body) final {
    const auto response = engine::FromJson<Response>(answer);
    if (isDebug && !Response::isSecret) engine::LogInfo(body, this);
    OnSuccessRawDataCallback(body);
    OnSuccessCallback(response);
  }

  BOOST_DESCRIBE_CLASS(BaseZevApiRequest, (RequestSender), (onSuccess), (), ())
};

enum class Sender { Anybody, SignedIn };

/// Asks for something. Use it by one of the names below.
template <class Response, Sender sender>
class ReadingRequest : public BaseZevApiRequest<Response> {
 protected:
  engine::WebRequest CreateRequest() override {
    engine::WebRequest request("GET", this->CreateUrl());
    if (sender == Sender::SignedIn) AddBearer(request);
    AddLanguage(request);
    return request;
  }
  bool IsPersonal() const override { return sender == Sender::SignedIn; }
  bool IsAwaited() const override { return this->isAwaited || !this->worksWhileHidden; }

  BOOST_DESCRIBE_CLASS(ReadingRequest, (BaseZevApiRequest<Response>), (), (), ())
};

enum class Verb { POST, PATCH, DELETE };
BOOST_DESCRIBE_ENUM(Verb, POST, PATCH, DELETE)

/// Changes something, by a form. A class whose form only asks says so by JustAsks(), and one that
/// spaces may send by Spaces(). Use it by one of the names below.
template <class Response, Verb verb, Sender sender>
class ChangingRequest : public BaseZevApiRequest<Response> {
 protected:
  virtual engine::WebForm CreateForm() { return {}; }
  virtual bool JustAsks() const { return false; }
  virtual SpacesMay Spaces() const { return JustAsks() ? SpacesMay::Send : SpacesMay::NotSend; }

  engine::WebRequest CreateRequest() override {
    engine::WebRequest request(engine::ToText(verb), this->CreateUrl(), CreateForm());
    if (sender == Sender::SignedIn) AddBearer(request, Spaces());
    return request;
  }
  bool OutlastsScreen() const override { return this->worksWhileHidden || !JustAsks(); }
  bool IsQueued() const override { return verb == Verb::PATCH; }
  bool IsPersonal() const override { return sender == Sender::SignedIn; }
  bool TellsFailure() const override { return !JustAsks(); }

  BOOST_DESCRIBE_CLASS(ChangingRequest, (BaseZevApiRequest<Response>), (), (), ())
};

template <class Response>
using BaseZevApiGetRequest = ReadingRequest<Response, Sender::Anybody>;
template <class Response>
using BaseZevApiBearerGetRequest = ReadingRequest<Response, Sender::SignedIn>;
template <class Response>
using BaseZevApiPostRequest = ChangingRequest<Response, Verb::POST, Sender::Anybody>;
template <class Response>
using BaseZevApiBearerPostRequest = ChangingRequest<Response, Verb::POST, Sender::SignedIn>;
template <class Response>
using BaseZevApiPatchRequest = ChangingRequest<Response, Verb::PATCH, Sender::Anybody>;
template <class Response>
using BaseZevApiBearerPatchRequest = ChangingRequest<Response, Verb::PATCH, Sender::SignedIn>;
template <class Response>
using BaseZevApiDeleteRequest = ChangingRequest<Response, Verb::DELETE, Sender::Anybody>;
template <class Response>
using BaseZevApiBearerDeleteRequest = ChangingRequest<Response, Verb::DELETE, Sender::SignedIn>;

}  // namespace zevrin::session
