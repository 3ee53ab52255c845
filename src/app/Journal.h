#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "rooms/QuellinRoomControl.h"

namespace zevrin::app {

/// Tells who sits at the terminal what happens during a stay, a line each, and at the end of the
/// program what all of them came to. Beside the Presence.
class Journal : public engine::Component {
 public:
  /// A line for the person, whatever the log shows.
  static void Say(std::string line);

  /// "1 space entered, 2 people met, 3 messages; 600 frames, the longest took 21 ms;
  /// 160 MB of memory; in the world after 1.4 s"
  static std::string Summary();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Routine NoteWayIn();
  void TellSpace(const std::string& space);
  void TellLoss(const std::string& problem);
  void TellPeople(rooms::QuellinRoomControl::Infos people);
  void TellLine(const std::string& author, const std::string& line);

  bool isInRoom_ = false;
  rooms::QuellinRoomControl::Infos company_;  // who is here now
};
BOOST_DESCRIBE_STRUCT(Journal, (), ())

}  // namespace zevrin::app
