#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::session::account {

struct CodeData {
  std::string verification_code;
};
BOOST_DESCRIBE_STRUCT(CodeData, (), (verification_code))

struct GenerateCodeResponse : ZevResponse<CodeData> {
  static constexpr bool isSecret = true;
};
BOOST_DESCRIBE_STRUCT(GenerateCodeResponse, (ZevResponse<CodeData>), ())

/// Asks for a code by which a headset signs in as the same person.
class GenerateCodeRequest : public BaseZevApiBearerPostRequest<GenerateCodeResponse> {
 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/vr/generate-code"); }
  engine::WebForm CreateForm() override;
};
BOOST_DESCRIBE_STRUCT(GenerateCodeRequest, (BaseZevApiBearerPostRequest<GenerateCodeResponse>), ())

/// Shows that code and how long it is still good, and asks for the next when it has run out. The
/// scene asks for the first. A code is kept among the credentials, so that it can be shown again.
class ZevVRCode : public engine::Component {
 public:
  // Among the credentials, and among the preferences.
  static constexpr auto kCodeKey = "VRCode", kTimeKey = "VRCodeTime";

  engine::Ref<GenerateCodeRequest> geneateCodeRequest;
  engine::Ref<engine::Label> codeText;
  engine::Ref<engine::Image> fillImage;
  int timerMax = 300;  // seconds that a code is shown

  /// Forgets the code: for when somebody signs out.
  void ClearPrefs();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnSuccess(const GenerateCodeResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
  void Show(const std::string& code, double age);
  void Hide();
  engine::Routine CountDown(double age);
  engine::Routine AskAgainLater();
};
BOOST_DESCRIBE_STRUCT(ZevVRCode, (),
                      (geneateCodeRequest, codeText, fillImage, timerMax, ClearPrefs))

}  // namespace zevrin::session::account
