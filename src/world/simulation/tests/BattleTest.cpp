/*
 * Tests the dogfights of ships, the capital ship's cannon, meteors and carts. Duel runs the
 * movement job by hand on a bare list of ships, so its steps and hits can be reckoned exactly.
 * BattleTest builds flocks and cannons in a test world and lets the engine's frames drive them.
 * Its particle systems throw out nothing by themselves, so the particles they hold are the shots,
 * ships and explosions to be counted.
 */
#include "world/simulation/CapitalShipCannon.h"
#include "world/simulation/Followers.h"
#include "world/simulation/Meteors.h"
#include "world/simulation/tests/SimulationTest.h"

namespace zevrin::world::simulation {
namespace {

/// Ships of alternating teams, 100 metres apart along z; even ones head forward, odd ones back.
struct Duel {
  explicit Duel(int count) : ships(count) {
    for (int id = 0; id < count; ++id) {
      ships[id].Init(id % 2, id);
      ships[id].active = true;
      ships[id].position = {0, 0, id * 100.f};
      ships[id].velocity = ships[id].smoothVel = {0, 0, id % 2 ? -1.f : 1.f};
    }
  }
  void Step(float seconds, int player = -1) {
    // The copy holds every ship as it stood before the step, whatever earlier jobs have changed.
    const auto snapshot = ships;
    for (int i = 0; i < std::ssize(ships); ++i) {
      BoidMovementJob{ships, snapshot, seconds, player}.Execute(i);
    }
  }
  std::vector<Boid> ships;
};

TEST(BoidMovement, TheLowerIndexFiresFirstAndWinsAnEvenDuel) {
  Duel duel(2);
  duel.Step(0.3f);
  EXPECT_EQ(duel.ships[1].health, 100);
  duel.Step(0.3f);
  EXPECT_EQ(duel.ships[1].health, 78);
  EXPECT_TRUE(duel.ships[0].shooting);
  for (int i = 0; i < 40; ++i) duel.Step(0.1f);
  EXPECT_FALSE(duel.ships[1].active);
  // A hit takes 22, so the fifth kills. Ship 0 lands its fifth first and has taken four by then:
  // 100 - 4 * 22 = 12.
  EXPECT_EQ(duel.ships[0].health, 12);
  EXPECT_EQ(duel.ships[0].targetID, -1);
}

TEST(BoidMovement, ThePlayersShipIsNotChosenButStaysATarget) {
  Duel duel(2);
  duel.Step(1, 1);
  EXPECT_EQ(duel.ships[0].targetID, -1);
  duel.ships[0].targetID = 1;
  duel.ships[0].velocity = Vector3::forward;
  duel.Step(0.01f, 1);
  EXPECT_EQ(duel.ships[1].health, 78);
}

TEST(BoidMovement, TurnsByLittleAlsoFromOppositeAndLongHeadings) {
  for (const Vector3& start : {Vector3{0, 0, -10}, {0, 0, -1}, {1, 0, 0}}) {
    const Vector3 turned = BoidMovementJob::RotateTowards(start, Vector3::forward, 0.1f, 0);
    EXPECT_NEAR(Length(turned), 1, 1e-5);
    // The step is 0.1 radians, or 5.73 degrees, whether the start is opposite, at a right angle or
    // ten long.
    EXPECT_NEAR(Angle(start, Vector3::forward) - Angle(turned, Vector3::forward), 5.73, 0.05);
  }
  EXPECT_THAT(BoidMovementJob::Slerp(Vector3::right, Vector3::up, 1 / 3.f),
              IsNear(Vector3{0.866f, 0.5f, 0}));
}

struct BattleTest : SimulationTest {
  Boids& Flock(int perTeam, const std::vector<Vector3>& bases) {
    auto& flock = world.Add<Boids>();
    // Disabled until its teams and particle systems are in place, so that it doesn't run half
    // filled in.
    flock.SetEnabled(false);
    flock.boidsPerTeam = perTeam;
    flock.spawnRate = 0;
    for (const Vector3& base : bases) flock.teams.push_back({Color::red, {&Put(base)}});
    flock.system = Particles();
    flock.laserSystem = Particles();
    flock.explosionSystem = Particles();
    flock.explosionSystem_ep.lifetime = 1000;
    flock.SetEnabled(true);
    return flock;
  }

  CapitalShipCannon& Cannon(const Vector3& aim) {
    auto& cannon = world.Add<CapitalShipCannon>();
    cannon.CannonYaw = &Put({}, &cannon.GetTransform());
    cannon.CannonPitch = &Put({}, cannon.CannonYaw.Get());
    for (const float x : {-1, 0, 1}) {
      cannon.Barrels.push_back(&Put({x, 0, 0}, cannon.CannonPitch.Get()));
    }
    cannon.ManualAim = &Put(aim);
    auto& spawner = world.Add<ParticleSpawnSystem>();
    spawner.PS = shells = Particles();
    // Added last but tagged differently, so the cannon has to pass over it and find the one
    // before.
    world.Add<ParticleSpawnSystem>().Owner().tag = "Another's";
    return cannon;
  }

  ParticleSystem* shells = nullptr;
};

TEST_F(BattleTest, ShipsFightDieAndComeAgainAndStayNumbers) {
  Boids& flock = Flock(24, {{-150, 0, 0}, {150, 0, 0}});
  flock.randomBoid = &Put({});
  EXPECT_TRUE(world.Until([&] { return !flock.laserSystem->particles.empty(); }));
  world.Seconds(60);
  // There are 48 slots, so more explosions than that mean that ships came back after dying.
  EXPECT_GT(flock.explosionSystem->particles.size(), 48);
  EXPECT_GT(flock.system->particles.size(), 40);
  bool carries = false;
  for (int id = 0; id < 48; ++id) {
    const Boid ship = flock.GetBoid(id);
    EXPECT_LT(Length(ship.position), 1000);
    EXPECT_EQ(ship.team, id % 2);
    carries |= ship.team == 0 && ship.position == flock.randomBoid->Position();
  }
  EXPECT_TRUE(carries);
  EXPECT_EQ(flock.GetClosestBoid({-150, 0, 0}, 0).team, 1);

  flock.spawnRate = 100;
  flock.ResetTicker();
  flock.ResetBoids();
  world.Frames();
  EXPECT_EQ(flock.GetClosestBoid({}).id, -1);
}

TEST_F(BattleTest, SpawnsUntilAllSlotsAreFullThatHaveAPlaceToStartFrom) {
  EXPECT_EQ(Flock(5, {}).GetBoid(0).id, -1);
  Boids& flock = Flock(2, {{}, {0, 0, 500}});
  // Without a place to start from, team 0 leaves its two slots empty, so two of four fill.
  flock.teams[0].spawnPoints.clear();
  world.Seconds(0.9);
  EXPECT_THAT(flock.system->particles, testing::IsEmpty());
  world.Seconds(5);
  EXPECT_THAT(flock.system->particles, testing::SizeIs(2));

  // Slots run from 0 to 3, so only 1 is hit; -1 and 4 must do nothing.
  for (const int id : {-1, 1, 4}) flock.DamageBoid(id, 100);
  world.Frames();
  EXPECT_THAT(flock.explosionSystem->particles, testing::SizeIs(1));
  EXPECT_TRUE(flock.GetBoid(1).active);
  EXPECT_THAT(flock.GetBoid(1).position, IsNear(Vector3{0, 0, 500}));
}

TEST_F(BattleTest, ACannonFiresItsBarrelsInTurnAndTiltsOnlySoFar) {
  auto& cannon = Cannon({0, 0, 100});
  // At 100 shots a minute one falls every 0.6 seconds: four within 2.1 seconds, the fourth from
  // the first barrel again.
  world.Seconds(2.1);
  std::vector<float> barrels;
  for (const Particle& shell : shells->particles) barrels.push_back(shell.position.x);
  EXPECT_THAT(barrels, testing::ElementsAre(-1, 0, 1, -1));
  EXPECT_NEAR(shells->particles[0].lifetime, 10, 0.01);

  // Nearly overhead: the aim needs some 88 degrees of tilt, but the cannon stops at 60 up, which
  // reads as 300, and so doesn't point at it.
  cannon.ManualAim->SetPosition({10, 300, 0});
  world.Seconds(1);
  EXPECT_NEAR(cannon.CannonYaw->Angles().y, 70, 2);
  world.Seconds(4);
  EXPECT_NEAR(cannon.CannonPitch->LocalAngles().x, 300, 0.1);
  EXPECT_FALSE(cannon.firing);
}

TEST_F(BattleTest, ACannonHarmsEnemiesOnlyWhenItAimsAllByItself) {
  Boids& flock = Flock(1, {{0, 0, 300}});
  auto& cannon = Cannon({0, 0, 300});
  cannon.manualBlend = 0;
  world.Seconds(3);
  EXPECT_THAT(shells->particles, testing::IsEmpty()) << "its own team";
  cannon.manualBlend = 1;
  EXPECT_TRUE(world.Until([&] { return !shells->particles.empty(); }));

  cannon.teamIndex = 1;
  // Even a tenth of manual aim takes the harm away, though an enemy is now in range.
  cannon.manualBlend = 0.1f;
  world.Seconds(2);
  EXPECT_EQ(flock.GetBoid(0).health, 100);
  cannon.manualBlend = 0;
  EXPECT_TRUE(world.Until([&] { return flock.GetBoid(0).health == 90; }));
}

TEST_F(BattleTest, AMeteorBurstsFromItsMiddle) {
  auto& meteor = world.Add<ExplosingMeteor>();
  meteor.Distance = 8;
  Transform &core = Put({}, &meteor.GetTransform()), &rim = Put({2, 0, 0}, &meteor.GetTransform());
  auto& piece = Put({0, 3, 0}).Owner().Add<MeteorPiece>();
  piece.explosionOrigin = &meteor.GetTransform();
  world.Frames();
  // The sine of a third of the way is 0.5, so the rim flies 0.5 * 8 / 2 = 2 metres, from 2 to 4.
  meteor.T = 1 / 3.f;
  meteor.GetTransform().Move({0, 0, 1});
  world.Frames();
  EXPECT_EQ(core.LocalPosition(), Vector3::zero);
  EXPECT_THAT(rim.LocalPosition(), IsNear(Vector3{4, 0, 0}));
  EXPECT_THAT(piece.GetTransform().Position(), IsNear(Vector3{0, 4, 1}));
}

TEST_F(BattleTest, ACartKeepsItsDistanceInTheSameFrame) {
  auto& link = world.Add<DollyOffset>();
  link.cart = &world.Add<DollyCart>();
  link.cart->path = &world.Add<SplineContainer>();
  link.cart->path->knots = {{{0, 0, 0}}, {{100, 0, 0}}};
  link.targetCart = &world.Add<DollyCart>();
  link.targetCart->speed = 60;
  link.offset = -4;
  // Ten frames of a sixtieth at 60 metres a second bring the target to 10, and the offset of -4
  // puts the cart at 6.
  world.Frames(10);
  EXPECT_THAT(link.cart->GetTransform().Position(), IsNear(Vector3{6, 0, 0}));
}

}  // namespace
}  // namespace zevrin::world::simulation
