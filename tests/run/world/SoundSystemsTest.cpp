/*
 * Checks which events the music and the cast sounds of a run send to the audio engine, and how the
 * rush parameter follows the enemies. No run is played: bare entities get just the components that
 * matter, and the systems are executed by hand. Posted tells what was sent since it was last read,
 * so an empty text means that nothing new came.
 */
#include "audio/engine/nodes/RealtimeParameters.h"
#include "audio/game/PostedTest.h"
#include "engine/core/Time.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/CastingSystem.h"
#include "run/world/SoundSystems.h"

// The run's music and the sounds of casts, as they reach the audio engine.
class SoundSystemsTest : public PostedTest {
 protected:
  // Declares a modifier for core_rush, without which Rush would find nothing to read at the front
  // of the list.
  SoundSystemsTest() { Tree(R"({ "AudioNode": { "ParameterModifiers": [{ "TriggerName": "core_rush" }] } })"); }

  GameEntity* Foe() {
    GameEntity* const foe = contexts.game.CreateEntity();
    foe->isEnemy(true);
    foe->AddPosition({0, 0, 0});
    return foe;
  }
  // Executes several times, yet the tests expect each event once, so a system that repeated its
  // event in each frame would be noticed.
  std::string Run(int frames = 3) {
    for (int i = 0; i < frames; i++) systems.Execute();
    return Posted();
  }
  float Rush() {
    Run();
    return quellon::audio::RealtimeParameters::GetModifiersWithTriggerName("core_rush")
        ->front()
        .modifier->DirectModifier();
  }

  Contexts& contexts = Contexts::sharedInstance();
  SoundSystems systems{contexts};
};

TEST_F(SoundSystemsTest, ABossBringsHisMusicAndTakesItAlong) {
  GameEntity* const boss = Foe();
  EXPECT_EQ(Run(), "");
  boss->isBoss(true);
  EXPECT_EQ(Run(), "stop_synced_music play_boss_music");
  boss->gettingDestroyed(true);
  EXPECT_EQ(Run(), "stop_boss_music play_synced_music");
  EXPECT_EQ(Run(), "");
}

// A hundred plain foes give 0.5 and three hundred give 1.5, while a living elite lifts 0.5 to 1.
// The one of a flock and the dying one are there as foes that must not raise the value.
TEST_F(SoundSystemsTest, MusicGrowsWithTheDanger) {
  for (int i = 0; i < 100; i++) Foe();
  Foe()->isSwarm(true);
  Foe()->gettingDestroyed(true);
  EXPECT_FLOAT_EQ(Rush(), 0.5f);
  GameEntity* const elite = Foe();
  elite->isElite(true);
  EXPECT_FLOAT_EQ(Rush(), 1);
  elite->gettingDestroyed(true);
  for (int i = 0; i < 200; i++) Foe();
  EXPECT_FLOAT_EQ(Rush(), 1.5f);
  Foe()->isBoss(true);
  // The elite lives again, which would raise the value if there were no boss; it has to stay at
  // 1.5.
  elite->gettingDestroyed(false);
  EXPECT_FLOAT_EQ(Rush(), 1.5f) << "the layers are silent meanwhile";
}

TEST_F(SoundSystemsTest, ACastIsHeardOnceItIsSeen) {
  WriteAsset("SFX/Skills/a.json", R"({ "kind": "SfxData", "skillType": "FIREBALL", "OnSfxList": [
    { "OnWhen": "CAST", "SfxEvent": "gp_spell_fire_cast_small" }, { "OnWhen": "HIT", "SfxEvent": "gp_spell_fire_hit_large" }] })");
  // The sound is asked for before the spell has a visual, and it has to wait for it without being
  // lost. The hit sound of the same skill stays silent.
  GameEntity* const spell = contexts.game.CreateEntity();
  spell->AddSkillCastSound(SkillType::FIREBALL);
  EXPECT_EQ(Run(), "");
  spell->AddVisual(engine::SceneObject::Make("fireball"));
  EXPECT_EQ(Run(), "gp_spell_fire_cast_small");
}

TEST_F(SoundSystemsTest, ASpellHumsAsLongAsItIsThere) {
  WriteAsset("SFX/Skills/a.json", R"({ "kind": "SfxData", "skillType": "FIREBREATH", "OnSfxList": [
    { "OnWhen": "LOOP", "SfxEvent": "gp_spell_fire_beam_loop" }] })");
  CastingSystem breath(contexts, {.skill = SkillType::FIREBREATH, .heard = CastingSystem::Heard::Humming});
  const auto posted = [&breath] {
    breath.Execute();
    return Posted();
  };
  const auto breathe = [this] {
    GameEntity& each = *contexts.game.CreateEntity();
    each.isProjectile(true);
    each.isFireBreath(true);
    each.AddView(engine::SceneObject::Make("breath"));
    return &each;
  };
  EXPECT_EQ(posted(), "");
  GameEntity* const first = breathe();
  breathe();
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop");
  // The other breath is still there, so the loop goes on without a new event.
  first->gettingDestroyed(true);
  EXPECT_EQ(posted(), "");
  // The dying first breath still has its view and keeps its place in the group, so index 1 is the
  // second one.
  contexts.game.GetGroup(GameMatcher::View).At(1)->gettingDestroyed(true);
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop_STOP");
  breathe();
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop");
  GameEntity& hero = *contexts.game.CreateEntity();
  hero.isPlayer(true);
  EXPECT_EQ(posted(), "");
  hero.isDead(true);  // he is asked whether he wants to revive, and the run stands still
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop_STOP");
  hero.isDead(false);
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop");
  engine::Time::SetScale(0);  // cards came, and now it waits for a touch, with the breath in the air
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop_STOP");
  // The stop is sent once; further looks while time stands still must not repeat it.
  EXPECT_EQ(posted(), "");
  engine::Time::SetScale(1);
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop");
  breath.TearDown();  // the run ends
  // Read without executing the system again, so the stop has to come from TearDown itself.
  EXPECT_EQ(Posted(), "gp_spell_fire_beam_loop_STOP");
}

// The last flames of a spell that was fused end while the new one burns.
TEST_F(SoundSystemsTest, SpellsThatHumAlikeEndTogether) {
  WriteAsset("SFX/Skills/a.json", R"({ "kind": "SfxData", "skillType": "FIREBREATH", "OnSfxList": [
    { "OnWhen": "LOOP", "SfxEvent": "gp_spell_fire_beam_loop" }] })");
  CastingSystem before(contexts, {.skill = SkillType::FIREBREATH, .heard = CastingSystem::Heard::Humming});
  // Both systems send the same loop event, so they have to share it: the first breath starts it,
  // and it stops when neither has one left. A stop from the old spell alone would silence the new
  // one.
  CastingSystem fused(contexts, {.skill = SkillType::DRAGONROAR, .heard = CastingSystem::Heard::Humming});
  const auto posted = [&] {
    before.Execute();
    fused.Execute();
    return Posted();
  };
  const auto breathe = [this](bool isRoar) {
    GameEntity& each = *contexts.game.CreateEntity();
    each.isProjectile(true);
    // A roar carries the mark of the fire breath as well, so the system of the old spell has to
    // tell the two apart.
    each.isFireBreath(true);
    each.isDragonRoar(isRoar);
    each.AddView(engine::SceneObject::Make("breath"));
    return &each;
  };
  GameEntity* const old = breathe(false);
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop");
  GameEntity* const roar = breathe(true);
  EXPECT_EQ(posted(), "");
  old->gettingDestroyed(true);
  EXPECT_EQ(posted(), "");
  roar->gettingDestroyed(true);
  EXPECT_EQ(posted(), "gp_spell_fire_beam_loop_STOP");
}
