#pragma once
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/Event.h"
#include "engine/core/Memory.h"
#include "engine/core/Random.h"
#include "engine/data/Enum.h"
#include "engine/ui/Graphic.h"
#include "engine/world/Renderer.h"

namespace engine {

ENUM(ParticleSpace, Local, World, Custom);

// What an effect looks like. Sizes and speeds count in the units of where it is; pairs are the least and the greatest.
struct ParticleLook {
  AssetRef picture{"ui/soft"};
  int burst = 0;      // how many start at once in the beginning
  float rate = 0;     // particles a second while it emits
  float seconds = 1;  // how long it emits; loops go on
  bool loops = false;
  Vec2 life{0.4f, 0.8f}, speed{1, 3}, size{0.3f, 0.6f}, spin{0, 0};
  float direction = 90, spread = 360;  // degrees, counter-clockwise from the right
  bool isOutward = false;              // the direction counts from the way out of the middle
  float radius = 0, hole = 0;          // particles begin within `radius`, but not within `hole`
  bool isAimed = false;                // the picture's right side points where it flies
  bool alternates = false;             // every second one is a mirror image
  float gravity = 0, slowing = 0;
  float endSize = 0;                       // of the size at the start
  Color startColor, endColor{1, 1, 1, 0};  // the second multiplies the first
  float fadesIn = 0;                       // the part of a particle's life in which it appears
  float turnsFrom = 0;                     // part of its life after which the first colour turns into the second
  float light = 0;                         // 0 to 1: adds to what is behind instead of covering it
  RECORD(ParticleLook, picture, burst, rate, seconds, loops, life, speed, size, spin, direction, spread, isOutward,
         radius, hole, isAimed, alternates, gravity, slowing, endSize, startColor, endColor, fadesIn, turnsFrom, light)
};

// The moving particles; they can be drawn in the world or on a canvas.
class ParticleCloud {
 public:
  static constexpr size_t kMost = 5000;  // numbers from outside can't stop the game

  // Where it emits and which way, in the space of its particles; gravity goes down the screen whatever the space.
  struct Source {
    Vec2 place{0};
    float turn = 0, spaceTurn = 0;  // radians
  };
  void Play(const ParticleLook& look, const Source& source);
  void StopEmitting() { isEmitting = false; }
  void Clear() { particles.clear(), isEmitting = false; }
  bool IsAlive() const { return isEmitting || !particles.empty(); }
  int Count() const { return static_cast<int>(particles.size()); }
  void Step(const ParticleLook& look, float delta, const Source& source);

  // `at` turns a particle's place into one of the batch, `scale` its size, `turn` the way it points.
  template <class At>
  void Draw(const ParticleLook& look, const At& at, float scale, const Color& tint, float turn = 0) const {
    const Sprite* sprite = particles.empty() ? nullptr : Sprites::Find(look.picture.Path());
    if (!sprite) return;
    for (const Particle& each : particles) DrawOne(look, *sprite, each, at(each.place), scale, tint, turn);
  }

 private:
  struct Particle {
    Vec2 place, velocity;
    float age, life, size, angle, spin;  // the angle in degrees
    bool isMirrored;
  };
  void Emit(const ParticleLook& look, int count, const Source& source);
  static void DrawOne(const ParticleLook& look, const Sprite& sprite, const Particle& particle, Vec3 place, float scale,
                      const Color& tint, float turn);

  FreeListVector<Particle> particles;
  float time = 0, due = 0;
  bool isEmitting = false, isNextMirrored = false;
};

// An effect in the world. Stopping it means that it emits no more; what flies finishes.
class ParticleSystem final : public Renderer {
 public:
  ParticleLook look;
  ParticleSpace space = ParticleSpace::Local;
  Ref<SceneObject> customSpace;
  bool isUpright = false;  // directions are those of the screen, however its object is turned
  bool playsOnEnable = true;
  bool isUnscaled = false;
  Event<> onStopped;  // when the last particle is gone; never because the object was switched off

  void Play();  // starts the particles of its children, too
  void Stop() { cloud.StopEmitting(); }
  bool IsAlive() const { return cloud.IsAlive(); }
  void SetStartColor(const Color& value) { look.startColor = value; }
  float LongestLife() const { return look.life.y; }

  void OnEnable() override;
  void OnDisable() override;
  void LateUpdate() override;
  void Draw() override;
  bool IsLying() const override { return false; }
  RECORD_OF(ParticleSystem, Renderer, look, space, (customSpace, Optional()), isUpright, playsOnEnable, isUnscaled)

 private:
  const SceneObject* Space() const;  // null: the ground
  float TurnOf(const SceneObject* object) const;
  ParticleCloud::Source Source() const;
  ParticleCloud cloud;
  bool wasAlive = false;
};

// A particle effect on a canvas, at its place among the siblings and cut by masks, in unscaled time.
class CanvasParticles final : public Graphic {
 public:
  ParticleLook look;
  bool playsOnEnable = true;

  CanvasParticles() { catchesTouches = false; }
  void Play() { cloud.Play(look, {}); }
  void Stop() { cloud.StopEmitting(); }
  bool IsAlive() const { return cloud.IsAlive(); }
  void SetStartColor(const Color& value) { look.startColor = value; }

  void OnEnable() override;
  void OnDisable() override { cloud.Clear(); }
  void LateUpdate() override;
  void Draw(const Frame& frame) override;
  RECORD_OF(CanvasParticles, Graphic, look, playsOnEnable)

 private:
  ParticleCloud cloud;
};

}  // namespace engine
