/*
 * Draws small scenes made from pieces of JSON and compares the words for them with golden files.
 * Most tests hand scene after scene to Tell, which loads, changes and steps each one and appends
 * its lines to a shared text; the test ends by comparing that text as a whole. Letters skips
 * scenes and draws text layouts straight into the batch. The last test has no golden file: it
 * reads positions back out of the words and checks that shapes pushed almost off the screen are
 * still drawn.
 */
#include <glm/gtc/matrix_transform.hpp>
#include <sstream>

#include "Golden.h"
#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/data/Text.h"
#include "engine/draw/DrawnQuads.h"
#include "engine/text/Font.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Duplicate.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/world/Camera.h"
#include "engine/world/Picture.h"

namespace engine {
namespace {

// What reaches the screen of scenes with one thing to look at: `golden/drawn` has each picture's place to a tenth of a
// pixel.
class DrawnTest : public TestGame {
 protected:
  // Tells what is drawn, first directly and then from a recording.
  void Tell(const std::string& name, const std::string& scene, const std::function<void(SceneObject&)>& change = {}) {
    // Scenes share one asset name, so the templates have to be let go before loading, or the scene
    // before could come back.
    WriteAsset("scene.json", scene);
    Assets::LetTemplatesGo();
    SceneObject* all = Assets::Load<Template>("scene")->Copy();
    // The change comes after copying but before the steps, so what is told already shows its
    // effects.
    if (change) change(*all);
    Step(2);
    const std::string first = DrawnQuads::OfFrame();
    text += name + "\n" + first;
    // Nothing is stepped between the two frames, so drawing alone must not alter the scene: the
    // second telling has to match the first word for word.
    EXPECT_EQ(DrawnQuads::OfFrame(), first) << name;
    all->Destroy();
    Step();
  }
  // Takes whole JSON objects, parted by commas. The canvas is the root itself, which is why a
  // change can reach it with all.Get<Canvas>().
  static std::string OnCanvas(const std::string& things) {
    return R"({ "Rect": {}, "Canvas": {}, "children": [ )" + things + " ] }";
  }
  // The camera is the first child, and changes rely on that when they call Child(0). It looks from
  // z = -30, and `camera` holds further members of its component or nothing. At least one thing
  // must follow, because of the comma.
  static std::string InSight(const std::string& camera, const std::string& things) {
    return R"({ "children": [ { "position": [0, 0, -30], "Camera": { )" + camera + " } }, " + things + " ] }";
  }

  // Gathers the lines of all calls to Tell in one test; each test has a fixture of its own and so
  // starts with an empty text.
  std::string text;
};

TEST_F(DrawnTest, Canvases) {
  // These are members without braces, to be put into an object. The area is larger than the masks
  // around it, so its visible edge is set by them and not by its own size.
  const std::string area = R"("size": [400, 400], "Image": {})",
                    coin = R"("size": [60, 40], "Image": { "picture": "emoji/coin" })";
  // Nine places for the inner mask. Counted from the middles, at 90 it would reach 90 + 50 = 140
  // sideways where the outer one ends at 100, and 90 + 40 = 130 upwards where that ends at 120, so
  // both masks have a part in the result.
  for (const int x : {-90, 0, 90}) {
    for (const int y : {-90, 0, 90}) {
      Tell(fmt::format("a mask in a mask, at {} {} of it", x, y),
           OnCanvas(fmt::format(R"({{ "size": [200, 240], "Mask": {{}}, "children": [
               {{ "at": [{}, {}], "size": [100, 80], "Mask": {{}}, "children": [ {{ {} }} ] }} ] }})",
                                x, y, area)));
    }
  }
  for (const char* where : {R"("at": [0, 0])", R"("at": [30, -20], "scale": [0.5, 0.8, 1])"}) {
    for (const Vec2 more : {Vec2(0), Vec2(10, 500), Vec2(500, 0)}) {
      Tell(
          fmt::format("soft ends, {} beyond them {} {}", where, more.x, more.y),
          OnCanvas(fmt::format(
              R"({{ {}, "size": [200, 240], "name": "outer", "Mask": {{ "soft": 40, "margin": [10, 20] }}, "children": [
               {{ "size": [150, 300], "name": "inner", "Mask": {{ "soft": 30 }}, "children": [ {{ {} }} ] }} ] }})",
              where, area)),
          [more](SceneObject& all) {
            // The two masks get their amounts on opposite ends and with the axes exchanged. For
            // (10, 500) the outer one gets {0, 10} and {0, 500}, the inner one {500, 0} and {10,
            // 0}, so a mix-up of ends or axes changes the text.
            all.FindDescendant("outer")->Get<Mask>()->SetMore({0, more.x}, {0, more.y});
            all.FindDescendant("inner")->Get<Mask>()->SetMore({more.y, 0}, {more.x, 0});
          });
    }
  }
  // Two coins, 60 wide and 100 apart, so they leave a gap. Like `coin` this is a member without
  // braces, which lets the same pair hang under any parent; the names are for the changes below.
  const std::string pair = fmt::format(
      R"("children": [ {{ "name": "first", "at": [-50, 10], {} }}, {{ "name": "second", "at": [50, 0], {} }} ])", coin,
      coin);
  // Each way is given to the parent alone, so what the coins' lines show of it was handed down.
  // The entrances depend on time, which here is the two steps in Tell.
  for (const char* way : {R"("scale": [2, 3, 1])", R"("rotation": [0, 0, 30], "at": [100, 200])",
                          R"("Button": { "isInteractable": false })",
                          R"("Group": { "grey": 0.3, "brightness": 0.7, "flash": 0.2 })", R"("Group": { "alpha": 0 })",
                          R"("Entrance": { "stagger": 0.1, "after": 0.01, "from": [30, 60], "scale": 0.4 })",
                          R"("Entrance": { "stagger": 0.01, "seconds": 0.2 })"})
    Tell(way, OnCanvas(fmt::format(R"({{ "size": [300, 100], {}, {} }})", way, pair)));
  // The duplicate names no original here; two of the changes below point it at the second coin,
  // and in the others it stays without one.
  const std::string both = OnCanvas(fmt::format(
      R"({{ "size": [300, 100], "name": "both", {} }}, {{ "name": "again", "size": [9, 9], "Duplicate": {{}} }})",
      pair));
  // These lambdas capture nothing and so fit plain function pointers; whatever they need is found
  // by name in the scene. For the one with the canvas in the world it matters that OnCanvas adds
  // no camera.
  const std::pair<const char*, void (*)(SceneObject&)> changes[] = {
      {"held by a finger", [](SceneObject& all) { all.FindDescendant("both")->Get<Rect>()->pressed = 0.1f; }},
      {"drawn twice",
       [](SceneObject& all) { all.FindDescendant("again")->Get<Duplicate>()->of = all.FindDescendant("second"); }},
      {"drawn twice, but hidden",
       [](SceneObject& all) {
         all.FindDescendant("again")->Get<Duplicate>()->of = all.FindDescendant("second");
         all.FindDescendant("second")->SetActive(false);
       }},
      {"switched off", [](SceneObject& all) { all.FindDescendant("second")->Get<Image>()->SetEnabled(false); }},
      {"not to be seen", [](SceneObject& all) { all.FindDescendant("second")->Get<Image>()->color.a = 0; }},
      {"in the world that nobody sees", [](SceneObject& all) { all.Get<Canvas>()->space = CanvasSpace::World; }},
  };
  for (const auto& [name, change] : changes) Tell(name, both, change);
  Tell("sparks",
       OnCanvas(R"({ "size": [9, 9], "at": [100, 50], "scale": [2, 0.5, 1], "CanvasParticles": { "color": "#ff8000",
      "look": { "picture": "ui/arrow", "burst": 4, "life": [1, 1], "speed": [90, 99], "size": [20, 30], "spread": 360 } } })"));
  // Places are written with one decimal, so a value close to a rounding border may come out as
  // 12.0 or 12.1. A tolerance of 0.11 lets that one step pass, but not two.
  ExpectGolden("drawn/canvases", text, 0.11);
}

// Images of each kind and size, with a shine across the whole picture.
TEST_F(DrawnTest, Images) {
  WriteAsset("shiny.json", R"({ "kind": "Material", "SHINE_ON": true, "_ShineLocation": 0.4, "_Glow": 20 })");
  // Wraps Tell for one image. The pivot lies off the middle in both directions, so a picture that
  // shrinks or is filled in part shows by its place which point was kept. Extra members are
  // appended to `image` and must bring their own leading comma.
  const auto tell = [this](const std::string& image, const char* size,
                           const std::function<void(SceneObject&)>& change = {}) {
    Tell(fmt::format("{} {}", size, image),
         OnCanvas(fmt::format(R"({{ "size": [{}], "pivot": [0.2, 0.7], "Image": {{ {}, "material": "shiny" }} }})",
                              size, image)),
         change);
  };
  for (const char* picture : {"emoji/high-voltage", "ui/bar-fill"}) {
    // One size is moderately wide, one flat and one tall, so keeping the shape is tried in rooms
    // of quite different proportions.
    for (const char* size : {"300, 200", "200, 30", "20, 90"}) {
      const std::string image = fmt::format(R"("picture": "{}")", picture);
      tell(image, size);
      tell(image + R"(, "keepsShape": true, "shadow": 70)", size);
      for (const char* way : {"Right", "Left", "Up", "Down"}) {
        for (const float amount : {0.05f, 0.6f})
          tell(image + fmt::format(R"(, "kind": "Filled", "fillWay": "{}", "fillAmount": {})", way, amount), size);
      }
    }
  }
  // The amounts lie before, at and beyond half of the round, for both directions of turning.
  for (const char* way : {"Clockwise", "CounterClockwise"}) {
    for (const float amount : {0.1f, 0.5f, 0.9f}) {
      tell(fmt::format(R"("picture": "emoji/high-voltage", "kind": "Filled", "fillWay": "{}", "fillAmount": {})", way,
                       amount),
           "300, 200");
    }
  }
  const std::string tiles = R"("picture": "emoji/coin", "kind": "Tiled", "tileScale": 0.5, "offset": [0.2, -0.3])";
  tell(tiles, "120, 90");
  // The same tiles once more, now with an offset from the material on top of the image's own, so
  // the two have to work together.
  tell(tiles + R"(, "light": 0.2)", "120, 90",
       [](SceneObject& all) { all.GetInChildren<Image>()->OwnMaterial().SetTextureOffset({0.5f, 0.1f}); });
  ExpectGolden("drawn/images", text, 0.11);
}

// Each kind of layer by itself: where its marks lie, how large and how far turned.
TEST_F(DrawnTest, Grounds) {
  // Has to be written before the scenes are loaded, as the last layer below names it as its thing.
  WriteAsset("bush.json", R"({ "Picture": { "picture": "emoji/herb", "size": 1 } })");
  for (const char* layer :
       {R"("width": 1.5, "colors": ["#a08060"], "light": 0.3)", R"("every": 6, "across": [1, 3], "scale": [0.4, 0.8])",
        R"("every": 7, "turns": true, "colors": ["#ff0000", "#0000ff"])", R"("count": 7, "room": 4)",
        R"("count": 5, "clear": 4, "scale": [0.5, 2], "colors": ["#ff0000", "#0000ff"])",
        R"("count": 9, "room": 1, "together": 0.8)", R"("thing": "bush", "count": 3, "free": 5, "scale": [1, 3])"}) {
    // The layer's members follow a picture of an arrow, which the bush's layer therefore has as
    // well. A second layer with two discs is always there and shows the order of layers. The fixed
    // seed keeps the scattered marks in the same places from run to run.
    Tell(
        layer,
        InSight(
            "",
            fmt::format(
                R"({{ "position": [1, -2, 0], "Ground": {{ "size": 22, "seed": 3, "way": [[-11, -3], [2, 4], [11, -3]], "layers": [
        {{ "picture": "ui/arrow", {} }}, {{ "picture": "ui/disc", "count": 2, "scale": [0.1, 0.1] }} ] }} }})",
                layer)));
  }
  ExpectGolden("drawn/grounds", text, 0.11);
}

// Particles of each kind after a while: places, sizes and colours.
TEST_F(DrawnTest, Particles) {
  for (const char* space : {"Local", "World", "Custom"}) {
    for (const char* look : {R"("burst": 4, "gravity": 9, "spread": 90)",
                             R"("burst": 4, "isOutward": true, "isAimed": true, "radius": 2, "hole": 0.5)",
                             R"("rate": 9, "slowing": 4, "endSize": 0.2, "endColor": "#ff800000", "fadesIn": 0.3)"}) {
      // The system and the object "around" differ in place, turn and scale, so the three spaces
      // cannot give the same words by chance. The change lets 0.4 seconds pass before Tell's own
      // steps, less than the shortest life of 1, so particles are told in mid-flight.
      Tell(fmt::format("{} {}", space, look),
           InSight("",
                   fmt::format(R"({{ "name": "around", "position": [3, -4, -1], "rotation": [0, 0, 50], "scale": 1.5 }},
               {{ "position": [-2, 5, 0], "rotation": [0, 0, 20], "scale": 2, "ParticleSystem": {{ "space": "{}", "customSpace": "around",
                  "look": {{ "picture": "ui/arrow", "life": [1, 1.5], "speed": [4, 6], "size": [1, 2], {} }} }} }})",
                               space, look)),
           [](SceneObject&) { StepSeconds(0.4); });
    }
  }
  ExpectGolden("drawn/streams", text, 0.11);
}

TEST_F(DrawnTest, Worlds) {
  // Three kinds of things at different depths: z is -4, 0 and -2, so they are 26, 30 and 28 away
  // from the camera. The coin alone is on layer 3. The canvas, scaled by 0.02, measures 100 by 50
  // of its own units and 2 by 1 in the world.
  const std::string things = R"({ "position": [2, 3, -4], "Picture": { "picture": "emoji/goblin", "shadow": 2 } },
      { "position": [-5, -3, 0], "Picture": { "picture": "emoji/coin", "stance": "Lying" }, "layer": 3 },
      { "position": [4, -6, -2], "scale": 0.02, "Rect": {}, "size": [100, 50], "Canvas": { "space": "World" }, "Image": {} })";
  // The layers are bits: 8 is 1 << 3 and picks the coin's layer, while 1 picks layer 0, where the
  // other things are.
  for (const char* camera : {"", R"("fieldOfView": 40)", R"("layers": 8)", R"("layers": 1)"})
    Tell(std::string("a camera ") + camera, InSight(camera, things));
  // The first three change the camera, which is Child(0). The two that set the scene's light stand
  // last, as the light is no part of the scene that Tell destroys and the cases before them do not
  // set it.
  const std::pair<const char*, void (*)(SceneObject&)> changes[] = {
      {"one that has moved", [](SceneObject& all) { all.Child(0)->SetPosition({1, 2, -20}); }},
      {"one that is turned", [](SceneObject& all) { all.Child(0)->SetEuler({10, 20, 30}); }},
      {"one that is shaken", [](SceneObject& all) { all.Child(0)->Get<Camera>()->Shake(1, 2); }},
      {"as white as the whiter of two says",
       [](SceneObject& all) {
         // White comes from two sides, 0.3 from the material and 0.6 from the pose. The number
         // after "flash" in the text tells which of them was taken.
         auto& picture = *all.GetInChildren<Picture>();
         picture.OwnMaterial().SetFloat("_FillPhase", 0.3f);
         picture.pose.flash = 0.6f;
       }},
      {"with two whom nothing may hide",
       [](SceneObject& all) {
         // Two rocks that differ in nothing but their queue, so it alone can set them apart from
         // each other.
         for (const int queue : {4000, 4001}) {
           auto* picture = SceneObject::Make("hero", &all)->Add<Picture>();
           picture->picture = AssetRef("emoji/rock");
           picture->queue = queue;
         }
       }},
      {"taller than broad",
       [](SceneObject& all) { all.GetInChildren<Picture>()->picture = AssetRef("ui/alert-elite"); }},
      {"broader than tall", [](SceneObject& all) { all.GetInChildren<Picture>()->picture = AssetRef("ui/banner"); }},
      {"in tiles",
       [](SceneObject& all) {
         // Tile counts that are not whole, together with a different scale on each axis, show how
         // cut tiles and stretched ones are told.
         auto& picture = *all.GetInChildren<Picture>();
         picture.picture = AssetRef("ui/beam");
         picture.tiles = {2.5f, 1.2f};
         picture.Object().SetLocalScale({2, 3, 1});
       }},
      {"in a glaring light",
       [](SceneObject& all) {
         // With a strength of 1.9 a blue of 0.6 would come to 1.14, so the text also tells what
         // becomes of a color beyond full brightness.
         for (Picture* picture : all.GetAllInChildren<Picture>()) picture->color = {0.2f, 0.3f, 0.6f, 1};
         GetSceneLight() = {.light = {1, 1, 1, 1}, .ambient = {0, 0.5f, 0, 1}, .strength = 1.9f};
       }},
      {"in the dusk",
       [](SceneObject&) {
         GetSceneLight() = {.light = {0.5f, 0.6f, 0.7f, 1}, .ambient = {0.2f, 0.1f, 0, 1}, .strength = 0.8f};
       }},
  };
  for (const auto& [name, change] : changes) Tell(name, InSight("", things), change);
  ExpectGolden("drawn/worlds", text, 0.11);
}

TEST_F(DrawnTest, LinesAndTextsInTheWorld) {
  // Must come before the scenes, since the last thing below names this look.
  TextLook::SetNamed({{"plain", {.outlineWidth = 0, .shadow = 0}}});
  const std::string course = R"("course": [[-4, 0, 0], [3, 1, 0], [4, 6, 0]])";
  // A braced list in a for loop needs elements of one type. The first three become strings by
  // being joined, so the plain literals are wrapped in std::string. One course has the same point
  // twice, a piece without length or direction.
  for (const std::string& thing :
       {R"("LineRenderer": { "width": 0.6, "color": "#ff8000", )" + course + " }",
        R"("LineRenderer": { "width": 1, "isClosed": true, "light": 0.5, )" + course + " }",
        R"("position": [2, -3, 0], "scale": [0.5, 2, 1], "LineRenderer": { "usesOwnSpace": true, )" + course + " }",
        std::string(R"("LineRenderer": { "picture": "ui/arrow", "course": [[0, 0, 0], [0, 0, 0], [0, 3, -2]] })"),
        std::string(R"("position": [2, 3, -4], "WorldText": { "text": "12 of 30" })"),
        std::string(R"("scale": 2, "WorldText": { "text": "As long as it may ever be, in one line", "size": 0.5 })"),
        std::string(R"("WorldText": { "text": "7!", "size": 3, "look": "plain", "color": "#00ff0080" })")}) {
    Tell(thing, InSight("", "{ " + thing + " }"));
  }
  ExpectGolden("drawn/lines-and-texts", text, 0.11);
}

// Letters and icons with their colours and outlines, in the order in which they are drawn.
TEST_F(DrawnTest, Letters) {
  Font::SetLanguage("");  // an earlier test may have played in Japanese
  TextLook::SetNamed({{"fiery", kFieryLook}, {"plain", {.outlineWidth = 0, .shadow = 0}}});
  // The order counts: <sprite index=0> is the coin and index=1 the rock in the lines below.
  TextLayout::SetIcons({"emoji/coin", "emoji/rock"});
  struct Line {
    const char* text;
    TextStyle style;
    TextLayout::Ink ink;
    // More than the length of any text below, so all of it is drawn unless a line sets a lower
    // number, as "So far" does with 4.
    int visible = 1000;
  };
  const Line lines[] = {
      {"Ag, <color=red>re</color><color=#00ff0080>gr</color>", {.across = Align::Start}, {}},
      {"a<size=200%>b</size><size=12>c</size>\nd", {.size = 40, .across = Align::End, .down = Align::Start}, {}},
      {"x<size=170%><sprite name=emoji/coin></size><sprite index=1>y", {.size = 40, .down = Align::End}, {}},
      {"One two three four five six seven eight nine ten", {.size = 44, .lineSpacing = 0.8f}, {}},
      {"One two three four, five six", {.size = 60}, {}},
      {"Words that need more than four lines of such a small room stay as they come, the last one alone",
       {.size = 30, .across = Align::Start},
       {}},
      {"Shrinks until it fits there", {.size = 90, .smallest = 10}, {}},
      {"Unbelievablylongwords", {.size = 70, .smallest = 50}, {}},
      {"a<material=\"fiery\">b<sprite index=0></material><material=plain>c</material>", {}, {}},
      {"Fa<sprite index=0>", {.look = kFieryLook}, {.letters = {1, 1, 1, 0.5f}, .icons = {1, 1, 1, 0.3f}}},
      {"Gr<sprite index=0>", {.look = kFieryLook}, {.grey = 0.7f}},
      {"Li", {.color = {1, 0.5f, 0, 1}}, {.light = 1}},
      {"So far", {}, {}, 4},
      {"Žů e\u0301 ğ q\u0323 x\u030C", {}, {}},  // letters that no font has are put together
      {"開始、「あ」\U0001F600\U00020BB7 \u007f?", {}, {}},
  };
  for (const Line& line : lines) {
    const TextLayout layout(line.text, line.style, {300, 200});
    // The view maps one unit to one pixel with the origin at the lower left, so the told places
    // are those of the layout itself. Line breaks in the text become " / " to keep the label on
    // one line.
    text += ReplaceAll(line.text, "\n", " / ") + "\n" + DrawnQuads::Of([&] {
              const Vec2 size = Screen::Size();
              Batch::Begin(glm::ortho(0.0f, size.x, 0.0f, size.y));
              layout.Draw([](Vec2 point) { return Vec3(point, 0); }, line.ink, line.visible);
            });
  }
  ExpectGolden("drawn/letters", text, 0.11);
}

// The lower left and upper right corner of all that is told, in the screen's pixels.
std::pair<Vec2, Vec2> ReachOf(const std::string& quads) {
  // Starts inside out, so the first point sets both corners. Words without any quad leave the
  // infinities in place, and the comparisons in the test below then fail, as they should for a
  // shape that was left out.
  Vec2 low(INFINITY), high(-INFINITY);
  std::istringstream lines(quads);
  for (std::string line, word; std::getline(lines, line);) {
    // Skips the name in front of the place. Lines about clips have neither word; they run out
    // here, the loop below reads no number, and they add nothing.
    std::istringstream words(line);
    while (words >> word && word != "at" && word != "corners") continue;
    const bool isUpright = word == "at";
    Vec2 last(0), point;
    for (int i = 0; i < (isUpright ? 2 : 4) && words >> point.x >> point.y; i++) {
      if (isUpright && i == 0) words >> word;  // "size"
      // The second pair of an upright line is a size and has to be added to the corner before it:
      // "at 10 20 size 30 5" gives (10, 20) and (40, 25). Four corners are taken as they stand.
      point += isUpright ? last : Vec2(0);
      last = point;
      low = glm::min(low, point), high = glm::max(high, point);
    }
  }
  return {low, high};
}

// Shapes too far away to be seen are left out, but not if a corner is still in view.
TEST_F(DrawnTest, WhoseLastPixelsAreSeenIsDrawn) {
  // Many of these reach far from their object's position, through a pivot outside the picture, a
  // wide shadow, tiles, a course or scattered marks. Leaving things out by position alone would
  // drop them too early.
  const char* const things[] = {
      R"("Picture": { "picture": "emoji/goblin", "size": 4 })",
      R"("scale": [3, 0.5, 1], "Picture": { "picture": "ui/banner", "pivot": [2, -1] })",
      R"("rotation": [0, 0, 30], "Picture": { "picture": "emoji/coin", "stance": "Lying", "size": 9, "pivot": [0, 0.5] })",
      R"("Picture": { "picture": "emoji/rock", "size": 1, "shadow": 6 })",
      R"("Picture": { "picture": "emoji/goblin", "size": 2, "feet": "emoji/rock" })",
      R"("scale": 2, "Picture": { "picture": "ui/beam", "tiles": [7, 3] })",
      R"("LineRenderer": { "course": [[0, 0, 0], [5, 6, 0], [-4, 9, 0]], "width": 3, "usesOwnSpace": true })",
      R"("Ground": { "size": 20, "seed": 5, "way": [[-10, 0], [0, 3], [10, 0]],
          "layers": [ { "picture": "emoji/rock", "count": 9, "scale": [1, 4] }, { "picture": "ui/beam", "width": 2 } ] })",
      R"("scale": 0.02, "Rect": {}, "size": [300, 50], "Canvas": { "space": "World" }, "Image": {})"};
  for (const char* thing : things) {
    WriteAsset("scene.json", InSight("", std::string(R"({ "name": "thing", )") + thing + " }"));
    Assets::LetTemplatesGo();
    SceneObject* all = Assets::Load<Template>("scene")->Copy();
    SceneObject* object = all->FindDescendant("thing");
    Step();
    const auto [low, high] = ReachOf(DrawnQuads::OfFrame());
    const auto* camera = all->GetInChildren<Camera>();
    // Pixels for one unit of the world at z = 0, the plane in which the thing is moved. It holds
    // there for every place, as the camera looks straight along z.
    const float unit = camera->WorldToScreen({1, 0, 0}).x - camera->WorldToScreen({0, 0, 0}).x;
    const Vec2 size = Screen::Size();
    constexpr float kSeen = 3;
    // How far to push, in pixels, so that 3 pixels stay in view. A shape whose right edge is at
    // 400 goes left by 397 and then ends at 3; for the right side its left edge is brought to 3
    // before the border.
    const std::pair<const char*, Vec2> ways[] = {{"left", {kSeen - high.x, 0}},
                                                 {"right", {size.x - kSeen - low.x, 0}},
                                                 {"below", {0, kSeen - high.y}},
                                                 {"above", {0, size.y - kSeen - low.y}}};
    for (const auto& [side, way] : ways) {
      // Counted from the origin, where the thing stood when it was measured, so the four moves do
      // not add up.
      object->SetPosition(Vec3(way / unit, 0));
      Step();
      const auto [seenLow, seenHigh] = ReachOf(DrawnQuads::OfFrame());
      const std::string where = fmt::format("{} at the {}", thing, side);
      // Each way has one part that is not zero, so the sum gives its direction: below zero is left
      // or down, where the far edge must still be 3 pixels inside, and above zero is right or up.
      if (way.x + way.y < 0) EXPECT_NEAR(way.x < 0 ? seenHigh.x : seenHigh.y, kSeen, 0.5f) << where;
      if (way.x + way.y > 0) EXPECT_NEAR(way.x > 0 ? size.x - seenLow.x : size.y - seenLow.y, kSeen, 0.5f) << where;
    }
    all->Destroy();
    Step();
  }
}

}  // namespace
}  // namespace engine
