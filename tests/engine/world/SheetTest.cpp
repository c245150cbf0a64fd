/*
 * Draws sheets of many small pictures, creatures, effects, texts and interface parts and compares
 * them with stored results. Most tests build a scene from JSON text, step the game and call
 * ExpectFrame, which checks the picture and the list of drawn quads. Texts and Effects fill the
 * Batch by hand instead and check only the picture. Places follow from the order of the things, so
 * adding one in the middle moves all that come after it.
 */
#include <glm/gtc/matrix_transform.hpp>

#include "DrawnGame.h"
#include "Golden.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "engine/draw/Batch.h"
#include "engine/draw/DrawnQuads.h"
#include "engine/draw/Fading.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Duplicate.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/world/Animator.h"
#include "engine/world/Camera.h"
#include "engine/world/Picture.h"

using namespace engine;

// Sheets of many small things, each drawn in another way. Whatever turns, mirrors, colors or measures differently than
// before shows in one of them.
class SheetTest : public DrawnGame {
 protected:
  static constexpr Golden kSheet{.cell = 6, .allowed = 5, .different = 2};

  // Runs before each test. The materials lie at the top of the assets, so templates name them
  // without a folder.
  SheetTest() {
    WriteAsset("bright.json",
               R"({ "kind": "Material", "_Glow": 60, "_AlbedoColor": "#ffc060", "_DetailColor": "#e0ffff" })");
    WriteAsset("grey.json", R"({ "kind": "Material", "_Saturation": 0.2 })");
    WriteAsset("hit.json", R"({ "kind": "Material", "_HitEffect": 1.5, "_GreyscaleBlend": 0.5 })");
    WriteAsset("holo.json", R"({ "kind": "Material", "_HoloProgress": 2 })");
    WriteAsset("turned.json", R"({ "kind": "Material", "_ShineRotate": 4 })");
    WriteAsset(
        "shiny.json",
        R"({ "kind": "Material", "SHINE_ON": true, "_ShineLocation": 0.6, "_ShineWidth": 0.2, "_ShineGLow": 0.9 })");
    WriteAsset("other.json", R"({ "kind": "Material", "_AlbedoMap": "emoji/rock" })");
    // Pictures in the world need a camera. Texts and Effects step once with it and then begin a
    // frame of their own.
    auto* camera = SceneObject::Make("camera")->Add<Camera>();
    camera->Object().SetPosition({0, 0, -30});
    camera->background = {0.3f, 0.4f, 0.5f, 1};
  }

  // Both as pictures and in words: a picture sees what the graphics card makes of it, words also what is small.
  static void ExpectFrame(const std::string& name) {
    kSheet.Expect(name);
    ExpectGolden("drawn/" + name, DrawnQuads::OfFrame(), 0.11);
  }

  // Side by side in rows from the top, each as a template's line says.
  static std::string InRows(const std::vector<std::string>& things, float room) {
    constexpr float kRight = 11.2f, kTop = 20;
    std::string text;
    // Things are placed by their middle, so the first one stands half a room in from the left
    // edge.
    Vec2 place(room / 2 - kRight, kTop - room);
    for (const std::string& each : things) {
      // Doubled braces are how fmt writes a single one. Each thing must be a list of JSON fields
      // without a comma at either end.
      text += fmt::format(R"({}{{ "position": [{}, {}, 0], {} }})", text.empty() ? "" : ",\n", place.x, place.y, each);
      place.x += room;
      // Starts a new row as soon as a thing would stick out at the right. With a room of 3.7 six
      // fit in a row, with 4.4 five. The 0.01 forgives the rounding of repeated additions.
      if (place.x > kRight - room / 2 + 0.01f) place = {room / 2 - kRight, place.y - room};
    }
    return R"({ "children": [)" + text + "] }";
  }
  SceneObject* Lay(const std::vector<std::string>& things, float room) {
    WriteAsset("sheet.json", InRows(things, room));
    return Assets::Load<Template>("sheet")->Copy();
  }
};

TEST_F(SheetTest, Pictures) {
  // Colored light and a reddish ambient let a picture with "isLit": false be told from the lit
  // ones.
  GetSceneLight().light = {0.8f, 0.9f, 1, 1};
  GetSceneLight().ambient = {0.1f, 0, 0, 1};
  std::vector<std::string> things;
  const auto add = [&](const std::string& fields) {
    things.push_back(R"("scale": 1.5, "Picture": { "picture": "emoji/high-voltage", )" + fields + " }");
  };
  const auto turned = [&](const std::string& rotation, const std::string& fields) {
    add(fields);
    // Added after add has closed the "Picture", so the rotation belongs to the object and not to
    // the picture.
    things.back() += R"(, "rotation": )" + rotation;
  };
  for (const char* each :
       {R"("size": 3)", R"("isFlipped": true)", R"("color": "#ff8000c0", "isLit": false)", R"("light": 0.7)",
        R"("shadow": 3)", R"("pivot": [0, 0.5])", R"("tiles": [2.5, 1.5], "size": 1)", R"("materials": ["bright"])",
        R"("materials": ["grey"])", R"("materials": ["hit"])", R"("materials": ["holo"])", R"("materials": ["turned"])",
        R"("materials": ["shiny"])", R"("materials": ["other"])"}) {
    add(each);
  }
  // Four rotations with three stances each give twelve pictures that show how a stance answers to
  // the same turn.
  for (const char* rotation : {"[90, 0, 0]", "[0, 90, 0]", "[0, -90, 0]", "[20, 30, 40]"}) {
    for (const char* stance : {"Standing", "Lying", "Free"}) {
      turned(rotation, fmt::format(R"("stance": "{}", "front": "Left")", stance));
    }
  }
  for (const char* part :
       {R"("at": [0.8, 1])", R"("at": [0.8, 1], "isMirrored": true, "turn": 60)",
        R"("at": [0.8, 1], "size": 1.5, "pivot": [0, 0], "level": "Behind")", R"("at": [0.5, 0], "level": "Ground")",
        R"("at": [0, 1.8], "isFlipped": true, "color": "#ff0000")"}) {
    add(fmt::format(R"("parts": [{{ "picture": "ui/arrow", {} }}])", part));
  }
  for (const char* line : {R"("course": [[-1, 0, 0], [1, 1, 0], [1, 2, 0]])",
                           R"("course": [[-1, 0, 0], [1, 0, 0], [0, 2, 0]], "isClosed": true)",
                           R"("course": [[-1, 0, 0], [1, 1, -1]], "width": 1.5, "color": "#ff0000", "light": 0.5)",
                           R"("course": [[-1, 0, 0], [1, 1, 0]], "materials": ["bright"], "picture": "ui/arrow")"}) {
    // The courses are given in the object's own space, so the same points can be used at any place
    // on the sheet.
    things.push_back(fmt::format(R"("scale": 1.5, "LineRenderer": {{ "usesOwnSpace": true, {} }})", line));
  }
  things.emplace_back(R"("scale": 1.5, "WorldText": { "text": "12K", "size": 1.2, "color": "#ffff00" })");
  things.emplace_back(R"("WorldText": { "text": "3", "size": 2, "color": "#ffffff80", "look": "gold" })");
  // WorldText and lines stand among the pictures, so they share their light and camera.
  Lay(things, 3.7f);
  Step();
  ExpectFrame("pictures");
}

TEST_F(SheetTest, Moves) {
  // Each clip moves different parts of a creature, so a fault in one kind of movement shows in its
  // own row. "Hit" changes only flash and fade.
  WriteAsset("moves.json", R"({ "kind": "AnimatorController", "clips": [
      { "name": "Walk", "seconds": 0.6, "loops": true, "stride": 1, "lift": 0.3, "keys": [
        { "at": 0.1, "hop": 0.1, "lean": 10 }, { "at": 0.6, "hop": -0.05, "stretch": 0.1 } ] },
      { "name": "Idle", "seconds": 1, "loops": true, "keys": [ { "at": 0.5, "stretch": 0.2, "spread": 0.1 } ] },
      { "name": "Body", "seconds": 1, "keys": [
        { "at": 0.3, "hop": 0.3, "lunge": 0.2, "lean": 30 }, { "at": 0.7, "lunge": -0.3, "stretch": 0.3, "lean": -20 } ] },
      { "name": "Feet", "seconds": 1, "keys": [ { "at": 0.5, "kick": 0.4, "spread": 0.1 } ] },
      { "name": "Whole", "seconds": 1, "keys": [ { "at": 0.5, "jump": 0.4, "spin": 120, "grow": -0.3 } ] },
      { "name": "Hands", "seconds": 1, "keys": [
        { "at": 0.5, "weaponHand": [0.3, 0.2], "freeHand": [-0.2, 0.4], "hold": 70 } ] },
      { "name": "Hit", "seconds": 1, "stays": true, "keys": [ { "at": 0.2, "flash": 1 }, { "at": 1, "fade": 0.7 } ] } ] })");
  // The creature carries loose and circling parts and something in each hand, because clips,
  // walking and turning act on all of these together.
  WriteAsset("creature.json", R"({ "Animator": { "controller": "moves" }, "children": [
      { "name": "body", "Picture": { "picture": "emoji/goblin", "feet": "emoji/high-voltage", "sleeves": "ui/arrow", "size": 3, "parts": [
        { "picture": "emoji/high-voltage", "at": [0, 2.8], "size": 1.2, "isLoose": true, "seconds": 1, "swing": 40, "hover": 0.3 },
        { "picture": "ui/arrow", "at": [1.5, 0.8], "size": 1, "orbit": 360, "spin": -720, "grow": 0.5, "sway": 0.2 } ] } },
      { "name": "weapon", "Picture": { "picture": "emoji/high-voltage", "size": 1.5, "hand": "Right", "turn": 20 } },
      { "name": "book", "Picture": { "picture": "emoji/rock", "size": 0.8, "hand": "Left" } } ] })");
  // 35 creatures stand in seven rows of five. The first 20 play clips and the other 15 walk.
  const SceneObject* sheet = Lay(std::vector<std::string>(35, R"("use": "creature")"), 4.4f);
  const std::vector<SceneObject*> creatures = sheet->Children();
  // The walkers leave their places, so these are kept to put them back for the second round.
  std::vector<Vec3> places;
  for (const SceneObject* each : creatures) places.push_back(each->Position());
  // Turns the parts and not the creature itself, whose own rotation stays as it was.
  const auto face = [](const SceneObject* creature, Vec2 way) {
    for (SceneObject* part : creature->Children()) part->SetRotation(LookRotation(Vec3(way, 0)));
  };
  // Both rounds are compared with the same stored picture, so a creature that was used before must
  // look exactly like a new one.
  for (int life = 0; life < 2; life++) {  // the second time all of them come from pools
    size_t next = 0;
    for (const char* clip : {"Body", "Feet", "Whole", "Hands", "Hit"}) {
      // Five clips with four values each make the 20 creatures that play, and next picks them in
      // order. Neighbours face opposite ways, so mirrored movement is seen as well.
      for (const float part : {0.15f, 0.3f, 0.5f, 0.8f}) {
        face(creatures[next], {next % 2 ? -1 : 1, 0});
        creatures[next++]->Get<Animator>()->Play(clip, part);
      }
    }
    // The others walk in different directions, each for another time.
    const size_t walkers = next;
    for (size_t frame = 0; frame < 12; frame++) {
      for (size_t i = walkers; i < creatures.size(); i++) {
        const float turn = static_cast<float>(i) * 0.9f;
        const Vec2 way(std::cos(turn), std::sin(turn));
        if (frame == 0) face(creatures[i], way);
        // Lets the walkers stop one after another. The first has 9 as its limit and moves in
        // frames 0 to 4, while the last has 23 and moves in all twelve. The sheet so shows walking
        // and various times after it.
        if (frame * 2 < i - walkers + 9) creatures[i]->SetPosition(creatures[i]->Position() + Vec3(way * 0.07f, 0));
      }
      Step();
    }
    // The list of quads is compared only in the first round; in the second the picture alone has
    // to match.
    life == 0 ? ExpectFrame("moves") : kSheet.Expect("moves");
    // Leaves traces on purpose: a far place, a flag and, further down, a trigger nobody has used
    // yet. Renew has to clear whatever would change the second round.
    for (SceneObject* each : creatures) {
      each->SetPosition({50, 50, 0});
      each->Get<Animator>()->SetFlag("Idle", true);
    }
    // This wait goes together with the twelve frames above. Whoever changes their number has to
    // change it too.
    StepSeconds(0.76);  // after that time all rotating parts are where they began
    for (size_t i = 0; i < creatures.size(); i++) {
      creatures[i]->Get<Animator>()->SetTrigger("Whole");
      creatures[i]->SetActive(false);
      // Renewed while inactive and put in place before it is shown, so no step sees it at the far
      // place.
      creatures[i]->Renew();
      creatures[i]->SetPosition(places[i]);
      creatures[i]->SetActive(true);
    }
  }
}

TEST_F(SheetTest, ParticlesAndGround) {
  // Written first, because the last layer of the ground below strews this tree.
  WriteAsset("tree.json", R"({ "Picture": { "picture": "emoji/evergreen-tree", "size": 3, "shadow": 2 } })");
  // The seed fixes what the ground strews. Its layers differ in how they are laid: along the way,
  // at every few units, or by count with room between them.
  WriteAsset("sheet.json", R"({ "children": [
      { "position": [0, -8, 0], "Ground": { "size": 24, "seed": 5, "way": [[-12, -4], [0, 2], [12, -4]],
        "glow": "#ffe0a060", "edge": "#00000080", "beams": "#ffffa040",
        "air": { "picture": "ui/spark", "burst": 8, "rate": 20, "loops": true, "life": [1, 2], "speed": [1, 3], "radius": 9, "size": [1, 2] },
        "layers": [ { "picture": "ui/beam", "width": 2, "colors": ["#a08060"] },
          { "picture": "ui/arrow", "every": 2, "across": [1, 2], "scale": [0.4, 0.8], "colors": ["#ff0000", "#0000ff"] },
          { "picture": "ui/arrow", "every": 3, "turns": true, "light": 0.5 },
          { "picture": "emoji/rock", "count": 20, "room": 2, "clear": 2, "scale": [0.2, 0.4], "together": 0.7 },
          { "thing": "tree", "count": 4, "room": 5 } ] } },
      { "position": [3, -9, 0], "Daylight": { "reach": 12 }, "children": [ { "name": "air", "ParticleSystem": { "space": "World" } } ] },
      { "position": [-2, -6, 0], "Landmark": { "radius": 1 } } ] })");
  std::vector<std::string> effects;
  for (const char* look :
       {R"("burst": 6, "direction": 0, "spread": 60, "gravity": 3)",
        R"("burst": 12, "isOutward": true, "spread": 0, "radius": 1, "hole": 0.5, "isAimed": true, "slowing": 3)",
        R"("rate": 20, "endSize": 3, "fadesIn": 0.5, "spin": [90, 180], "alternates": true)",
        R"("burst": 5, "startColor": "#ff8000", "endColor": "#4040ff", "turnsFrom": 0.2, "light": 0.5)",
        R"("burst": 3, "rate": 5, "seconds": 0.2, "loops": true)"}) {
    // Each look appears twice, side by side, in local and in world space. The scale and the turn
    // of 40 degrees are there because without them the two spaces could hardly be told apart.
    for (const char* space : {"Local", "World"}) {
      effects.push_back(fmt::format(
          R"("scale": 1.3, "rotation": [0, 0, 40], "ParticleSystem": {{ "space": "{}", "look": {{ "picture": "emoji/high-voltage", "life": [1, 1.5], "size": [0.5, 1], {} }} }})",
          space, look));
    }
  }
  Assets::Load<Template>("sheet")->Copy();
  // The rows go into a file of their own, since sheet.json already holds the ground; Lay would
  // overwrite it.
  WriteAsset("effects.json", InRows(effects, 4.4f));
  Assets::Load<Template>("effects")->Copy();
  // Long enough for bursts to spread, and for the look with "seconds" of 0.2 to begin again, yet
  // shorter than the shortest life of 1 s, so all that came is still there.
  StepSeconds(0.6);
  ExpectFrame("particles");
}

TEST_F(SheetTest, Texts) {
  // The game draws a frame first. After that the test begins its own, with one unit for each pixel
  // and the origin at the lower left.
  Step();
  Batch::BeginFrame({0.3f, 0.5f, 0.4f, 1});
  Batch::Begin(glm::ortho(0.0f, float{kWidth}, 0.0f, float{kHeight}));
  struct Line {
    const char* text;
    TextStyle style;
    TextLayout::Ink ink;
    // More than any of these texts has, so the whole line is drawn. "Written so far" sets 7 and
    // ends after its first word.
    int visible = 1000;
  };
  // Each line tries something else: tags for color and size, icons, alignment, wrapping, shrinking
  // to fit, looks, inks and letters beyond ASCII.
  const Line lines[] = {
      {"Left <color=red>red</color> <color=#00ff0080>green</color>", {.size = 24, .across = Align::Start}, {}},
      {"Right <size=200%>big</size> <size=12>small</size>",
       {.size = 20, .across = Align::End, .down = Align::Start},
       {}},
      {"Coins <size=170%><sprite name=emoji/coin></size> 12 <b>more</b>", {.size = 26, .down = Align::End}, {}},
      {"One two three four five six seven eight", {.size = 20, .lineSpacing = 0.8f}, {}},
      {"What is too long shrinks until it fits", {.size = 40, .smallest = 10}, {}},
      {"Look", {.size = 44, .look = kFieryLook}, {}},
      {"Faded <sprite name=emoji/coin>",
       {.size = 32, .look = kFieryLook},
       {.letters = {1, 1, 1, 0.5f}, .icons = {1, 1, 1, 0.3f}}},
      {"Grey <sprite name=emoji/coin>", {.size = 32, .look = kFieryLook}, {.grey = 1}},
      {"Bright", {.size = 32}, {.light = 1}},
      {"Written so far", {.size = 28}, {}, 7},
      {"Žluťoučký ğ ő 開始", {.size = 28}, {}},
  };
  Vec2 place(5, kHeight);
  for (const Line& line : lines) {
    // Moves down before drawing, because a layout is drawn upwards from its lower left corner.
    // Boxes of 42 in steps of 43 leave one pixel between lines, and eleven lines take 473.
    place.y -= 43;
    const TextLayout layout(line.text, line.style, {kWidth - 10, 42});
    layout.Draw([&](Vec2 point) { return Vec3(place + point, 0); }, line.ink, line.visible);
  }
  // What the batch has collected must be drawn before the picture is compared.
  Batch::Flush();
  kSheet.Expect("texts");
}

// Looks of a picture: effects, cuts and groups that fade as one.
TEST_F(SheetTest, Effects) {
  Step();
  Batch::BeginFrame({0.3f, 0.5f, 0.4f, 1});
  Batch::Begin(glm::ortho(0.0f, float{kWidth}, 0.0f, float{kHeight}));
  const Sprite& bolt = *Sprites::Find("emoji/high-voltage");
  constexpr float kSide = 54;
  int next = 0;
  // Five places in a row, filled from the top: index 0 lies at (0, 432) and index 7 at (108, 378).
  const auto placeOf = [](int index) { return Vec2(index % 5, 8 - index / 5) * kSide; };
  // Draws at the current place without moving on, so several quads can lie on each other there.
  const auto draw = [&](const Effect& effect, const Color& upper = {}, const Color& lower = {}, Vec2 by = Vec2(0)) {
    // Leaves 2 free at each side, so a quad is 50 wide in its place of 54 and does not touch its
    // neighbours.
    const Vec2 low = placeOf(next) + by + 2.0f, high = low + kSide - 4.0f;
    Batch::Add(*bolt.texture, {{low, 0}, {high.x, low.y, 0}, {high, 0}, {low.x, high.y, 0}, bolt.uvLow, bolt.uvHigh},
               upper, lower, effect);
  };
  // Draws and moves on to the next place. Whoever calls draw directly has to advance next.
  const auto add = [&](const Effect& effect, const Color& upper = {}, const Color& lower = {}) {
    draw(effect, upper, lower);
    next++;
  };
  const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1}, half{1, 1, 1, 0.5f};
  // Five looks for each strength fill one row, so the weak and the full version stand below each
  // other.
  for (const float part : {0.4f, 1.0f}) {
    add({.flash = part});
    add({.flash = part, .second = red});
    add({.grey = part});
    add({.glow = part});
    add({.light = part});
  }
  for (const float place : {0.2f, 0.5f, 0.9f}) add({.shinePlace = place, .shineStrength = 0.8f, .shineWidth = 0.3f});
  add({}, red, blue);
  add({}, half, half);
  for (const float alpha : {0.3f, 0.7f, 1.0f}) {
    // Holds until the end of the loop's body, so both quads fade together. Red must not shine
    // through blue where they overlap, as it would if each had its own alpha.
    const Fading fading(alpha);
    draw({}, red, red);
    draw({}, blue, blue, {8, 8});
    next++;
  }
  // Clips in pixels of a screen 1080 wide, while quads are placed in units of kWidth; kPixels
  // converts. A low of (0.3, 0) and a high of (1, 0.7) keep the right 70 percent and the lower 70
  // percent of the place.
  const auto cut = [&](Vec2 low, Vec2 high,
                       const SoftEnds& ends = {}) {  // in the screen's pixels, as parts of the place
    constexpr float kPixels = 1080.0f / kWidth;
    const Vec2 corner = placeOf(next);
    Batch::SetClip(Batch::Clip{(corner + low * kSide) * kPixels, (corner + high * kSide) * kPixels, ends});
    add({});
    // The clip stays set in the batch, so without this the following quads would be cut too.
    Batch::SetClip(std::nullopt);
  };
  cut({0.3f, 0}, {1, 0.7f});
  // Read after the cut above has moved next on, because the soft ends are given in whole screen
  // pixels and not as parts of the place. The factor 4 is the same conversion as kPixels and fits
  // a kWidth of 270.
  const Vec2 corner = placeOf(next) * 4.0f;
  cut({0, 0}, {1, 1}, {.low = corner, .high = corner + 4 * kSide, .fromLow = {0, 100}, .fromHigh = {60, 0}});
  {
    // A clip and a fading at once, since each changes how the batch draws the quad.
    const Fading fading(0.5f);
    cut({0, 0.4f}, {0.6f, 1});
  }
  Batch::Flush();
  kSheet.Expect("effects");
}

// Pictures on a canvas, in each way to draw them there.
TEST_F(SheetTest, Interface) {
  // The last child is inactive and must not show in a Figure. The second lies nearer by its z and
  // has to cover the goblin.
  WriteAsset("goblin.json", R"({ "children": [ { "Picture": { "picture": "emoji/goblin", "size": 2, "shadow": 1 } },
      { "position": [0.5, -0.1, -1], "Picture": { "picture": "emoji/rock", "size": 0.7 } },
      { "active": false, "Picture": { "picture": "emoji/coin", "size": 2 } } ] })");
  // The string named on ends with a comma and needs a field after it, while the one named coin has
  // none and can close an object.
  const std::string coin = R"("Image": { "picture": "emoji/coin" })", on = R"("size": [190, 190], )";
  const std::string below =
      R"("children": [ { "size": [120, 120], "at": [-30, 30], )" + coin +
      R"( }, { "size": [120, 120], "at": [30, -30], "Group": {}, "Image": { "picture": "emoji/rock" } } ])";
  std::vector<std::string> things;
  // Goes through the enum itself, so a new way to fill gets its picture here and shifts the places
  // of all that follow.
  for (const auto& [way, value] : EnumInfoOf(FillWay()).Values()) {
    for (const char* picture : {"emoji/coin", "ui/bar-fill"}) {
      // Only the name "ui/bar-fill" begins with a u, so from Clockwise on the coin alone is drawn.
      // This relies on the order of the enum's values.
      if (value >= static_cast<int>(FillWay::Clockwise) && *picture == 'u') continue;
      things.push_back(
          fmt::format(R"({}"Image": {{ "picture": "{}", "kind": "Filled", "fillWay": "{}", "fillAmount": 0.3 }})", on,
                      picture, way));
    }
  }
  for (const char* image :
       {R"("kind": "Tiled", "tileScale": 0.4, "offset": [0.3, 0.2])", R"("keepsShape": true, "shadow": 150)",
        R"("color": "#ff8000c0")", R"("material": "grey")", R"("material": "hit")", R"("material": "other")"}) {
    things.push_back(fmt::format(R"("size": [190, 120], "Image": {{ "picture": "emoji/coin", {} }})", image));
  }
  // The same two overlapping children below each group show whether it changes them as one.
  for (const char* group : {R"("alpha": 0.5)", R"("brightness": 0.5)", R"("grey": 1)", R"("flash": 0.8)"}) {
    things.push_back(on + fmt::format(R"("Group": {{ {} }}, )", group) + below);
  }
  // The child is 300 wide in a mask of 190, so its sides must be cut off.
  things.push_back(on + R"("Mask": {}, "rotation": [0, 0, 0], "children": [ { "size": [300, 120], )" + coin + " } ]");
  things.push_back(on + R"("Mask": { "margin": [-30, 0] }, "Group": { "alpha": 0.5 }, )" + below);
  things.push_back(on + R"("Button": { "isInteractable": false }, )" + below);
  things.push_back(on + R"("Entrance": { "stagger": 0.3, "seconds": 0.6, "scale": 0.5, "from": [0, 80] }, )" + below);
  things.push_back(on + R"("Figure": { "who": "goblin", "unit": 80 })");
  things.push_back(on + R"("Group": { "alpha": 0.5, "flash": 0.5 }, "scale": 0.7, "children": [
      { "size": [190, 190], "Figure": { "who": "goblin", "unit": 80, "color": "#ffff00" } } ])");
  // Which object it repeats is set after copying, because that one lies in the same screen.
  things.push_back(R"("size": [60, 60], "name": "again", "Duplicate": {})");
  things.push_back(on + R"("name": "held", )" + below);
  things.push_back(on + R"("name": "lifted", "Figure": { "who": "goblin", "unit": 80 })");
  // The object is named after its sprite, so one string later finds both.
  for (const char* live : {"ui/bar-fill", "emoji/coin"})
    things.push_back(fmt::format(R"("size": [190, 60], "name": "{}", "LivePicture": {{ "color": "#ffc0c0" }})", live));
  things.push_back(R"("size": [190, 90], "Image": { "picture": "ui/bar-fill" })");
  // Five children in three columns or two rows leave the last line unfinished, which is where the
  // ways to start and align differ.
  for (const char* grid : {R"("columns": 3)", R"("rows": 2, "fillsColumns": true)",
                           R"("columns": 3, "startsRight": true, "startsBottom": true)",
                           R"("columns": 3, "alignsLastLine": true, "across": "Middle", "down": "Middle")"}) {
    std::string children;
    for (const char* each : {"emoji/coin", "emoji/rock", "ui/arrow", "emoji/goblin", "emoji/high-voltage"})
      children +=
          fmt::format(R"({}{{ "size": [1, 1], "Image": {{ "picture": "{}" }} }})", children.empty() ? "" : ", ", each);
    things.push_back(on +
                     fmt::format(R"("Grid": {{ "cellSize": [55, 55], "spacing": [6, 10], {} }}, "children": [ {} ])",
                                 grid, children));
  }
  things.push_back(R"("size": [60, 190], "Image": { "picture": "emoji/coin", "keepsShape": true })");
  things.push_back(on + R"("scale": [0.6, 0.6, 1], "Mask": { "margin": [-60, -20] }, )" + below);
  for (const char* text : {R"("Group": { "grey": 1 }, "Text": { )", R"("Text": { "color": "#ffffff60", )"}) {
    things.push_back(on + text + R"("size": 80, "text": "<sprite name=emoji/coin>a<color=red>b" })");
  }
  std::string all;
  for (size_t i = 0; i < things.size(); i++) {
    // Columns are 216 apart around the middle and rows go down from 840, so index 7 stands at (0,
    // 624). The casts come before the subtraction, since an unsigned index would wrap around below
    // zero.
    all += fmt::format(R"({}{{ "at": [{}, {}], {} }})", i ? ",\n" : "", (static_cast<int>(i % 5) - 2) * 216,
                       840 - static_cast<int>(i / 5) * 216, things[i]);
  }
  WriteAsset("screen.json", R"({ "Rect": {}, "Canvas": {}, "children": [)" + all + "] }");
  SceneObject* screen = Assets::Load<Template>("screen")->Copy();
  SceneObject* held = screen->FindDescendant("held");
  screen->FindDescendant("again")->Get<Duplicate>()->of = held;
  // The stored result belongs to this number of steps, as the Entrance above changes with time.
  Step(23);
  // Set just before the last step, so that the frame compared shows both as pressed.
  for (SceneObject* each : {held, screen->FindDescendant("lifted")}) each->Get<Rect>()->pressed = 0.2f;
  for (const char* live : {"ui/bar-fill", "emoji/coin"}) {
    // Each gets a copy of the sprite that it shares in owning, apart from the one in Sprites.
    screen->FindDescendant(live)->Get<LivePicture>()->sprite = std::make_shared<Sprite>(*Sprites::Find(live));
  }
  Step();
  ExpectFrame("interface");
}

// Behind a popup, also after the window has changed its shape.
TEST_F(SheetTest, OutOfFocus) {
  WriteAsset("screen.json", R"({ "Rect": {}, "Canvas": {}, "children": [
      { "name": "behind", "size": [1080, 1920], "Image": { "color": "#304050" }, "children": [
        { "at": [-200, 500], "size": [600, 500], "Image": { "picture": "emoji/goblin" } },
        { "at": [300, -100], "size": [200, 900], "Image": { "color": "#ffc000" } },
        { "at": [-300, -600], "size": [300, 300], "Image": { "picture": "emoji/coin" } } ] },
      { "name": "blurred", "anchor": "stretch", "active": false, "BlurredScreen": { "color": "#d0d0d0" } } ] })");
  SceneObject* screen = Assets::Load<Template>("screen")->Copy();
  // Draws the things behind once before the blur is shown, so there is something to take.
  Step();
  screen->FindDescendant("blurred")->SetActive(true);
  Step();
  // What was blurred is now hidden itself. The picture must still show it, so BlurredScreen has to
  // keep what it took.
  screen->FindDescendant("behind")->SetActive(false);
  Step();
  kSheet.Expect("blurred");
  // The window gets another shape while the things behind are still hidden, so the blur has to
  // manage with what it kept.
  Screen::SetWindowSize(kWidth, 400);
  Step(2);
  ExpectGolden("drawn/blurred", DrawnQuads::OfFrame(), 0.11);
}

// Whatever can cut, fade or colour what stands on it, and each of them on each other: a column for the outer one, a row
// for the inner one.
TEST_F(SheetTest, WhatStandsOnWhat) {
  // The first entry turns by nothing and serves as the plain case for its row and column. The
  // others cut, fade, color or press.
  const std::vector<std::string> ways = {
      R"("rotation": [0, 0, 0])",
      R"("Mask": {})",
      R"("Mask": { "soft": 25 })",
      R"("Group": { "alpha": 0.5 })",
      R"("Group": { "grey": 0.8, "brightness": 0.6 })",
      R"("Group": { "flash": 0.7 })",
      R"("Group": { "alpha": 0.7, "ignoresParents": true })",
      R"("Button": { "isInteractable": false })",
      R"("name": "held")",
  };
  constexpr float kRoom = 118;
  std::string all;
  for (size_t outer = 0; outer < ways.size(); outer++) {
    for (size_t inner = 0; inner < ways.size(); inner++) {
      // Nine by nine places 118 apart need 1062 of the 1080 units. The outer way chooses the
      // column from the left and the inner one the row from the top.
      const Vec2 place = Vec2(static_cast<float>(outer) - 4, 4 - static_cast<float>(inner)) * kRoom;
      // The inner object sticks out of the outer one and has children that stick out of itself, so
      // cuts at both levels show. The rock stands beside it and gets only the outer way.
      all += fmt::format(
          R"({}{{ "at": [{}, {}], "size": [80, 80], "Image": {{ "picture": "emoji/coin" }}, {}, "children": [
            {{ "at": [24, 24], "size": [60, 60], "Image": {{ "picture": "emoji/evergreen-tree" }}, {}, "children": [
              {{ "at": [-16, -16], "size": [50, 50], "Image": {{ "picture": "emoji/high-voltage" }} }},
              {{ "at": [20, -10], "size": [60, 60], "Text": {{ "text": "A", "size": 50 }} }} ] }},
            {{ "at": [-30, -30], "size": [40, 40], "Image": {{ "picture": "emoji/rock" }} }} ] }})",
          all.empty() ? "" : ",\n", place.x, place.y, ways[outer], ways[inner]);
    }
  }
  WriteAsset("screen.json", R"({ "Rect": {}, "Canvas": {}, "children": [)" + all + "] }");
  SceneObject* screen = Assets::Load<Template>("screen")->Copy();
  for (Mask* mask : screen->GetAllInChildren<Mask>()) mask->SetMore({60, 60}, {60, 60});
  // The name "held" occurs many times, once for each cell of the last row and the last column and
  // twice in their corner, so all rects are gone through instead of finding one by name.
  for (Rect* rect : screen->GetAllInChildren<Rect>()) rect->pressed = rect->Object().Name() == "held" ? 0.2f : 0;
  for (int i = 0; i < 2; i++) {  // the second frame draws what was kept
    Step();
    ExpectFrame("nested");
  }
}
