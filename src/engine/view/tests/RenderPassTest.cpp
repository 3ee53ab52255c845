/*
 * Draws small scenes with shaders written in the tests and compares colours at points of the
 * picture. WithShader makes a material from shader text; Passes paints with such materials over
 * the whole picture, while the surface tests give them to a quad. A colour is read with At after
 * Look has drawn the scene. Messages are not cleared within a test, so the number expected at its
 * end covers all looks before it.
 */
#include "engine/view/RenderPass.h"

#include "engine/scene/Foreign.h"
#include "engine/view/ScreenPainter.h"
#include "engine/view/Shader.h"
#include "engine/view/tests/ViewTest.h"

namespace engine {
namespace {

using enum RenderPassEvent;

// The text is copied into the maker, which may run after this returns. Material and shader share
// the key, and the '@' in front of it makes the material refer to what the maker gives.
Material& WithShader(const std::string& key, const std::string& text) {
  Assets::AddMaker(key, [text] { return new Shader(text); });
  auto& material = Assets::Make<Material>(key);
  material.shader = '@' + key;
  return material;
}

struct PaintPass : RenderPass {
  Ref<Material> material;
  std::vector<RenderPassInput> inputs;
  void Execute(const Camera& camera) override { ScreenPainter::Paint(camera, *material, inputs); }
};

// Hands its passes over anew whenever a camera begins, so changing or clearing the list counts
// from the next Look on.
struct Passes : Component {
  std::vector<std::shared_ptr<PaintPass>> all;

  void Add(RenderPassEvent event, const std::string& expression,
           std::vector<RenderPassInput> inputs = {}) {
    const auto& pass = all.emplace_back(std::make_shared<PaintPass>());
    pass->passEvent = static_cast<int>(event);
    // The expression is also the key, so passes with different expressions get shaders of their
    // own.
    pass->material = &WithShader(expression, "vec4 Paint(vec2 at) { return " + expression + "; }");
    pass->inputs = std::move(inputs);
  }
  void WhenEnabled() override { View::OnBeginCamera().Add(this, &Passes::Enqueue); }
  void Enqueue() {
    for (const auto& pass : all) RenderPasses::Enqueue(pass);
  }
};

TEST_F(ViewTest, PassesPaintAtTheirEventsAndSeeThePictureSoFar) {
  Put("meshes/Box", {-5, 0, 0}, Color::red);
  // An alpha just below 1 makes the quad count as something that can be seen through, while its
  // colour still passes for red.
  Put("meshes/Quad", {5, 0, 0}, {1, 0, 0, 0.999f});
  auto& passes = world.Add<Passes>();
  // The pass that paints first is added last, so only the events can bring them into order. It
  // fills the background with (1, 0, 1, 1), which .grba then turns into (0, 1, 1, 1). The box's
  // red (1, 0, 0, 1) becomes green in the same way.
  passes.Add(BeforeRenderingTransparents, "ColorAt(at).grba", {RenderPassInput::Color});
  passes.Add(BeforeRendering, "vec4(1, 0, 1, 1)");
  Look();
  EXPECT_THAT(At(0, 0), IsColor(Color{0, 1, 1, 1}));
  EXPECT_THAT(At(-5, 0), IsColor(Color::green));
  EXPECT_THAT(At(5, 0), IsColor(Color::red)) << "what can be seen through comes later";

  passes.all.clear();
  Look();
  EXPECT_THAT(At(-5, 0), IsColor(Color::red));
  EXPECT_THAT(world.lines.Texts(), testing::IsEmpty());
}

TEST_F(ViewTest, APassIsToldWhereThingsAreHowTheyFaceAndHowTheyMove) {
  Put("meshes/Box", {1, 0, 1}, Color::red);
  auto& passes = world.Add<Passes>();
  // Clears the list first, so that each look shows one expression alone, as the colour at the box.
  const auto show = [&](const std::string& expression, RenderPassInput input) {
    passes.all.clear();
    passes.Add(AfterRendering, "vec4(" + expression + ", 1)", {input});
    Look();
    return At(1, 0);
  };
  // The box's centre is at z = 1 and its near side at 0.5, so .xzz gives (1, 0.5, 0.5). That side
  // faces along negative z, and its negated normal is therefore blue.
  EXPECT_THAT(show("PositionAt(at).xzz", RenderPassInput::Depth), IsColor(Color{1, 0.5f, 0.5f, 1}));
  EXPECT_THAT(show("-NormalAt(at)", RenderPassInput::Normal), IsColor(Color::blue));
  const std::string motion = "MotionAt(at) * 100.0, 0";
  EXPECT_THAT(show(motion, RenderPassInput::Motion), IsColor(Color::black));
  world.Frames();
  // As the camera goes left, the still box moves right in the picture. A motion of 0.005 times 100
  // gives the 0.5 in red.
  camera->GetTransform().Move({-0.1f, 0, 0});
  EXPECT_THAT(show(motion, RenderPassInput::Motion), IsColor(Color{0.5f, 0, 0, 1}));
}

TEST_F(ViewTest, AShaderShapesAndPaintsASurfaceAndABrokenOneIsToldOnce) {
  auto& own = WithShader("own", R"(
    uniform float _Lift;
    uniform vec4 _Shine;
    void Shape(inout vec3 position, inout vec3 normal) { position.y += _Lift; }
    void Paint(vec3 position, inout vec4 color, inout vec3 glow) { glow = _Shine.rgb; })");
  // The lift comes from the material and the shine from the global values, so both ways into a
  // shader are covered. The quad is drawn 2 higher, which leaves its old place black.
  own.numbers["_Lift"] = 2;
  Shader::SetGlobalVector("_Shine", {0, 1, 0, 0});
  Put("meshes/Quad", {}, Color::red).sharedMaterials = {&own};
  Put("meshes/Quad", {3, 0, 0}, Color::red).OwnMaterial().shader = WithShader("bad", "?").shader;
  Put("meshes/Quad", {6, 0, 0}, Color::red).OwnMaterial().shader = "@missing";
  Look();
  // The second look would repeat the messages if they were told in each: two broken shaders must
  // give 2 lines, not 4.
  Look();
  EXPECT_THAT(At(0, 2), IsColor(Color::green));
  EXPECT_THAT(At(0, 0), IsColor(Color::black));
  EXPECT_THAT(world.lines.Texts(), testing::SizeIs(2));
}

// Leaves the surface as it is, for shaders of which only Paint matters.
constexpr char kSameShape[] = "void Shape(inout vec3 position, inout vec3 normal) {}\n";

TEST_F(ViewTest, AStrangersShaderComesToAnEndWhateverItSays) {
  // Puts one text before Paint and the other into it, where x starts at 0. Green means that the
  // shader ran to its end with x at least 0, black that it was not drawn.
  const auto look = [&](const std::string& before, const std::string& body) {
    const std::string key = before + body;
    Material& material = WithShader(key, kSameShape + before + R"(
      void Paint(vec3 position, inout vec4 color, inout vec3 glow) { float x = 0.0;
        )" + body + " glow = vec3(0, x >= 0.0, 0); }");
    // Has to come before Look, so that the shader is already marked as a stranger's when it is
    // first drawn.
    Foreign::Mark(*Assets::Load(key));
    MeshRenderer& quad = Put("meshes/Quad", {}, Color::red);
    quad.sharedMaterials = {&material};
    Look();
    const Color32 seen = At(0, 0);
    // The colour is read before this. The quad must go at once, or it would lie in the same place
    // as the next one.
    DestroyNow(&quad.Owner());
    return seen;
  };
  // Loops without an end must be cut short and still draw, without a message. Odd white space,
  // comments with a semicolon and loops without braces are there because they make a loop harder
  // to find in the text.
  for (const char* loop :
       {"", "while (true) x += 1.0;", "for (;;) x += 1.0;", "do { x += 1.0; } while (x >= 0.0);",
        "while\v(true) x += 1.0;", "#ifdef OFF\n#endif\rwhile (true) x += 1.0;\n",
        "for (int i = 0; i < 9; i /* ; */) { for (; true || (x > 1.0);) x++; }",
        "for (int i = 0; i < 3; ++i) x += 1.0; for (int i = 0; i < 3; ++i) { x += 1.0; }"
        "while (x < 9.0) x += 1.0; while (x < 9.0) x += 1.0; do x += 1.0; while (x < 20.0);"
        "for (int i = 0; i < 3; ++i) x += 1.0; for (int i = 0; i < 3; ++i) x += 1.0;"
        "for (int i = 0; i < 3; ++i) x += 1.0; for (int i = 0; i < 3; ++i) x += 1.0;"
        "for (int i = 0; i < 3; ++i) x += 1.0; for (int i = 0; i < 3; ++i) x += 1.0;",
        "float a[9], b = x; for (int i = 0; i < 9; ++i) a[i] = b; x = max(a[int(x)], a[8]);"}) {
    EXPECT_THAT(look("", loop), IsColor(Color::green)) << loop;
  }
  EXPECT_THAT(world.lines.Texts(), testing::IsEmpty());

  // OFF is not defined, so x becomes 1. This shows that a condition alone is no reason to refuse a
  // shader.
  const std::string choice = "\n#ifdef OFF\nx = -1.0;\n#else\nx = 1.0;\n#endif\n";
  EXPECT_THAT(look("", choice), IsColor(Color::green));
  EXPECT_THAT(world.lines.Texts(), testing::IsEmpty());

  // Each function calls the one before twice. What stands before and in it hides that.
  const auto calls = [](const std::string& start) {
    std::string functions = "float f0(float x) { return x; }\n";
    // Doubling at each step, f39 leads to 2^39 calls of f0, about 550 billion, from only 40 short
    // functions without a loop.
    for (int i = 1; i < 40; ++i) {
      const std::string last = "f" + std::to_string(i - 1);
      functions += "float f" + std::to_string(i) + "(float x) {" + start + " return " + last +
                   "(x) + " + last + "(x); }\n";
    }
    return functions;
  };
  const auto times = [](int count, const std::string& text) {
    std::string all;
    for (int i = 0; i < count; ++i) all += text;
    return all;
  };
  // Each of these must be refused as a whole. Several place a brace or a semicolon in a branch
  // that is left out, so that the text seems to be built differently from what is compiled. Others
  // grow by multiplying: 400 calls of a function with 600 steps make 240,000, and 40 loops inside
  // each other multiply their rounds.
  const std::pair<std::string, std::string> endless[] = {
      {calls(""), "x = f39(1.0);"},
      {calls("\n#ifdef OFF\n return x; } float g(float x) {\n#endif\n"), "x = f39(1.0);"},
      {"#ifdef OFF\n}\n#endif\n" + calls(""), "x = f39(1.0);"},
      {"void g() {\n#ifdef OFF\n{\n#endif\n}" + calls(""), "x = f39(1.0);"},
      {"#define AGAIN while (true)\n", "AGAIN;"},
      {"", "while\n#ifdef OFF\n#endif\n(true) x += 1.0;"},
      {"", "for (int i = 0\n#ifdef OFF\n; false;\n#else\n; true;\n#endif\n) x += 1.0;"},
      {"float f(float x) { return x; }", "x = f OWN_SHADER (1.0);"},
      // What only takes long to compile, or more memory than there is.
      {"", "x = x" + times(45'000, "+x") + ";"},
      {"float f(float x) {" + times(600, "x = x * 1.1 + x;") + "return x; }",
       times(400, "x = f(x);")},
      {"", times(40, "for (; x < 9.0;) { x += 1.0; ") + times(40, "}")},
      {"", times(40, "for (; x < 9.0;) if (x > 1.0) x += 1.0; else x += 2.0;")},
      {"float f(float x) { return x > 1.0 ? x : 1.0; }",
       times(40, "do x += f(x); while (x < 9.0);")},
      {"", "mat4 m = mat4(x);" + times(400, "m = inverse(m);") + "x = m[0][0];"},
      {"", "float a[1000000]; x = a[int(x)];"},
      {"const int n = 1000000;", "float a[2], b[n]; x = b[int(x)];"},
      {"const int n[1] = int[1](1000000);", "float[n[0]] a; x = a[int(x)];"},
      {"struct A { mat4 a, b, c, d; }; struct B { A a, b, c, d; };", "B b; x = b.a.a[0][0];"},
  };
  for (const auto& [before, body] : endless) {
    EXPECT_THAT(look(before, body), IsColor(Color::black)) << before << body;
  }
  EXPECT_THAT(world.lines.Texts(),
              testing::Each(testing::HasSubstr("a space's shader can't have")));
  // The check above would also hold for an empty list. The number shows that each shader was told
  // of, and once.
  EXPECT_THAT(world.lines.Texts(), testing::SizeIs(std::size(endless)));
}

TEST_F(ViewTest, AKeywordPutsNothingElseIntoAShader) {
  auto& material = WithShader("plain", std::string(kSameShape) + R"(
    void Paint(vec3 position, inout vec4 color, inout vec3 glow) {
      glow = vec3(1, 0, 0);
    #ifdef _OWN
      glow = vec3(0, 1, 0);
    #endif
    })");
  // Only the first is a plain name. As lines of a shader, the second would add another Paint after
  // its line break, and the third would give vec3 a new meaning. Green shows that _OWN still
  // counts beside them.
  material.keywords = {"_OWN", "_X\nvoid Paint() {}", "vec3 float"};
  Put("meshes/Quad", {}, Color::red).sharedMaterials = {&material};
  Look();
  EXPECT_THAT(At(0, 0), IsColor(Color::green));
}

}  // namespace
}  // namespace engine
