/*
 * Moves and draws particles as a ParticleLook describes them, in the world or on a canvas.
 * ParticleCloud does the work for both: Play starts afresh with a burst, Step emits, moves and
 * removes, and DrawOne makes a quad of each particle. Particles are kept in the coordinates of
 * their own space and are brought to the screen only when drawn. So ParticleSystem::Source has to
 * undo exactly the place, turn and scale that ParticleSystem::Draw applies.
 */
#include "engine/world/Particles.h"

#include <glm/glm.hpp>

#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/core/Time.h"
#include "engine/data/Numbers.h"
#include "engine/draw/Sprite.h"
#include "engine/world/Picture.h"

namespace engine {

COMPONENT(ParticleSystem);
COMPONENT(CanvasParticles);

namespace {

// Effects must not use up the game's random numbers.
RandomGenerator& Chance() {
  // The fixed seed and the single sequence are shared by all clouds, so what one effect draws
  // depends on what others drew before.
  static Static<RandomGenerator> generator(7);
  return *generator;
}

float Draw(Vec2 limits) { return Chance().Range(limits.x, limits.y); }
Vec2 Way(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }
Vec2 Turned(Vec2 way, float angle) {
  const float cosine = std::cos(angle), sine = std::sin(angle);
  return {way.x * cosine - way.y * sine, way.x * sine + way.y * cosine};
}

}  // namespace

void ParticleCloud::Play(const ParticleLook& look, const Source& source) {
  particles.clear();
  time = due = 0;
  isEmitting = true;
  Emit(look, look.burst, source);
}

void ParticleCloud::Emit(const ParticleLook& look, int count, const Source& source) {
  for (int i = 0; i < count && particles.size() < kMost; i++) {
    // `outward` is also the side of the middle on which the particle begins. Added to the angle,
    // it makes particles fly away from the middle.
    const float aside = Chance().Range(-look.spread / 2, look.spread / 2), outward = Chance().Range(0.0f, 360.0f);
    const float angle = look.direction + aside + (look.isOutward ? outward : 0);
    Particle particle;
    // The root spreads particles evenly over the area; without it they would crowd in the middle.
    // The hole is a part of the radius: with 0.5, a chance of 0 gives sqrt(0.25) = 0.5 and a
    // chance of 1 gives the rim.
    const float far = std::sqrt(glm::mix(look.hole * look.hole, 1.0f, Chance().Value()));
    particle.place = source.place + Way(outward) * (look.radius * far);
    particle.velocity = Turned(Way(angle), source.turn) * engine::Draw(look.speed);
    particle.age = 0;
    // DrawOne divides by the life, so it must not be 0.
    particle.life = std::max(engine::Draw(look.life), 0.01f);
    particle.size = engine::Draw(look.size);
    particle.spin = engine::Draw(look.spin);
    // Pictures that don't fly ahead begin at a random angle only if their spins differ; with one
    // common spin all of them start upright.
    particle.angle = look.isAimed                 ? angle + glm::degrees(source.turn)
                     : look.spin.x != look.spin.y ? Chance().Range(0.0f, 360.0f)
                                                  : 0;
    particle.isMirrored = look.alternates && std::exchange(isNextMirrored, !isNextMirrored);
    particles.push_back(particle);
  }
}

void ParticleCloud::Step(const ParticleLook& look, float delta, const Source& source) {
  if (isEmitting) {
    time += delta;
    // The fraction is carried over, so slow rates work at any frame rate: a rate of 30 and steps
    // of 0.02 add 0.6 each, which leaves 0.6 after the first step and 0.2 of 1.2 after the second.
    due += look.rate * delta;
    const int count = ToInt(due);
    due -= std::floor(due);
    Emit(look, count, source);
    // Time goes back to 0 before the next line looks at it, which keeps a loop emitting.
    if (time >= look.seconds && look.loops) Emit(look, look.burst, source), time = 0;
    if (time >= look.seconds) isEmitting = false;
  }
  // Gravity points down the screen, but velocities count in the space of the particles, so it is
  // turned back by the space's angle. In a space turned by 90 degrees, down becomes (-1, 0), and
  // drawing turns that into (0, -1) again.
  const Vec2 fall = Turned({0, -look.gravity * delta}, -source.spaceTurn);
  for (Particle& each : particles) {
    each.age += delta;
    each.velocity += fall;
    // Dividing can't turn the velocity round, however long the step: a slowing of 2 over half a
    // second halves it.
    each.velocity /= 1 + look.slowing * delta;
    each.place += each.velocity * delta;
    each.angle += each.spin * delta;
  }
  // Whoever is left has an age below its life, so in DrawOne the part stays below 1 and a
  // turnsFrom of 1 never leads to a division by 0.
  std::erase_if(particles, [](const Particle& each) { return each.age >= each.life; });
}

void ParticleCloud::DrawOne(const ParticleLook& look, const Sprite& sprite, const Particle& particle, Vec3 place,
                            float scale, const Color& tint, float turn) {
  const float part = particle.age / particle.life;
  const float size = particle.size * scale * glm::mix(1.0f, look.endSize, part);
  // The longer side of the whole picture gets the size; low and high cut that down to the part
  // that the sprite covers.
  const Vec2 half = sprite.size / std::max(sprite.size.x, sprite.size.y) * (sprite.high - sprite.low) * size / 2.0f;
  const Vec2 way = Way(particle.angle + (look.isAimed ? glm::degrees(turn) : 0)), x = way * half.x;
  const Vec2 y = Vec2(-way.y, way.x) * (particle.isMirrored ? -half.y : half.y);
  // Starts at 0 when the part reaches turnsFrom and ends at 1 with the life: from 0.5 on, a part
  // of 0.75 gives 0.5.
  const float turned = part > look.turnsFrom ? (part - look.turnsFrom) / (1 - look.turnsFrom) : 0;
  const auto mixed = [turned](float end) { return glm::mix(1.0f, end, turned); };
  const float seen = part < look.fadesIn ? part / look.fadesIn : 1;
  const Color& start = look.startColor;
  const Color color{start.r * mixed(look.endColor.r) * tint.r, start.g * mixed(look.endColor.g) * tint.g,
                    start.b * mixed(look.endColor.b) * tint.b, start.a * mixed(look.endColor.a) * tint.a * seen};
  Effect effect;
  effect.light = look.light;
  Batch::Add(*sprite.texture,
             Quad(place + Vec3(-x - y, 0), place + Vec3(x - y, 0), place + Vec3(x + y, 0), place + Vec3(y - x, 0),
                  sprite.uvLow, sprite.uvHigh),
             color, effect);
}

const SceneObject* ParticleSystem::Space() const {
  return space == ParticleSpace::Local ? &Object() : space == ParticleSpace::Custom ? customSpace.Get() : nullptr;
}

float ParticleSystem::TurnOf(const SceneObject* object) const {
  return object && !isUpright ? LyingAngle(*object, Side::Down) : 0;  // 0 for an object that isn't turned
}

// In its own space the effect emits from the origin, and only gravity needs the angle. On the
// ground it emits from where its object is shown. In a custom space that place is moved, turned
// and scaled into the other object's coordinates.
ParticleCloud::Source ParticleSystem::Source() const {
  const SceneObject* around = Space();
  if (around == &Object()) return {.spaceTurn = TurnOf(around)};
  const Vec2 place = Vec2(Shown(Object().Position()));
  const float turn = TurnOf(&Object());
  if (!around) return {place, turn};
  const float spaceTurn = TurnOf(around), scale = std::abs(around->WorldScale().x);
  const Vec2 way = Turned(place - Vec2(Shown(around->Position())), -spaceTurn);
  return {scale > 0 ? way / scale : Vec2(0), turn - spaceTurn, spaceTurn};
}

void ParticleSystem::Play() {
  cloud.Play(look, Source());
  wasAlive = true;
  // Goes on from child to child, but a child without particles ends it: those below it aren't
  // started.
  for (const SceneObject* child : Object().ChildrenInPlace()) {
    if (auto* part = child->Get<ParticleSystem>()) part->Play();
  }
}

void ParticleSystem::OnEnable() {
  Renderer::OnEnable();
  if (playsOnEnable) Play();
}

void ParticleSystem::OnDisable() {
  Renderer::OnDisable();
  cloud.Clear();
  // Without this, LateUpdate would report an end after the object is switched on again.
  wasAlive = false;
}

void ParticleSystem::LateUpdate() {
  if (!wasAlive) return;  // over, like most bursts, until it plays again
  cloud.Step(look, isUnscaled ? Time::UnscaledDelta() : Time::Delta(), Source());
  // The new state is stored before the event is raised, so a listener may call Play at once and
  // the effect goes on.
  if (std::exchange(wasAlive, cloud.IsAlive()) && !wasAlive) onStopped();
}

void ParticleSystem::Draw() {
  const Color tint = MaterialDrawing().tint;
  // The size of particles follows the object's own scale, whereas their places follow that of the
  // space around them.
  const float scale = std::abs(Object().WorldScale().x);
  const SceneObject* around = Space();
  if (!around) return cloud.Draw(look, [](Vec2 place) { return Vec3(place, 0); }, scale, tint);
  const Vec3 origin = Shown(around->Position());
  const float turn = TurnOf(around), spaceScale = std::abs(around->WorldScale().x);
  cloud.Draw(look, [&](Vec2 place) { return origin + Vec3(Turned(place, turn) * spaceScale, 0); }, scale, tint, turn);
}

void CanvasParticles::OnEnable() {
  if (playsOnEnable) Play();
}

// The empty source lets particles begin around the graphic's own origin; its frame places them
// when they are drawn.
void CanvasParticles::LateUpdate() { cloud.Step(look, Time::UnscaledDelta(), {}); }

void CanvasParticles::Draw(const Frame& frame) {
  cloud.Draw(look, [&frame](Vec2 place) { return frame.At(place); }, glm::length(frame.x), frame.Tint(color));
}

}  // namespace engine
