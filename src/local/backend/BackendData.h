#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/json/JsonForm.h"

// What the local backend knows: plain records, kept in a file as they stand here.

namespace zevrin::local {

/// What a person tells the others, as the client gets it.
struct Profile {
  int user_id = 0;
  std::string avatar;
  std::string skyrush_avatar;
  std::string name;
  std::string bio;
  std::string email;
  std::string auth_method = "password";
  int kyc = 0;
  std::vector<engine::Json> links;
};
BOOST_DESCRIBE_STRUCT(Profile, (),
                      (user_id, avatar, skyrush_avatar, name, bio, email, auth_method, kyc, links))

/// How far somebody has come with the festival's ravens.
struct Quest {
  std::vector<int> keys;  // whose he has
  int rightAnswers = 0;   // to the present one, in a row
};
BOOST_DESCRIBE_STRUCT(Quest, (), (keys, rightAnswers))

/// What the partner has given somebody for watching his films.
struct FilmCoins {
  int all = 0;
  std::int64_t day = 0;  // of the last one, in days since 1970
  int thatDay = 0;
};
BOOST_DESCRIBE_STRUCT(FilmCoins, (), (all, day, thatDay))

/// Something of the catalogue that somebody has.
struct Possession {
  int id = 0;
  std::int64_t bought = 0;  // seconds since 1970
};
BOOST_DESCRIBE_STRUCT(Possession, (), (id, bought))

struct Lootbox {
  int id = 0;
  std::int64_t bought = 0;
  int flower = 0;  // that was in it; 0: it is closed
};
BOOST_DESCRIBE_STRUCT(Lootbox, (), (id, bought, flower))

/// What somebody has bought and found.
struct Collection {
  std::vector<Possession> items;
  std::vector<Lootbox> boxes;
  std::int64_t coinDay = 0;              // when he last found one, in days since 1970
  int coins = 0;                         // on that day
  std::map<std::string, int> coinsOnce;  // those of a place that each finds once, a bit for each
};
BOOST_DESCRIBE_STRUCT(Collection, (), (items, boxes, coinDay, coins, coinsOnce))

/// How somebody does in the races of a room.
struct RaceCard {
  std::string room_uid;
  bool hasTicket = false;
  // Milliseconds; 0: none yet.
  int best_result = 0;
  int last_result = 0;
};
BOOST_DESCRIBE_STRUCT(RaceCard, (), (room_uid, hasTicket, best_result, last_result))

struct RaceResult {
  int user_id = 0;
  int best_result = 0;  // milliseconds
};
BOOST_DESCRIBE_STRUCT(RaceResult, (), (user_id, best_result))

/// A week of races in a room. When it is over, the fastest share a fund.
struct RacePeriod {
  int id = 0;
  std::string room_uid;
  std::int64_t end = 0;             // seconds since 1970
  std::vector<RaceResult> results;  // the fastest first
};
BOOST_DESCRIBE_STRUCT(RacePeriod, (), (id, room_uid, end, results))

/// A change of somebody's balance.
struct Transaction {
  double amount = 0;  // below zero: an expense
  std::string description;
  std::int64_t at = 0;  // seconds since 1970, as are the times below; 0: it has always been there
};
BOOST_DESCRIBE_STRUCT(Transaction, (), (amount, description, at))

struct Battery {
  std::int64_t activated = 0;  // 0: not yet
  double harvested = 0;
};
BOOST_DESCRIBE_STRUCT(Battery, (), (activated, harvested))

struct Wallet {
  std::vector<Transaction> transactions{{5000, "Welcome gift"}};
  std::string address;  // where withdrawals go
  std::int64_t profitCollected = 0;
  std::vector<Battery> batteries = std::vector<Battery>(3);
  std::vector<std::int64_t> harvests;
};
BOOST_DESCRIBE_STRUCT(Wallet, (), (transactions, address, profitCollected, batteries, harvests))

struct Person {
  Profile profile;
  std::string password;      // see Passwords.h
  std::string secondFactor;  // the code that his phone shows, if he uses one; it stays the same
  int wrongCodes = 0;        // one after the other
  std::int64_t lastWrongCode = 0;  // seconds since 1970
  std::string language = "en";
  std::vector<std::string> privileges;
  int sponsor = 0;                  // who brought him here
  engine::Json avatar;              // as the client sent it; null until then
  std::map<std::string, int> look;  // which variant of each part he wears
  std::vector<int> backpack{1};     // what he owns of the catalog
  double balance = 5000;            // in ZVN
  Wallet wallet;
  std::vector<int> cart;  // plots
  std::vector<RaceCard> raceCards;
  int highJumps = 0;  // what is left of his boosters
  Collection collection;
  Quest quest;
  FilmCoins filmCoins;
};
BOOST_DESCRIBE_STRUCT(Person, (),
                      (profile, password, secondFactor, wrongCodes, lastWrongCode, language,
                       privileges, sponsor, avatar, look, backpack, balance, wallet, cart,
                       raceCards, highJumps, collection, quest, filmCoins))

/// Something that proves for a while who somebody is.
struct Proof {
  int user_id = 0;
  std::int64_t until = 0;  // seconds since 1970
  int wrongTries = 0;      // at guessing it, or the code that goes with it
};
BOOST_DESCRIBE_STRUCT(Proof, (), (user_id, until, wrongTries))

/// What somebody may do in a meetup.
struct Participant {
  int user_id = 0;
  std::string rights = "event participant";  // or "event administrator", "event superadministrator"
  std::string streaming_rights = "streaming restricted";  // or "streaming allowed"

  friend bool operator==(const Participant&, const Participant&) = default;
};
BOOST_DESCRIBE_STRUCT(Participant, (), (user_id, rights, streaming_rights))

/// People who meet at a time in a room of their own.
struct Meetup {
  int id = 0;
  std::string name;  // Rooftop_ab12: the space and the room
  bool is_public = false;
  std::string event_start;  // 2026-12-18 09:30:00, in UTC
  std::string event_end;
  std::string password;  // see Passwords.h; empty: whoever knows the name may come
  std::vector<Participant> participants;
  bool is_timed = false;                 // made on the spot: it keeps nobody from renting the space
  std::vector<std::string> other_names;  // of those that have become part of it

  bool IsCalled(const std::string& asked) const {
    return name == asked || std::ranges::count(other_names, asked) > 0;
  }
};
BOOST_DESCRIBE_STRUCT(Meetup, (),
                      (id, name, is_public, event_start, event_end, password, participants,
                       is_timed, other_names))

/// Plots that somebody buys. Without any it is a top-up: he buys its amount.
struct Order {
  int id = 0;
  int user_id = 0;
  std::vector<int> plots;
  int amount = 0;  // in ZVN
  std::string driver;
  std::string key;           // leads to the page where it is paid
  std::int64_t created = 0;  // seconds since 1970
  std::int64_t paid = 0;     // when that has come through; 0: nobody has paid
};
BOOST_DESCRIBE_STRUCT(Order, (), (id, user_id, plots, amount, driver, key, created, paid))

/// A house that somebody has put on his land.
struct House {
  int user_id = 0;
  int kind = 0;
  int angle = 0;  // degrees
  std::vector<int> plots;
};
BOOST_DESCRIBE_STRUCT(House, (), (user_id, kind, angle, plots))

struct BackendData {
  std::vector<Person> people;
  std::vector<Order> orders;
  std::vector<House> houses;
  std::vector<Meetup> meetups;
  std::vector<RacePeriod> racePeriods;  // the present one of each room
  // By the digest of what the client shows.
  std::map<std::string, Proof> tokens;
  std::map<std::string, Proof> halfwayTokens;  // good for the second factor only
  std::map<std::string, Proof> codes;          // that a headset signs in with
};
BOOST_DESCRIBE_STRUCT(BackendData, (),
                      (people, orders, houses, meetups, racePeriods, tokens, halfwayTokens, codes))

}  // namespace zevrin::local
