/*
 * Watches a run and writes into a book what happened between Begin() and End(), which enclose each
 * subject. Begin() takes a first look and keeps the sums of that moment; Look() then follows each
 * watched entity under its serial, along with the scene, the camera and the alert; End() groups
 * the entities by kind and tells new ones by their means and known ones by their changes. The
 * notes on things start afresh with each subject, while the book, the objects already seen and the
 * entities left behind go on through all of them. ExpectAsBefore() closes the whole.
 */
#include "run/chronicle/Chronicle.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <sstream>

#include "Golden.h"
#include "audio/engine/diagnostics/Information.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Error.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/data/ToJson.h"
#include "engine/device/Haptics.h"
#include "engine/physics/Collider.h"
#include "engine/world/Animator.h"
#include "engine/world/Camera.h"
#include "engine/world/LineRenderer.h"
#include "engine/world/Material.h"
#include "engine/world/Particles.h"
#include "engine/world/Screen.h"
#include "engine/world/WorldText.h"
#include "run/screens/InGameUIManager.h"
#include "run/state/EnemyData.h"
#include "run/state/GameStateSaveData.h"
#include "run/world/EnemyHealthBar.h"

using engine::SceneObject;
using engine::Vec2;
using engine::Vec3;

namespace {

using Marks = std::bitset<GameComponentsLookup::TotalComponents>;

// Durations are numbers of looks times this, so Look() has to be called once for each frame of
// this length.
constexpr double kFrame = 0.02;  // seconds
constexpr const char *kHero = "hero", *kGround = "ground";

// An unknown name throws, so a renamed component can't silently drop out of the sets below.
Marks Named(const std::string& names) {
  Marks marks;
  std::istringstream words(names);
  for (std::string name; words >> name;) {
    const auto& all = GameComponentsLookup::componentNames;
    const auto found = std::ranges::find(all, name, [](const char* each) { return std::string(each); });
    if (found == std::end(all)) throw engine::Error("there is no component " + name);
    marks.set(static_cast<size_t>(found - all));
  }
  return marks;
}

// Marks that nearly everything has, or that change all the time.
const Marks& Common() {
  static const Marks kMarks = Named(
      "Position View Visual PhysicsGO Rigidbody Collider Prefab AddressablePrefab PhysicsPrefab Renderer "
      "VisualReferences Waiting DistanceToPlayerSqr CloseToPlayer OutOfSight Destroyed ClosestEnemy SecondClosestEnemy "
      "MaterialPropertyBlock Emission ScaleTween SpawnScaling GameHealthListener Again Impact Leaves Sparks");
  return kMarks;
}

// Marks that are only mentioned if they are missing.
const Marks& UsualFor(const Marks& marks) {
  static const Marks kOfAll = Named("Id"),
                     kOfSpells = Named(
                         "Projectile CritChance Damage DpsMeterId HitEntity Knockback LastActiveTime "
                         "Id LinkedEntity PierceCount Size"),
                     kOfEnemies = Named(
                         "Enemy Animator Damage DamageMultiplier Direction Health Id EnemyChapterIndex EnemyData "
                         "HealthMultiplier Mass InitialPosition KnockbackInfo MaxHealth Radius Speed WaveId "
                         "XpAmount");
  // A projectile is held to the set for spells only if it has a chance of critical hits, too.
  // Enemies are asked for first, so one with both of these marks still counts as an enemy.
  const bool isOfSpell = marks[GameComponentsLookup::Projectile] && marks[GameComponentsLookup::CritChance];
  return marks[GameComponentsLookup::Enemy] ? kOfEnemies : isOfSpell ? kOfSpells : kOfAll;
}

Marks MarksOf(const GameEntity& e) {
  Marks marks;
  for (int i = 0; i < GameComponentsLookup::TotalComponents; i++) {
    if (e.HasComponent(i)) marks.set(static_cast<size_t>(i));
  }
  return marks;
}

// Names come in the order of the component indices, so equal sets always give equal text.
std::string NamesOf(const Marks& marks) {
  std::string text;
  for (size_t i = 0; i < marks.size(); i++) {
    if (marks[i]) text += (text.empty() ? "" : " ") + std::string(GameComponentsLookup::componentNames[i]);
  }
  return text;
}

// The direction as on a map; empty for hardly any distance.
std::string SideOf(Vec2 way) {
  constexpr const char* kSides[] = {"N", "NE", "E", "SE", "S", "SW", "W", "NW"};
  if (glm::length(way) < 0.3f) return "o";
  // With x and y swapped the angle runs clockwise from north, and an eighth of a circle is one
  // step. {1, 0} gives 2, "E"; {-1, 0} gives -2, and adding 8 makes it 6, "W". Without that the
  // index could be negative.
  return kSides[static_cast<int>(std::lround(std::atan2(way.x, way.y) / std::numbers::pi_v<float> * 4) + 8) % 8];
}

// Two digits are kept below 10 and whole numbers from there on, so that tiny changes don't show:
// 3.14159 gives "3.1" and 12.4 gives "12". A negative zero would otherwise differ from "0" as
// text.
std::string Round(double value) {
  char text[32];
  std::snprintf(text, sizeof(text), std::abs(value) < 10 ? "%.2g" : "%.0f", value);
  return std::string(text) == "-0" ? "0" : text;
}

// The list must not be empty, as the sum is divided by its size. The value may be a pointer to a
// member or a function.
template <class Each, class Value>
std::string Mean(const std::vector<Each>& all, Value value) {
  double sum = 0;
  for (const Each& each : all) sum += std::invoke(value, each);
  return Round(sum / static_cast<double>(all.size()));
}

using Values = std::vector<std::pair<const char*, double>>;

// The first match wins, so an enemy is called by its data and not by its prefab. Empty means that
// nothing tells the kind yet; Watch() then asks again at the next look.
std::string KindOf(const GameEntity& e) {
  if (e.isPlayer()) return kHero;
  if (e.isGroundChunk()) return kGround;
  if (e.hasEnemyData()) return e.enemyData().value->nameStr;
  if (e.hasPrefab()) return e.prefab().name.Get();
  if (e.hasAddressablePrefab()) return e.addressablePrefab().value.Path();
  return e.hasPhysicsPrefab() ? e.physicsPrefab().value.Path() : "";
}

Values ValuesOf(const GameEntity& e) {
  Values values;
  // Takes a pointer to the getter, so that a component is read only after it is known to be there.
  const auto add = [&](const char* what, bool has, auto get) {
    if (has) values.emplace_back(what, static_cast<double>((e.*get)().value));
  };
#define VALUE(name, Name) add(#name, e.has##Name(), &GameEntity::name)
  VALUE(size, Size), VALUE(speed, Speed), VALUE(damage, Damage), VALUE(pierceCount, PierceCount);
  VALUE(duration, Duration), VALUE(enrageMultiplier, EnrageMultiplier), VALUE(cooldown, Cooldown);
  VALUE(radius, Radius), VALUE(mass, Mass), VALUE(range, Range), VALUE(healthMultiplier, HealthMultiplier);
  if (e.isPlayer()) {
    VALUE(damageMultiplier, DamageMultiplier), VALUE(critChance, CritChance), VALUE(dodge, Dodge);
    VALUE(cooldownReduction, CooldownReduction), VALUE(damageReduction, DamageReduction), VALUE(hpRegen, HpRegen);
    VALUE(lootRadius, LootRadius), VALUE(xpMultiplier, XpMultiplier), VALUE(maxHealth, MaxHealth);
  }
#undef VALUE
  return values;
}

// Counters that a run keeps for its results and its continuation.
std::map<std::string, double> Count() {
  Contexts& contexts = Contexts::sharedInstance();
  if (!contexts.game.playerEntity()) return {};  // the run hasn't begun
  GameStateSaveData snapshot;
  snapshot.SaveNew(contexts.game, contexts.gameState, true);
  std::map<std::string, double> counted;
  // Going through JSON counts whatever fields the save has, without a list of them here. Numbers
  // are taken as they are, flags as 0 or 1 and lists by their length; other kinds of values are
  // skipped.
  const engine::Json all = engine::ToJson(snapshot);
  for (const auto& [key, value] : all.AsObject()) {
    if (value.IsNumber()) counted[key] = value.AsNumber();
    if (value.IsBool()) counted[key] = value.AsBool();
    if (value.IsList()) counted[key] = static_cast<double>(value.AsList().size());
  }
  for (const char* each : {"gameTime", "survivalTime", "bossKillTime", "waveLastActiveTime", "lastActiveUltiTime",
                           "playerXPos", "playerYPos", "totalDistanceWalked", "waveXpAmount"}) {
    counted.erase(each);  // clocks, distances, and what designers change often
  }
  return counted;
}

// How often the run's state has each component, but for what its meters have and who listens; and how strong a wave is.
std::map<std::string, double> CountState() {
  std::map<std::string, double> counts;
  ecs::Context& state = Contexts::sharedInstance().gameState;
  for (int i = 0; i < GameStateComponentsLookup::TotalComponents; i++) {
    const std::string name = GameStateComponentsLookup::componentNames[i];
    if (!name.ends_with("Listener")) counts[name] = state.GetGroup(i).Count();
  }
  for (const char* each : {"Damage", "DpsMeter", "EndTime", "Id", "Level", "Name", "StartTime"}) counts.erase(each);
  GameStateContext& run = Contexts::sharedInstance().gameState;
// A component that isn't there leaves no entry, and TellChanges() takes a missing earlier entry as
// 0.
#define COUNTED(on, name, Name) \
  if ((on).has##Name()) counts[#name] = static_cast<double>((on).name().value)
  if (const auto wave = run.waveEntity()) {
    COUNTED(*wave, count, Count);
    COUNTED(*wave, healthMultiplier, HealthMultiplier);
    COUNTED(*wave, damageMultiplier, DamageMultiplier);
  }
  COUNTED(run, healthDropCooldown, HealthDropCooldown);
  COUNTED(run, mainSkillDropCooldown, MainSkillDropCooldown);
#undef COUNTED
  return counts;
}

// What asked to be heard, also when the same was heard just before: how often that is so changes with the clock.
std::map<std::string, double> Hear() {
  using namespace quellon::audio;
  std::map<std::string, double> heard;
  // Blocked events are added to the played ones, so the sum doesn't depend on which of the two
  // happened. These are running totals; only their growth is told in the end.
  for (const InfoType type : {InfoType::ExecutedAudioEvent, InfoType::CooldownBlockedAudioEvent}) {
    for (const auto& [event, count] : Information::Instance().GetRecord(type).AffectedAudioEvents)
      heard[event] += count;
  }
  return heard;
}

// Without shaking, the point that the camera looks at stays in place on the screen.
bool IsShaking() {
  const engine::Camera* camera = engine::Camera::Main();
  if (!camera) return false;
  // The camera hangs on the object that it looks at, so that object's place should be drawn in the
  // middle of the screen. Up to 3 off counts as still.
  const Vec2 place(camera->WorldToScreen(camera->Object().Parent()->Position()));
  return glm::distance(place, engine::Screen::Size() / 2.0f) > 3;
}

// The name of a text's colour; white has none.
std::string ColorOf(const engine::Color& color) {
  constexpr const char* kNames[] = {"_black", "_blue", "_green", "_cyan", "_red", "_violet", "_yellow", ""};
  // A channel counts as bright above 60% of the strongest one. {1, 0.8, 0.2} has the limit 0.6, so
  // red and green count and 4 + 2 picks "_yellow". Any grey but black has all three and gets no
  // name, like white.
  const float bright = 0.6f * std::max({color.r, color.g, color.b});
  return kNames[4 * (color.r > bright) + 2 * (color.g > bright) + (color.b > bright)];
}

// Gems that fly to the hero only move their picture.
Vec3 PlaceOf(const GameEntity& e, Vec3 last) {
  if (e.hasPosition()) return e.position().value;
  // Without a place of its own a thing stays at its last one, and so adds nothing to its way.
  return e.gettingPulled() && e.hasView() && e.view().gameObject ? e.view().gameObject->Position() : last;
}

// The visible parts of a thing.
struct Parts {
  int count = 0, effects = 0, points = 0;  // objects, particle systems, points of lines
  int trails = 0;                          // particle systems that move with another thing
  float scale = 0, length = 0;             // sums over all parts
};
// Sums over the object and everything below it. An inactive object hides its whole branch, so the
// count stays 0 if the topmost one is inactive.
void Count(const SceneObject& object, Parts& parts) {
  if (!object.IsActiveInTree()) return;
  const auto* particles = object.Get<engine::ParticleSystem>();
  const auto* line = object.Get<engine::LineRenderer>();
  for (int i = 1; line && i < line->Count(); i++) parts.length += glm::distance(line->Point(i - 1), line->Point(i));
  parts.count++;
  parts.effects += particles && particles->IsAlive();
  parts.trails += particles && particles->customSpace;
  parts.points += line ? line->Count() : 0;
  parts.scale += object.WorldScale().x;
  for (const SceneObject* child : object.ChildrenInPlace()) Count(*child, parts);
}

}  // namespace

// One of the three marks is enough, so that things without a position are watched as well, such as
// those that only have an end time.
Chronicle::Chronicle(const std::string& name)
    : name(name),
      all(Contexts::sharedInstance().game.GetGroup(
          GameMatcher::AnyOf({GameMatcher::Position, GameMatcher::EndTime, GameMatcher::SkillTargetObject}))) {}

void Chronicle::Begin(const std::string& subject, const std::string& like) {
  // The listener is added only if there is none, or each haptic would be counted several times.
  // Setting entities to 0 skips the comparison below, as the old number belongs to the world
  // before the restart.
  if (engine::Haptics::OnPlay().IsEmpty()) {  // the program has started anew
    Saved<SettingsSaveData>().hapticDisabled = false;
    engine::Haptics::OnPlay().Add({}, [this](engine::HapticPreset how) { felt[engine::EnumName(how)]++; });
    entities = 0;
  }
  book.Begin(subject, like);
  things.clear(), world.clear();
  GameContext& game = Contexts::sharedInstance().game;
  const int count = game.playerEntity() ? game.Count() : 0;
  // The number of entities is compared from one Begin() to the next, and the difference goes to
  // the subject in between: 40 and then 43 books "3" for the former one. So last may change only
  // after this.
  if (entities > 0 && count != entities) left.emplace_back(last, std::to_string(count - entities));
  entities = count, last = subject;
  Look();
  for (auto& [serial, thing] : things) thing.wasThere = true;
  // The first look has filled these with what was already on the scene. They are cleared after it,
  // so that only later events count.
  shown.clear(), said.clear(), felt.clear();
  heard = Hear(), counted = Count(), state = CountState();
}

// ---- Each frame

void Chronicle::Look() {
  // Serves as a stamp: a thing whose lastLook is older wasn't in the group this time, so its
  // entity has ended or lost its marks.
  looks++;
  for (const GameEntity* each : all.All()) {
    Thing& thing = things[each->Serial()];
    thing.lastLook = looks;
    Watch(thing, *each);
  }
  for (auto& [serial, thing] : things) {  // things that have ended, but can still be seen
    if (thing.lastLook == looks || !thing.view || !thing.view->IsActiveInTree()) continue;
    thing.remains += kFrame;
    WatchPlace(thing);
  }
  LookAround();
  Contexts& contexts = Contexts::sharedInstance();
  if (const auto camera = contexts.game.cameraEntity()) {
    world["cameraDistance"].Note(-camera->offset().value.z);
    world["sight"].Note(contexts.gameState.screenBounds().yBound);
    world["shakes"].Note(IsShaking() ? 1 : 0);
  }
  const auto hits = contexts.game.hasHitAudioSource() ? contexts.game.hitAudioSource().value.Get() : nullptr;
  // Once a hit was heard it isn't noted any more, so the 1 stays up to the end of the subject
  // although the sound stops.
  if (Course& heard = world["hitsHeard"]; heard.last == 0) heard.Note(hits && hits->IsPlaying());
  world["pace"].Note(engine::Time::Scale());
}

void Chronicle::Watch(Thing& thing, const GameEntity& e) {
  const Vec3 place = PlaceOf(e, thing.place);
  // The order matters from here on: gains need the marks of the look before, so they are counted
  // before last is replaced, and a new thing has no gains.
  const bool isNew = thing.frames++ == 0;
  if (thing.kind.empty()) thing.kind = KindOf(e);
  const Marks marks = MarksOf(e);
  if (!isNew) thing.CountGains(marks & ~thing.last & ~Common());
  thing.last = marks;
  thing.ever |= marks;
  if (isNew) {
    const auto hero = Contexts::sharedInstance().game.playerEntity();
    thing.first = thing.last;
    thing.start = thing.place = place;
    if (hero) thing.fromHero = place - hero->position().value;
  }
  // Only the way across the field counts, not the height. At the first look place has just been
  // set, so this adds 0.
  thing.way += static_cast<double>(glm::distance(Vec2(place), Vec2(thing.place)));
  thing.place = place;
  if (e.hasHealth()) {
    const double health = e.health().value;
    // Healing only moves the mark to compare with: 10, 7, 9, 8 makes 2 hits and 4 lost.
    if (!isNew && health < thing.health) thing.hits++, thing.lost += thing.health - health;
    thing.health = health;
  }
  for (const auto& [what, value] : ValuesOf(e)) thing.values[what].Note(value);
  const engine::Collider* body = e.hasCollider() ? e.collider().value.Get() : nullptr;
  // Noting starts when the body is off for the first time and then goes on, so that coming back is
  // seen: "touchable 0 1".
  const bool wasOff = thing.values.contains("touchable");  // most things can always be touched
  if (body && (wasOff || !body->IsEnabled())) thing.values["touchable"].Note(body->IsEnabled());
  WatchLook(thing, e);
}

// Things fall, rise, grow and fly together although they lie where they are.
void Chronicle::WatchPlace(Thing& thing) {
  if (!thing.visual) return;
  thing.values["apart"].Note(std::round(glm::distance(thing.visual->Position(), thing.place)));
  thing.values["grows"].Note(std::round(thing.visual->WorldScale().x * 10) / 10);
  constexpr float kLeast = 0.5f;  // smallest turn that is told, in degrees
  const engine::Quat turn = thing.visual->Rotation();
  // Half the angle between two rotations has the dot product as its cosine: 0.707 means 90
  // degrees. A quaternion and its negative are the same rotation, hence the absolute value; the
  // limit keeps rounding errors above 1 from making acos() fail.
  const float turned = glm::degrees(2 * std::acos(std::min(1.0f, std::abs(glm::dot(turn, thing.turn)))));
  if (thing.isTurnKnown && turned > kLeast) thing.turned += turned;
  // Kept also after a turn too small to count, so slow turning below the limit at each look never
  // adds up.
  thing.turn = turn, thing.isTurnKnown = true;
}

void Chronicle::WatchLook(Thing& thing, const GameEntity& e) {
  if (e.hasAnimator()) {
    const std::string& movement = e.animator().value->State();
    // Counts entries into a state, not frames: run, hit and run again gives "hit run*2".
    if (movement != thing.movement) thing.movements[thing.movement = movement]++;
  }
  if (e.hasBloodEffect() && e.bloodEffect().ps->IsAlive()) thing.movements["bleeds"] = 1;
  if (e.hasSkillTargetObject() && e.skillTargetObject().value) {  // the warning before it strikes
    const SceneObject& warning = *e.skillTargetObject().value;
    thing.values["warning"].Note(warning.WorldScale().x);
    // Adds up the fill over time, so it shows how fast the warning fills as well as how far: a
    // scale of 1 during 50 looks adds 1.
    thing.filled += kFrame * static_cast<double>(warning.ChildrenInPlace()[0]->LocalScale().x);
    thing.values["filled"].Note(std::round(thing.filled * 10) / 10);
    thing.looks["warns_" + SideOf(Vec2(warning.Forward()))] = 1;
  }
  if (e.hasVisual() && e.hasView()) {
    // Look() goes on watching these after the entity has ended, so they are remembered here.
    thing.view = e.view().gameObject, thing.visual = e.visual().gameObject;
    if (!e.isOutOfSight()) WatchPlace(thing);
  }
  if (e.hasHitEffectObject() && e.hitEffectObject().value->IsActiveInTree()) {  // the end of a beam
    thing.values["end"].Note(std::round(glm::distance(e.hitEffectObject().value->Position(), thing.place)));
  }
  constexpr int kEvery = 8, kFirst = 4;  // frames between two looks, and until the first one
  // Watch() has already counted this frame, so the closer looks come at frames 4, 12, 20 and so
  // on. A thing that lasts less than four frames gets none of what follows.
  if (thing.frames % kEvery != kFirst || !e.hasVisual() || !e.visual().gameObject) return;
  const SceneObject& look = *e.visual().gameObject;
  if (thing.frames == kFirst) thing.looks["faces_" + SideOf(Vec2(look.Forward()))] = 1;
  if (thing.frames == kFirst && e.hasPhysicsPrefab()) {
    const std::string& path = e.physicsPrefab().value.Path();
    // Without a slash rfind() gives npos, and npos + 1 is 0, so the whole path is taken.
    thing.looks["as_" + path.substr(path.rfind('/') + 1)] = 1;
  }
  if (e.hasRenderer() && e.renderer().value) {
    for (const auto& each : e.renderer().value->SharedMaterials()) {
      if (each && each->GetFloat("_Saturation") == 0) thing.looks["grey"] = 1;  // a thing that is used up is grey
    }
  }
  Parts parts;
  Count(e.isEnemy() && e.hasView() ? *e.view().gameObject : look, parts);  // counts its health bar, too
  // Looks keep the highest number of all closer looks, as effects come and go.
  thing.looks["effects"] = std::max(thing.looks["effects"], parts.effects);
  thing.looks["trails"] = std::max(thing.looks["trails"], parts.trails);
  thing.looks["points"] = std::max(thing.looks["points"], parts.points);
  if (parts.length > 0) thing.values["length"].Note(std::round(parts.length));
  thing.values["parts"].Note(parts.count);
  // The mean over the parts at the latest closer look. With no active part this is 0 / 0, which
  // isn't above 0, so TellNew() leaves it out.
  thing.scale = parts.scale / parts.count;
  if (const auto* bar = e.isEnemy() && e.hasView() ? e.view().gameObject->GetInChildren<EnemyHealthBar>() : nullptr) {
    thing.values["bar"].Note(bar->fillImage->FillAmount());
  }
  if (e.hasPhysicsGO() && e.physicsGO().gameObject) {
    thing.values["body"].Note(e.physicsGO().gameObject->WorldScale().x);
  }
  if (e.hasMaterialPropertyBlock() && e.materialPropertyBlock().value->GetFloat("_HitEffect") > 0.3f) {
    thing.looks["flash"] = 1;
  }
}

void Chronicle::Thing::CountGains(const Marks& came) {
  for (size_t i = 0; came.any() && i < came.size(); i++) {
    if (came[i]) gains[GameComponentsLookup::componentNames[i]]++;
  }
}

// The peak is the value farthest from the first one, above or below: 5, 9, 2, 6 keeps first 5,
// peak 9 and last 6. Of two equally far ones the earlier stays.
void Chronicle::Course::Note(double value) {
  if (isNew) first = peak = value, isNew = false;
  if (std::abs(value - first) > std::abs(peak - first)) peak = value;
  last = value;
}

void Chronicle::LookAround() {
  std::set<const SceneObject*> now;
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  // Only roots of the scene and children of the hero's view are looked at, not what is below them.
  // Something is news if it wasn't active at the look before.
  const auto look = [&](const SceneObject& object) {
    if (!object.IsActiveInTree()) return;
    now.insert(&object);
    if (seen.contains(&object)) return;
    if (const auto* text = object.Get<engine::WorldText>()) {
      std::string words = text->text;
      // A fact's name ends at its first space when the book is read again, so words are joined.
      std::ranges::replace(words, ' ', '_');
      said[words + ColorOf(text->color)]++;
    } else if (object.Name().find('/') != std::string::npos) {  // objects of a pool have such names
      shown[object.Name()].push_back(hero ? std::round(glm::distance(object.Position(), hero->position().value)) : 0);
    }
  };
  for (const SceneObject* root : engine::Scene::Active()->Roots()) look(*root);
  if (hero && hero->hasView()) {
    for (const SceneObject* child : hero->view().gameObject->ChildrenInPlace()) look(*child);
  }
  // Replaces the old set instead of adding to it, so an object that was switched off and on again
  // counts once more.
  seen = std::move(now);
  ListenToAlert();
}

void Chronicle::Describe(const std::string& name, const GameEntity& entity) {
  book.Add(name, "is", NamesOf(MarksOf(entity) & ~Common()));
}

// What the band across the field says.
void Chronicle::ListenToAlert() {
  const InGameUIManager* screens = *InGameUIManager::instance;
  std::string words;
  if (screens && screens->gameAlert->IsOpen()) {
    for (const auto& each : screens->gameAlert->texts) {
      if (each->Object().IsActive()) words = each->Shown();
    }
  }
  std::ranges::replace(words, ' ', '_');
  // Words that stay up count once. When the band closes alert becomes empty, so the same words
  // count again the next time.
  if (!words.empty() && words != alert) said[words]++;
  alert = words;
}

// ---- Afterwards

void Chronicle::End() {
  std::map<std::string, Things> kinds;
  for (const auto& [serial, thing] : things) {
    // Ground that was already there isn't told, only new pieces of it.
    const bool isNews = !thing.wasThere || thing.kind != kGround;
    if (isNews) kinds[thing.kind.empty() ? "unseen" : thing.kind].push_back(&thing);
  }
  for (const auto& [kind, those] : kinds) Tell(kind, those);
  TellChanges("world", world);
  // These compare the sums kept by Begin() with those of this moment.
  TellChanges("state", state, CountState());
  TellChanges("heard", heard, Hear());
  TellChanges("counted", counted, Count());
  for (const auto& [what, away] : shown)
    book.Add("shown", what, fmt::format("{} at {}", away.size(), Mean(away, std::identity())));
  for (const auto& [what, number] : felt) book.Add("felt", what, std::to_string(number));
  for (const auto& [what, number] : said) book.Add("said", what, std::to_string(number));
  // Has to come after the last fact, as it removes those that the other subject has, too.
  book.End();
}

void Chronicle::Tell(const std::string& kind, const Things& those) {
  Things fresh;
  Marks is, lacks, loses;
  Book::Tally movements, moved, again;
  int hits = 0;
  double lost = 0;
  for (const Thing* each : those) {
    // Known things are measured against the marks they had at Begin(), new ones against what is
    // usual for their kind, so "is" tells what came in addition. Only new ones can lack something.
    const Marks& usual = UsualFor(each->ever);
    is |= each->ever & ~(each->wasThere ? each->first : usual);
    loses |= each->ever & ~each->last & ~usual;
    hits += each->hits, lost += each->lost;
    for (const auto& [movement, number] : each->movements) movements[movement] += number;
    for (const auto& [what, number] : each->gains) {
      // A single gain already shows in "is"; only marks that one thing gained repeatedly are told
      // here.
      if (number > 1) again[what] += number;
    }
    if (each->wasThere) {
      if (kind == kHero) TellChanges(kind, each->values);
      // Known things other than the hero are told by the direction they moved in; one that has
      // moved hardly at all counts as "o".
      if (kind != kHero && each->place != each->start) moved[SideOf(Vec2(each->place - each->start))]++;
    } else {
      fresh.push_back(each);
      lacks |= usual & ~each->ever;
    }
  }
  if (!fresh.empty()) TellNew(kind, fresh);
  if (hits > 0) book.Add(kind, "hits", std::to_string(hits)), book.Add(kind, "lost", Round(lost));
  book.Add(kind, "does", movements);
  book.Add(kind, "moved", moved);
  book.Add(kind, "again", again);
  for (const auto& [what, marks] : {std::pair("is", is), {"lacks", lacks}, {"loses", loses}}) {
    const std::string names = NamesOf(marks & ~Common());
    if (!names.empty()) book.Add(kind, what, names);
  }
}

// Tells how many new things there are, where they came from and went, and the mean of each value.
void Chronicle::TellNew(const std::string& kind, const Things& those) {
  Book::Tally from, goes, looks;
  std::map<std::string, std::vector<Course>> values;
  for (const Thing* each : those) {
    from[SideOf(Vec2(each->fromHero))]++;
    goes[SideOf(Vec2(each->place - each->start))]++;
    for (const auto& [look, number] : each->looks) looks[look] = std::max(looks[look], number);
    // Wraps a single number as a course that never changed, so it can be averaged like the noted
    // ones.
    const auto add = [&](const char* what, double value) { values[what].push_back({false, value, value, value}); };
    add("far", each->way);
    add("seconds", each->frames * kFrame);
    if (each->remains > 0) add("remains", each->remains);
    if (each->scale > 0) add("scale", each->scale);
    add("turned", std::round(each->turned / 10) * 10);
    // A value is averaged over the things that have it, not over all of those.
    for (const auto& [what, course] : each->values) values[what].push_back(course);
  }
  book.Add(kind, "count", std::to_string(those.size()));
  book.Add(kind, "from", from);
  book.Add(kind, "goes", goes);
  book.Add(kind, "looks", looks);
  for (const auto& [what, all] : values) {
    if (what == "turned" && Mean(all, &Course::last) == "0") continue;
    const std::string first = Mean(all, &Course::first), peak = Mean(all, &Course::peak),
                      last = Mean(all, &Course::last);
    // Equal neighbours are told once: means of 1, 3, 2 give "1 3 2", those of 1, 3, 3 give "1 3",
    // and those of 2, 2, 2 give "2".
    book.Add(kind, what, (first == peak ? "" : first + " ") + (last == peak ? last : peak + " " + last));
  }
}

// Tells how values of known things changed, step by step.
void Chronicle::TellChanges(const std::string& about, const Courses& courses) {
  for (const auto& [what, course] : courses) {
    const std::string first = Round(course.first), peak = Round(course.peak), last = Round(course.last);
    // The peak is the farthest from the first value, so if both round to the same text there is
    // nothing to tell. A fall from 100 to 60 and a rise to 80 gives "100 60 80".
    if (peak != first) book.Add(about, what, first + " " + peak + (last == peak ? "" : " " + last));
  }
}

void Chronicle::TellChanges(const std::string& about, const Sums& before, const Sums& now) {
  for (const auto& [what, sum] : now) {
    const auto then = before.find(what);
    // Tells the difference, not the sums: 3 before and 5 now gives "2". What is new counts from 0,
    // and only what is still there now is looked at.
    const std::string change = Round(sum - (then == before.end() ? 0 : then->second));
    if (change != "0") book.Add(about, what, change);
  }
}

void Chronicle::ExpectAsBefore() {
  // Opens the subject in the book itself, not through Begin() of the chronicle, which would look
  // at the world again. It has to follow the last End(), as facts go to the latest subject.
  book.Begin("what they left behind", "");
  for (const auto& [subject, count] : left) book.Add(subject, "entities", count);
  // The earlier text is read back into a book, so that differences are told fact by fact and not
  // as changed lines.
  ExpectGolden("run/" + name, book.Text(),
               [this](const std::string& before) { return book.DifferencesFrom(Book::Read(before)); });
}
