#pragma once
#include <boost/describe/enum.hpp>
#include <optional>

namespace zevrin::voice {

enum class StreamingVideoSource { Camera, Screen };
BOOST_DESCRIBE_ENUM(StreamingVideoSource, Camera, Screen)

enum class StreamingChannel { Personal, ThisRoom, ThisScene };
BOOST_DESCRIBE_ENUM(StreamingChannel, Personal, ThisRoom, ThisScene)

/// Whether the player is heard: he is while it is On, in the channel that carries him.
///
///                 | he switches on | and off | a moderator mutes him | and lets him speak again
///   Off           | On             |         | MutedWhileOff         |
///   On            |                | Off     | MutedWhileOn          |
///   MutedWhileOn  | is noted       |         |                       | Off; On if that was noted
///   MutedWhileOff | is noted       |         |                       | Off
enum class MicrophoneState { Off, On, MutedWhileOn, MutedWhileOff };

/// The channel that he wants to be seen in, as it is for him. His own is always Free.
enum class StageState { Away, Free, Taken };

/// The one channel that carries the player, and what is seen of him there.
struct Carried {
  StreamingChannel channel = StreamingChannel::Personal;
  std::optional<StreamingVideoSource> picture;
  bool operator==(const Carried&) const = default;
};

/// Decides what others hear and see of the player: by what he has pressed, by the moderators, and
/// by who else is on the stage. Nothing else switches his microphone or his camera on.
///
///   he shows  | the stage that he has chosen | carried by | seen
///   nothing   | any                          | Personal   | nothing
///   something | none: he wants Personal      | Personal   | that
///   something | Away, such as in an outage   | Personal   | nothing, until it is back
///   something | Free                         | the stage  | that
///   something | Taken                        | Personal   | that; he has to choose the stage anew
class OnAir {
 public:
  bool wantsToSpeak = false;  // as he has said last; only SwitchMicrophone() acts on it
  StreamingVideoSource source = StreamingVideoSource::Camera;
  StreamingChannel place = StreamingChannel::Personal;
  bool showsSomething = false;

  void SwitchMicrophone(bool on);
  void Mute(bool isMuted);
  bool IsMuted() const { return microphone_ > MicrophoneState::On; }
  bool IsHeard() const { return microphone_ == MicrophoneState::On; }

  Carried Decide(StageState stage) const;

 private:
  MicrophoneState microphone_ = MicrophoneState::Off;
};

}  // namespace zevrin::voice
