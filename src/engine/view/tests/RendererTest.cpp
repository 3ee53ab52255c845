/*
 * Checks that a renderer's own material is apart from the shared one and lives as long as a
 * renderer uses it, and that particles start, age and end as time is moved on with
 * world.Seconds().
 */
#include "engine/view/ParticleSystem.h"
#include "engine/view/tests/ViewTest.h"

namespace engine {
namespace {

TEST_F(ViewTest, ARenderersOwnMaterialIsACopyOfTheSharedOne) {
  auto& shared = Assets::Make<Material>("Paint");
  shared.colors["_Color"] = Color::red;
  auto& one = world.Add<MeshRenderer>();
  auto& other = world.Add<MeshRenderer>();
  one.sharedMaterials = other.sharedMaterials = {&shared};
  Material& own = one.OwnMaterial();
  EXPECT_EQ(own.colors["_Color"], Color::red);
  EXPECT_EQ(&one.OwnMaterial(), &own) << "once is enough";
  own.colors["_Color"] = Color::green;
  EXPECT_EQ(shared.colors["_Color"], Color::red);
  EXPECT_EQ(other.sharedMaterials[0], &shared);

  auto& copy = *Copy(one.Owner()).Get<MeshRenderer>();
  EXPECT_NE(&copy.OwnMaterial(), &own);
  EXPECT_EQ(copy.OwnMaterial().colors["_Color"], Color::green);
}

TEST_F(ViewTest, OwnMaterialsGoWithTheLastThatUsesThem) {
  auto& one = world.Add<MeshRenderer>();
  const Ref<Material> own = &one.OwnMaterial();
  auto& copy = Copy(one.Owner());
  DestroyNow(&one.Owner());
  // The copy still uses the material, so it outlives the renderer it was made for.
  EXPECT_TRUE(own);
  const Ref<Material> lonely = &world.Add<MeshRenderer>("Lonely").OwnMaterial();
  DestroyNow(Scenes::FindObject("Lonely"));
  EXPECT_FALSE(lonely);
  DestroyNow(&copy);
}

TEST_F(ViewTest, APuffOfParticlesStopsByItselfEachTime) {
  auto& puff = world.Add<ParticleSystem>();
  puff.duration = 0.55f;
  // The second run adds to particles of the first that are still alive, hence about 5 and then
  // about 11.
  for (const std::size_t expected : {5, 11}) {
    puff.Play();
    world.Seconds(1);
    EXPECT_FALSE(puff.IsPlaying());
    EXPECT_NEAR(puff.particles.size(), expected, 1);
  }
}

TEST_F(ViewTest, ParticlesFlyAndEnd) {
  auto& sparks = world.Add<ParticleSystem>();
  sparks.GetTransform().SetLocalRotation(Quaternion::Euler(0, 90, 0));
  sparks.rate = 10;
  sparks.lifetime = 1;
  sparks.speed = 3;
  sparks.spread = 0;
  world.Seconds(3);
  // 10 a second, each living 1 second, make about 10 at a time.
  EXPECT_NEAR(static_cast<float>(sparks.particles.size()), 10, 1);
  for (const Particle& particle : sparks.particles) {
    // The turn by 90 degrees makes forward +x. With a lifetime of 1 the age is 1 - remaining: at
    // 0.25 left, x is 3 * 0.75 = 2.25.
    EXPECT_NEAR(particle.position.x, 3 * (1 - particle.remaining), 0.1f);
    EXPECT_NEAR(particle.position.y, 0, 1e-3f);
  }
  sparks.Stop();
  world.Seconds(1.1);
  EXPECT_TRUE(sparks.particles.empty());

  sparks.maxParticles = 3;
  sparks.Emit(5);
  EXPECT_EQ(sparks.particles.size(), 3);
  sparks.particles = {{.position = {4, 2, 0}, .size = 2, .color = {255, 0, 0, 255}}};
  Look();
  EXPECT_GT(At(4, 2).r, 200);
  EXPECT_EQ(At(4, 2).g, 0);
  // Size 2 around y = 2 ends at y = 3.
  EXPECT_THAT(At(4, 3.2f), IsColor(Color::black));
}

}  // namespace
}  // namespace engine
