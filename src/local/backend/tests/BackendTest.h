/*
 * Gives each test a running backend of its own, stored in a file in the test's folder, and sends
 * requests to it over HTTP. Each request goes through Send, which adds the current token and
 * language and waits for the answer, so whoever registers last is the one who asks from then on.
 */
#pragma once
#include <gmock/gmock.h>

#include "engine/platform/TestPlatform.h"
#include "engine/web/WebRequest.h"
#include "local/backend/Backend.h"

namespace zevrin::local {

/// Somebody who asks a backend of his own.
struct BackendTest : testing::Test {
  engine::WebRequest Ask(const std::string& method, const std::string& path,
                         const engine::WebForm& form = {}) {
    return Send({method, address + "/api/v1" + path, form});
  }
  engine::WebRequest Send(engine::WebRequest request) {
    request.SetHeader("Authorization", "Bearer " + token);
    request.SetHeader("X-App-Lang", language);
    request.Send();
    request.Await();
    return request;
  }
  engine::Json Data(const std::string& method, const std::string& path,
                    const engine::WebForm& form = {}) {
    return engine::ParseJson(Ask(method, path, form).Body())["data"];
  }
  void Register(const std::string& email) {
    token =
        Data("POST", "/auth/register", {{"email", email}, {"password", "secret"}})["token"].Text();
  }

  // The order of these members matters: file needs platform, backend needs file, and address needs
  // the running backend.
  engine::TestPlatform platform;
  const std::string file = platform.folder + "/backend.json";
  std::optional<Backend> backend{std::in_place, file};
  std::string address = backend->Address();
  std::string token;
  std::string language = "en";
};

}  // namespace zevrin::local
