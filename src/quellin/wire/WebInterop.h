#pragma once
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "engine/json/JsonForm.h"

namespace quellin::wire {

/// What the page tells when a channel fails.
enum class JsErrorType { Unknown, OfferError, ChannelError };  // OfferError: the server refused
BOOST_DESCRIBE_ENUM(JsErrorType, Unknown, OfferError, ChannelError)
enum class JsErrorCode { Unknown, InvalidChallenge, RoomNotFound, RoomFull };
BOOST_DESCRIBE_ENUM(JsErrorCode, Unknown, InvalidChallenge, RoomNotFound, RoomFull)

struct JsErrorResponse {
  JsErrorCode errorCode = JsErrorCode::Unknown;
};
BOOST_DESCRIBE_STRUCT(JsErrorResponse, (), (errorCode))

struct JsError {
  int statusCode = 0;
  std::string errorMessage;
  JsErrorResponse errorResponse;
  JsErrorType errorType = JsErrorType::Unknown;
};
BOOST_DESCRIBE_STRUCT(JsError, (), (statusCode, errorMessage, errorResponse, errorType))

/// The way from a client that runs inside a web page to the page's script, which opens channels to
/// replication servers for it. The browser build fills in the page's functions and passes on what
/// the page reports; other builds have no page. On one thread.
class WebInterop {
 public:
  /// Which room a channel is for.
  struct Room {
    std::string host;
    int roomId = 0;
    std::string token;
    std::string uniqueRoomId;
    std::string worldId;
    std::string region;
    std::string schemaId;
  };
  struct Page {
    std::function<int()> initialize;  // prepares a channel and returns its number
    std::function<void(int channel, const Room& room)> connect;
    std::function<void(int channel, std::span<const std::uint8_t> packet)> send;
    std::function<void(int channel)> disconnect;
  };
  struct Callbacks {
    std::function<void()> onOpen;
    std::function<void(std::span<const std::uint8_t> packet)> onPacket;
    std::function<void(const JsError& error)> onError;
  };

  static Page page;

  /// The channel's number. Throws where there is no page.
  static int InitializeConnection(Callbacks callbacks);
  /// Nothing is heard of the channel any more.
  static void Disconnect(int channel);

  // For the page. What goes wrong in them is logged and never reaches it.
  static void OnConnect(int channel);
  static void OnPacket(int channel, std::span<const std::uint8_t> packet);
  static void OnError(int channel, std::string_view errorJson);
};

}  // namespace quellin::wire
