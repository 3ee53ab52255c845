/*
 * Carries calls and reports between clients and the page's script, each channel known by a number.
 * InitializeConnection stores the callbacks under the number that the page gives; the page's
 * reports look them up there, until Disconnect takes them out.
 */
#include "quellin/wire/WebInterop.h"

#include <map>
#include <stdexcept>

#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::wire {

namespace {

LazyLogger<WebInterop> logger;
std::map<int, WebInterop::Callbacks> callbacks;

/// Reads on behind what does not fit.
class ErrorReader : public QuellinJson::Reader {
  void WhenProblem(const std::string& problem) override {
    logger->Warning(log::Warning::JSONSerialization,
                    {{"name", "JsError"}, {"Path", Path()}, {"Exception", problem}});
  }
};

template <class Call>
void CallBack(int channel, log::Error error, const Call& call) {
  const auto found = callbacks.find(channel);
  // A report may come after Disconnect; it is dropped.
  if (found == callbacks.end()) return;
  const WebInterop::Callbacks present = found->second;  // it may end the channel
  try {
    call(present);
  } catch (const std::exception& failure) {
    logger->Error(error, {{"exception", failure}});
  }
}

}  // namespace

WebInterop::Page WebInterop::page;

int WebInterop::InitializeConnection(Callbacks added) {
  if (!page.initialize) throw std::logic_error("Non WebGL platform");
  const int channel = page.initialize();
  callbacks[channel] = std::move(added);
  return channel;
}

void WebInterop::Disconnect(int channel) {
  // Taken out first, so that what the page reports while disconnecting finds nobody; a second call
  // does not reach the page.
  if (callbacks.erase(channel) > 0) page.disconnect(channel);
}

void WebInterop::OnConnect(int channel) {
  CallBack(channel, log::Error::WebInteropOnOpen, [](auto& present) { present.onOpen(); });
}

void WebInterop::OnPacket(int channel, std::span<const std::uint8_t> packet) {
  CallBack(channel, log::Error::WebInteropOnPacket,
           [&](auto& present) { present.onPacket(packet); });
}

void WebInterop::OnError(int channel, std::string_view errorJson) {
  CallBack(channel, log::Error::WebInteropOnError, [&](auto& present) {
    // Read inside CallBack, so that an exception from broken JSON is logged too, and nothing is
    // read for a channel that is gone.
    ErrorReader reader;
    present.onError(QuellinJson::DeserializeObject<JsError>(errorJson, reader));
  });
}

}  // namespace quellin::wire
