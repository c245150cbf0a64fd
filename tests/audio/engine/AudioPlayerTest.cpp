/*
 * Checks how posted events become sounds: a test builds a tree of audio nodes from JSON, posts
 * events through Core, moves time on by stepping frames and compares what plays with a string of
 * clip keys. Such a string, as "ba", names the clips that sound at that moment in the order of
 * their start. The PostResult of a post serves to take it back and to reach its playbacks and
 * listeners. The second fixture adds a looping clip and looks at the source behind a single
 * playback, where volume, fades, inputs and filters meet. The timings rest on clips of about one
 * second, so the waits must change along with the clips' length.
 */
#include <set>

#include "Allocations.h"
#include "AudioTest.h"
#include "audio/engine/playback/AudioPlayer.h"
#include "engine/App.h"
#include "engine/audio/Audio.h"
#include "engine/core/Random.h"
#include "engine/data/Json.h"

using namespace quellon::audio;

// Base for both groups of tests; Heard turns a run of posts into one string, so that a pattern of
// choices can be compared or searched.
class AudioPlayerTest : public AudioTest {
 protected:
  // The clips that play after each of several posts, one every 1.5 s.
  std::string Heard(const char* event, int posts) {
    std::string keys;
    for (int i = 0; i < posts; i++) {
      // The launched playbacks are read right after the post, before a frame passes, so a sequence
      // adds just its first clip.
      for (const auto& each : Core::PostEvent(event).GetLaunchedPlaybackInstances()) keys += each->AudioClipKey();
      // This outlasts a clip of about a second, so a single clip is over before the next post.
      StepSeconds(1.5, 0.1);
    }
    return keys;
  }
};

TEST_F(AudioPlayerTest, AnEventSoundsThroughItsNodes) {
  // Both clips answer the one post, but b waits its own 0.5 s: a sounds from 0 to about 1 s and b
  // from 0.5 to about 1.5 s. The checks at 0.6, 1.1 and 1.6 s lie between these edges.
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play", "quiet": "Stop" } }, "children": [
    { "AudioNode": { "AudioClipKey": "a" } }, { "AudioNode": { "AudioClipKey": "b", "Delay": 0.5 } } ] })");
  const PostResult result = Core::PostEvent("hit");
  EXPECT_EQ(Playing(top), "a");
  StepSeconds(0.6);
  EXPECT_EQ(Playing(top), "ab");
  StepSeconds(0.5);
  EXPECT_EQ(Playing(top), "b");
  StepSeconds(0.5);
  EXPECT_EQ(Playing(top), "");
  // Once the last sound has ended the post leaves the branch, but it isn't cancelled: that is for
  // posts refused or taken back.
  EXPECT_TRUE(top.GetBranchPostedActions().empty());
  EXPECT_FALSE(result.IsCancelled());

  Core::PostEvent("hit");
  Core::PostEvent("quiet");
  StepSeconds(1);  // and the sound that waited never began
  EXPECT_EQ(Playing(top), "");

  // Event names are matched with their case, so nobody answers "Hit", and such a post counts as
  // cancelled.
  EXPECT_TRUE(Core::PostEvent("Hit").IsCancelled());
  EXPECT_EQ(ReportsOf(InfoType::FailedToFindAudioEvent), 1);
}

TEST_F(AudioPlayerTest, APostIsTakenBackFromAllWhoAnswerIt) {
  AudioNode& top = Tree(R"({ "AudioNode": {}, "children": [
    { "AudioNode": { "AudioClipKey": "a", "NodeActions": { "hit": "Play" } } },
    { "AudioNode": { "AudioClipKey": "b", "NodeActions": { "hit": "Play" } } } ] })");
  for (const auto takeBack : {&PostResult::CancelPendingPlayback, &PostResult::StopAllPlayback}) {
    // The delay of 0.2 s keeps both clips pending while they are taken back. At 0.4 s either of
    // them would be sounding if the call had reached only one of the two nodes.
    PostResult result = Core::PostEvent("hit", nullptr, 0.2f);
    (result.*takeBack)();
    EXPECT_TRUE(result.IsCancelled());
    StepSeconds(0.4);
    EXPECT_EQ(Playing(top), "");
  }
}

TEST_F(AudioPlayerTest, WhatSoundsOutlivesWhatIsCancelled) {
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "both": "Play", "in turn": "PlayAllSequentially" } },
    "children": [ { "AudioNode": { "AudioClipKey": "a" } }, { "AudioNode": { "AudioClipKey": "b", "Delay": 0.5 } } ] })");
  // For "both", b is due at 0.5 s, so the check at 0.7 s shows that it was cancelled. For "in
  // turn" it would begin near 1.5 s, after a's second and its own delay, which the check at 1.7 s
  // covers.
  for (const char* event : {"both", "in turn"}) {
    PostResult result = Core::PostEvent(event);
    StepSeconds(0.2);
    result.CancelPendingPlayback();
    StepSeconds(0.5);
    EXPECT_EQ(Playing(top), "a") << event;
    StepSeconds(1);  // by now the other sound would play
    EXPECT_EQ(Playing(top), "") << event;
  }
  PostResult result = Core::PostEvent("both");
  StepSeconds(0.2);
  // Unlike the cancelling above, this also ends a, which has been sounding for 0.2 s.
  result.StopAllPlayback();
  StepSeconds(0.1);
  EXPECT_EQ(Playing(top), "");
}

TEST_F(AudioPlayerTest, AClipRestsAfterEachTimeThatItIsHeard) {
  Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play" }, "AudioClipKey": "a",
    "LeafNodeCooldown": 2 } })");
  std::string heard;
  // The cooldown counts from the start of the clip: posts at 0.75 and 1.5 s are refused and the
  // one at 2.25 s is heard. Counted from its end, near 1 s, that one would still come too soon.
  for (int i = 0; i < 10; i++) {
    heard += Core::PostEvent("hit").GetLaunchedPlaybackInstances().empty() ? "-" : "a";
    StepSeconds(0.75);
  }
  EXPECT_EQ(heard, "a--a--a--a");
}

TEST_F(AudioPlayerTest, WhatIsLoadedLaterAnswersFromTheNextFrameOn) {
  WriteAsset("later.json", R"({ "AudioNode": { "Category": "Sfx", "SoundbankName": "Test", "AudioClipKey": "a",
      "NodeActions": { "later": "Play" } } })");
  auto* const node = engine::Assets::Load<engine::Template>("later")->Make<AudioNode>(&wrapper->Object());
  Step();
  Core::PostEvent("later");
  EXPECT_EQ(Playing(*node), "a");
}

TEST_F(AudioPlayerTest, ChoosesAmongTheChildrenAsTheActionSays) {
  Tree(
      R"({ "AudioNode": { "NodeActions": { "next": "PlayNext", "random": "PlayRandom", "vary": "PlayRandomAvoidRepeat" } },
    "children": [ { "AudioNode": { "AudioClipKey": "a" } }, { "AudioNode": { "AudioClipKey": "b" } },
                  { "name": "rare", "AudioNode": { "AudioClipKey": "c", "RandomWeight": 0 } } ] })");
  // Taken after the tree is built, so that the comparison at the end covers the posts and their
  // random choices alone.
  const engine::RandomGenerator::State before = engine::Random::State();
  // The first "PlayNext" takes the second child, not the first. It also reaches c, whose weight of
  // 0 matters to random choices only.
  EXPECT_EQ(Heard("next", 4), "bcab");
  const std::string varied = Heard("vary", 6), drawn = Heard("random", 40);
  // Either clip may come first, but from then on two candidates without a repeat can only
  // alternate.
  EXPECT_TRUE(varied == "ababab" || varied == "bababa") << varied;
  EXPECT_EQ(std::set(drawn.begin(), drawn.end()), (std::set{'a', 'b'}));
  // Plain random choice may repeat a clip, and in forty draws from two a missing "aa" is very
  // unlikely. This tells it apart from the choice that avoids repeats.
  EXPECT_NE(drawn.find("aa"), std::string::npos);
  // A weight this large leaves the other two clips next to no chance, and it must count from the
  // next post on.
  Node("rare").SetParameterValueAndEnable(FloatParameter::RandomWeight, 1e9f, true);
  EXPECT_EQ(Heard("random", 5), "ccccc");
  EXPECT_EQ(engine::Random::State(), before);  // what is heard changes nothing in the game
}

// Nodes below a node of type "play all" still choose by their own type.
TEST_F(AudioPlayerTest, ANodeBelowChoosesAsItsOwnTypeSays) {
  // A repeat shows as "aa" and a change as "ab". "Play" sounds both clips at each post and gives
  // "abab", so it changes without repeating; a sequence adds a at each post and gives "aaaa".
  const std::tuple<const char*, bool, bool> cases[] = {
      // {type, whether it repeats a clip, whether it changes}
      {"Play", false, true},
      {"PlayNext", false, true},
      {"PlayRandom", true, true},
      {"PlayRandomAvoidRepeat", false, true},
      {"PlayAllSequentially", true, false}};  // begins with the first clip each time
  for (const auto& [type, repeats, changes] : cases) {
    // The event bears the name of the type, but the top node's action is "Play" in each case, so
    // the choice is left to the DefaultPlayType below. Doubled braces are how fmt writes a single
    // one.
    AudioNode& top = Tree(fmt::format(R"({{ "AudioNode": {{ "NodeActions": {{ "{0}": "Play" }} }}, "children": [
      {{ "AudioNode": {{ "DefaultPlayType": "{0}" }}, "children": [
        {{ "AudioNode": {{ "AudioClipKey": "a" }} }}, {{ "AudioNode": {{ "AudioClipKey": "b" }} }} ] }} ] }})",
                                      type));
    const std::string heard = Heard(type, 40);
    EXPECT_EQ(heard.find("aa") != std::string::npos, repeats) << type << ": " << heard;
    EXPECT_EQ(heard.find("ab") != std::string::npos, changes) << type << ": " << heard;
    top.Object().Destroy();
    Step();
  }
}

TEST_F(AudioPlayerTest, ASequenceGoesOnByItselfAndLoops) {
  // Each child is one part of the sequence: the second has two clips that sound together, and the
  // one called "nothing" has to be passed over without a pause.
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "play": "PlayAllSequentially", "stop": "Stop" },
      "LoopBranch": true }, "children": [ { "AudioNode": { "AudioClipKey": "a" } },
      { "AudioNode": {}, "children": [ { "AudioNode": { "AudioClipKey": "b" } }, { "AudioNode": { "AudioClipKey": "c" } } ] },
      { "name": "nothing", "AudioNode": {} }, { "AudioNode": { "AudioClipKey": "d" } } ] })");
  const PostResult result = Core::PostEvent("play");
  std::string heard;
  // The samples lie 1.04 s apart, at 0.5, 1.54, 2.58, 3.62 and 4.66 s, so each falls well inside a
  // part of about a second. The fourth already belongs to the second round.
  for (int second = 0; second < 5; second++) {
    StepSeconds(0.5);
    heard += Playing(top) + " ";
    StepSeconds(0.54);
  }
  EXPECT_EQ(heard, "a bc d a bc ");
  StepSeconds(60, 0.1);
  // A minute of looping starts dozens of playbacks; the result must let go of those that have
  // ended, or it would grow as long as the loop runs.
  EXPECT_LE(result.GetLaunchedPlaybackInstances().size(), 4u) << "it keeps what it has played long ago";
  Core::PostEvent("stop");
  StepSeconds(3);
  EXPECT_EQ(Playing(top), "");
}

TEST_F(AudioPlayerTest, ASequenceGoesOnWhenABankGoesDuringADelay) {
  WriteAsset("Audio/Soundbanks/Other.json", R"({ "kind": "Soundbank", "AudioContents": ["b"] })");
  // The clips lie in different banks, so that a can be out of reach while b is ready.
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "play": "PlayAllSequentially" } }, "children": [
      { "AudioNode": { "AudioClipKey": "a", "Delay": 0.1 } },
      { "AudioNode": { "AudioClipKey": "b", "SoundbankName": "Other" } } ] })");
  Core::PostEvent("play");
  Core::UnLoadBank("Test");
  Core::LoadBank("Test", SoundbankLoading::Asynchronous);  // the bank is still loading when the clip is due
  // One frame of 0.2 s passes the delay of 0.1 s. The sequence must skip a and start b in that
  // same frame instead of waiting for the bank.
  Step(1, 0.2);
  EXPECT_EQ(Playing(top), "b");
}

TEST_F(AudioPlayerTest, ALoopWithNothingToPlayTriesAgainLater) {
  // With a probability of 0 and an empty sibling, a round of the loop starts nothing. It must
  // neither end the loop nor begin the next round at once, without end.
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "play": "Play" }, "LoopBranch": true },
    "children": [ { "name": "leaf", "AudioNode": { "AudioClipKey": "a", "Probability": 0 } }, { "AudioNode": {} } ] })");
  Core::PostEvent("play");
  StepSeconds(0.5);
  // The new value starts nothing by itself; the clip waits for the next try, which comes between
  // 0.5 and 1.1 s after the post.
  Node("leaf").SetParameterValueAndEnable(FloatParameter::Probability, 1, true);
  EXPECT_EQ(Playing(top), "");
  StepSeconds(0.6);
  EXPECT_EQ(Playing(top), "a");
  StepSeconds(5);
  EXPECT_EQ(Playing(top), "a");  // it plays once, whatever the rounds
}

TEST_F(AudioPlayerTest, CooldownsRefuseWhatComesTooSoon) {
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play", "blow": "Play" } }, "children": [
    { "name": "slow", "AudioNode": { "NodeActionCooldown": 2, "NodeActions": { "slow": "Play",
        "own": { "CooldownOverride": true, "Cooldown": 1 } }, "AudioClipKey": "a" } },
    { "AudioNode": { "AudioClipKey": "b", "LeafNodeCooldown": 20 } } ] })");
  EXPECT_EQ(Heard("slow", 3), "aa");  // the first, and the third, three seconds later
  EXPECT_EQ(ReportsOf(InfoType::CooldownBlockedAudioEvent), 1);
  // The posts come 1.5 s apart: more than the action's 1 s, but less than the node's 2 s, which
  // would have refused the second.
  EXPECT_EQ(Heard("own", 3), "aaa") << "that of the action counts, not that of its node";
  // The node's cooldown of 2 s holds for its own actions and doesn't stop "hit", which comes from
  // its parent. The 20 s of b cover the eleven later posts, the last of them at 16.5 s.
  EXPECT_EQ(Heard("hit", 12), "abaaaaaaaaaaa");  // all events share a clip's cooldown, which outlives its handle
  EXPECT_EQ(Playing(top), "");
}

TEST_F(AudioPlayerTest, LimitsRefuseTheNewestOrStopTheOldest) {
  // "PlayNext" begins with the second child, so four posts bring b, c, d and a. With two allowed,
  // "DiscardNewest" keeps b and c, while "DiscardOldest" drops b for d and c for a, leaving "da".
  // Sounds that fade out don't count against the limit itself but have one of their own: with one
  // allowed, d still fades while a plays, and with three, b, c and d do.
  struct {
    const char *name, *node, *action;
    const char* playing;  // after posts of "play" with clips a, b, c and d in turn
    // Counts posts that were refused as well as those stopped or fading to make room for a newer
    // one. A limit of 0 refuses all four, and -1 means no limit.
    int cancelled;
  } const cases[] = {
      {"newest", R"("MaxActionInstances": 2)", R"("InstanceLimitMode": "DiscardNewest")", "bc", 2},
      {"oldest", R"("MaxActionInstances": 2)", R"("InstanceLimitMode": "DiscardOldest")", "da", 2},
      {"fading", R"("MaxActionInstances": 1, "FadeOut": 5)", R"("MaxFadingInstancesForDiscard": 1)", "da", 3},
      {"several fading", R"("MaxActionInstances": 1, "FadeOut": 5)", R"("MaxFadingInstancesForDiscard": 3)", "bcda", 3},
      {"branch", R"("MaxBranchInstances": 3)", R"("InstanceLimitMode": "DiscardOldest")", "cda", 1},
      {"none at all", R"("MaxActionInstances": 0)", R"("InstanceLimitMode": "DiscardOldest")", "", 4},
      {"no limit", R"("MaxActionInstances": -1)", R"("InstanceLimitMode": "DiscardNewest")", "bcda", 0},
  };
  for (const auto& [name, node, action, playing, cancelled] : cases) {
    AudioNode& top = Tree(fmt::format(R"({{ "AudioNode": {{ {},
        "NodeActions": {{ "play": {{ "ExecutedAction": "PlayNext", {} }} }} }}, "children": [
        {{ "AudioNode": {{ "AudioClipKey": "a" }} }}, {{ "AudioNode": {{ "AudioClipKey": "b" }} }},
        {{ "AudioNode": {{ "AudioClipKey": "c" }} }}, {{ "AudioNode": {{ "AudioClipKey": "d" }} }} ] }})",
                                      node, action));
    std::vector<PostResult> results;
    for (int i = 0; i < 4; i++) {
      results.push_back(Core::PostEvent("play"));
      Step();
    }
    EXPECT_EQ(Playing(top), playing) << name;
    EXPECT_EQ(std::ranges::count_if(results, &PostResult::IsCancelled), cancelled) << name;
    // The cases share the event "play", so the old tree must be gone before the next post, or both
    // would answer.
    top.Object().Destroy();
    StepSeconds(1);
  }
  // Refused posts leave this report, replaced ones don't: two come from "newest" and four from
  // "none at all".
  EXPECT_EQ(ReportsOf(InfoType::NodeLimitBlockedAudioEvent), 6);
}

// Of two sounds that begin together, the one that ends first makes room for another.
TEST_F(AudioPlayerTest, ALimitCountsOnlyWhatStillPlaysBelowIt) {
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "both": "Play" } }, "children": [
    { "AudioNode": { "AudioClipKey": "a", "MaxBranchInstances": 1, "NodeActions": { "alone": "Play" } } },
    { "AudioNode": { "AudioClipKey": "b", "Delay": 0.5 } } ] })");
  // At 1.2 s a has ended while b, begun at 0.5 s, still plays, so the post itself is not over.
  // Counting it whole would refuse "alone". Further rounds show that the count returns to zero.
  for (int i = 0; i < 3; i++) {
    Core::PostEvent("both");
    StepSeconds(1.2);
    EXPECT_EQ(Playing(top), "b");
    Core::PostEvent("alone");
    EXPECT_EQ(Playing(top), "ba");
    StepSeconds(1.2);
  }
}

TEST_F(AudioPlayerTest, WhatCantBePlayedLeavesAReport) {
  // A node without a clip is no error in itself; "no key" sets AudioClipEnabled to ask for a clip
  // without naming one.
  Tree(R"({ "AudioNode": {}, "children": [
    { "AudioNode": { "NodeActions": { "no bank": "Play" }, "AudioClipKey": "a", "SoundbankName": "Nowhere" } },
    { "AudioNode": { "NodeActions": { "no clip": "Play" }, "AudioClipKey": "z" } },
    { "AudioNode": { "NodeActions": { "no key": "Play" }, "AudioClipEnabled": true } },
    { "AudioNode": { "NodeActions": { "no category": "Play" }, "AudioClipKey": "b", "Category": "Master" } } ] })");
  const std::pair<const char*, InfoType> cases[] = {{"no bank", InfoType::FailedToFindAudioClipHandle},
                                                    {"no clip", InfoType::FailedToFindAudioContent},
                                                    {"no key", InfoType::FailedToFindAudioClipKey},
                                                    {"no category", InfoType::AudioEventCategoryError}};
  engine::Log::Capture log;
  for (const auto& [event, report] : cases) {
    const PostResult result = Core::PostEvent(event);
    // The post was accepted and failed only at its clip, so it isn't cancelled, in contrast to one
    // refused by a cooldown or a limit.
    EXPECT_FALSE(result.IsCancelled()) << event;
    EXPECT_TRUE(result.GetLaunchedPlaybackInstances().empty()) << event;
    EXPECT_EQ(ReportsOf(report), 1) << event;
  }
}

TEST_F(AudioPlayerTest, NoMorePlaysThanThereAreVoices) {
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play" }, "AudioClipKey": "a" } })");
  // No frame passes between the posts, so none of the 256 voices can become free before the next
  // post.
  for (int i = 0; i < 256; i++) Core::PostEvent("hit");
  EXPECT_TRUE(Core::PostEvent("hit").IsCancelled());
  EXPECT_EQ(Playing(top).size(), 256u);
  Step();
  EXPECT_EQ(ReportsOf(InfoType::PlaybackUsedMaxVirtualVoices), 1);
}

// Otherwise the sound would count for ever, and a limit let nothing through any more.
TEST_F(AudioPlayerTest, AnErrorOfAListenerEndsNothing) {
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "play": { "ExecutedAction": "PlayAllSequentially",
      "InstanceLimitMode": "DiscardNewest" } }, "MaxActionInstances": 1 }, "children": [
    { "AudioNode": { "AudioClipKey": "a", "Delay": 0.1 } }, { "AudioNode": { "AudioClipKey": "b" } } ] })");
  engine::Log::Capture log;
  const PostResult result = Core::PostEvent("play");
  const auto fail = [](PlaybackInstance&) { throw engine::Error("a listener fails"); };
  // The delay of 0.1 s on the first clip leaves time to set the listeners before anything starts.
  // Both throw at the start and the end of each clip, and the sequence still has to reach b.
  result.PostedActions[0]->OnPlaybackStarted = result.PostedActions[0]->OnPlaybackEnded = fail;
  StepSeconds(0.5);
  EXPECT_EQ(Playing(top), "a");
  StepSeconds(1);
  EXPECT_EQ(Playing(top), "b");
  StepSeconds(1);
  EXPECT_EQ(Playing(top), "");
  EXPECT_TRUE(log.Contains("a listener fails"));
  // With a limit of one and "DiscardNewest", this post would be cancelled if the first still
  // counted.
  EXPECT_FALSE(Core::PostEvent("play").IsCancelled());
}

TEST_F(AudioPlayerTest, SteadyPlayAllocatesNothing) {
  // Five posts a frame against a limit of 4 and a short random cooldown bring in refusals as well
  // as starts. The name has 23 characters, too many for the inner buffer of the common std::string
  // kinds, so a temporary copy would show up as an allocation.
  Tree(
      R"({ "AudioNode": { "PitchRandomization": [0.9, 1.1], "MaxActionInstances": 4, "NodeActionCooldown": [0.03, 0.07],
      "NodeActions": { "a long name of an event": "PlayRandomAvoidRepeat" } },
    "children": [ { "AudioNode": { "AudioClipKey": "a" } }, { "AudioNode": { "AudioClipKey": "b" } } ] })");
  const auto play = [] {
    for (int i = 0; i < 100; i++) {
      for (int j = 0; j < 5; j++) Core::PostEvent("a long name of an event");
      Step();
    }
  };
  // The first run may allocate while storage grows to its working size; only the second, identical
  // one is measured.
  play();
  const long before = Allocations();
  play();
  EXPECT_EQ(Allocations(), before);
}

// ---- One playback

class PlaybackTest : public AudioPlayerTest {
 protected:
  // Built by the member's initializer, so it exists before the body of each test. The clip loops
  // and thus plays until something ends it. Volume 0.5 is the base of the numbers below; tests
  // that need it free of the "rush" input clear the modifiers first.
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "loop": "Play" }, "AudioClipKey": "a", "LoopClip": true,
      "Volume": 0.5, "ParameterModifiers": [ { "TriggerName": "rush", "TargetOnlyInstances": true } ] } })");
  // Throws, and so fails the test, if the post launched nothing. The playback follows the object
  // when one is given.
  std::shared_ptr<PlaybackInstance> Post(engine::SceneObject* go = nullptr) {
    return Core::PostEvent("loop", go).GetLaunchedPlaybackInstances().at(0);
  }
  // Reads what reaches the source, after node volume, playback volume, fades, inputs and muting
  // have been combined.
  static float VolumeOf(const PlaybackInstance& playback) { return playback.Emitter->Source().volume; }
};

TEST_F(PlaybackTest, FadesAndKnowsWhenItIsOver) {
  const auto playback = Post();
  int ended = 0;
  playback->OnPlaybackEnded = [&ended](PlaybackInstance&) { ended++; };
  AudioEmitter* const emitter = playback->Emitter;
  // Half of a one-second fade takes the volume from 0.5 to 0.25. Resuming with a time of 0 must
  // then restore it at once, without a frame in between.
  Core::Pause(*playback, 1);
  StepSeconds(0.5);
  EXPECT_NEAR(VolumeOf(*playback), 0.25, 0.01);
  Core::Resume(*playback, 0);
  EXPECT_EQ(VolumeOf(*playback), 0.5f);
  Core::Pause(*playback);
  // Three seconds without sound must not pass for an end: a paused playback keeps its emitter and
  // can be resumed.
  StepSeconds(3);
  EXPECT_TRUE(playback->HasPlayback());
  Core::Resume(*playback, 1);
  StepSeconds(0.5);
  EXPECT_NEAR(VolumeOf(*playback), 0.25, 0.01);
  // This stop begins in the middle of the fade-in. At 0.4 of its 0.5 s the playback is still
  // fading, so its listener must not have been called; at 0.6 s it has been, exactly once.
  Core::Stop(*playback, 0.5f);
  StepSeconds(0.4);
  EXPECT_EQ(emitter->GetState(), AudioEmitter::State::FadingToStop);
  EXPECT_EQ(ended, 0);
  StepSeconds(0.2);
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(playback->HasPlayback());

  const auto next = Post();  // uses the same emitter again
  EXPECT_EQ(next->Emitter, emitter);
  // The old handle outlives its sound while the emitter serves another one, so a call through it
  // must leave the new sound alone.
  Core::SetVolume(*playback, 0);
  EXPECT_EQ(VolumeOf(*next), 0.5f);
}

TEST_F(PlaybackTest, ADelayAndAFadeAreThoseOfAllThatAPostPlays) {
  AudioNode& all = Tree(R"({ "AudioNode": { "NodeActions": { "all": "Play" } }, "children": [
      { "AudioNode": { "AudioClipKey": "b" } }, { "AudioNode": { "AudioClipKey": "c" } } ] })");
  // The delay of 0.5 s comes first and the fade of 1 s starts after it, so at 1 s both clips are
  // halfway, at 0.5.
  Core::PostEvent("all", nullptr, 0.5f, 1);
  StepSeconds(0.4);
  EXPECT_EQ(Playing(all), "");
  StepSeconds(0.6);
  EXPECT_EQ(Playing(all), "bc");
  for (const auto& each : all.GetBranchPlaybackInstances()) {
    EXPECT_NEAR(VolumeOf(*each->PlaybackInstance), 0.5, 0.03);
  }
}

// While the game is in the background no sound plays or ends.
TEST_F(PlaybackTest, SoundsEndAfterACallAsBefore) {
  // The first round raises two returns without a leave, the second a leave and then a return.
  // After either, a stopped source must again count as an ended clip.
  for (const bool wasAway : {false, true}) {
    const auto playback = Post();
    for (const bool isAway : {wasAway, false}) engine::App::OnPause().Raise("test", isAway);
    playback->Emitter->Source().Stop();  // as if its clip had ended
    Step(2);
    EXPECT_FALSE(playback->HasPlayback()) << wasAway;
  }
}

TEST_F(PlaybackTest, ChangesOfNodesAreHeardAtOnce) {
  top.GetParameterModifiers().Clear();
  const auto one = Post(), other = Post();
  // The playback's own volume multiplies that of the node: 0.5 × 0.5 is 0.25, and once the node is
  // at 1 it is 0.5. No frame is stepped in this test, so each change must reach the source within
  // the call.
  Core::SetVolume(*one, 0.5f);
  EXPECT_EQ(VolumeOf(*one), 0.25f);
  top.SetParameterValueAndEnable(FloatParameter::Volume, 1, true);
  EXPECT_EQ(VolumeOf(*one), 0.5f);
  EXPECT_EQ(VolumeOf(*other), 1);
  // The filter has to be on before its delay is read, since the source holds an echo only while it
  // is. The node's 0.2 arrives there as 200.
  top.SetParameterValueAndEnable(BoolParameter::EchoFilter, true, true);
  top.SetParameterValueAndEnable(FloatParameter::EchoDelay, 0.2f, true);
  EXPECT_FLOAT_EQ(one->Emitter->Source().filters.echo->delay, 200);
  top.SetParameterEnabled(BoolParameter::EchoFilter, false, true);
  EXPECT_FALSE(one->Emitter->Source().filters.echo);
  Core::MuteSfx(true);
  EXPECT_EQ(VolumeOf(*other), 0);
  Core::MuteSfx(false);
  EXPECT_EQ(VolumeOf(*other), 1);
}

TEST_F(PlaybackTest, WhatChangesIsHeardAsIfTheSoundHadBegunWithIt) {
  AudioNode& node = Tree(R"({ "AudioNode": { "NodeActions": { "play": "Play" }, "AudioClipKey": "b", "LoopClip": true,
      "LowPassFilter": true, "HighPassFilter": true, "EchoFilter": true, "DistortionFilter": true,
      "ReverbFilter": true, "ChorusFilter": true } })");
  const auto post = [] { return Core::PostEvent("play").GetLaunchedPlaybackInstances().at(0); };
  const auto before = post();
  for (const auto& [name, number] : EnumInfoOf(FloatParameter()).Values()) {
    const auto parameter = static_cast<FloatParameter>(number);
    // Besides, a probability below 1 could refuse the post, and a fade-in would make the new sound
    // quieter than the old one.
    if (parameter == FloatParameter::Probability || parameter == FloatParameter::FadeIn) continue;  // of a start only
    const Range range = ParameterDefaults::Of(parameter).CommonRange;
    // Takes a value three tenths of the way up the range, as 3 for 0 to 10. The values stay set,
    // so each parameter is tried on top of those before it.
    node.SetParameterValueAndEnable(parameter, range.LowerBound * 0.7f + range.UpperBound * 0.3f, true);
    const auto after = post();
    // The old sound got the change while playing and the new one began with it; their sources must
    // come out the same.
    engine::Json settings[2];
    engine::WriteJson(before->Emitter->Source(), settings[0]);
    engine::WriteJson(after->Emitter->Source(), settings[1]);
    EXPECT_EQ(settings[0].ToText(), settings[1].ToText()) << name;
    EXPECT_EQ(before->Emitter->Source().filters, after->Emitter->Source().filters) << name;
    // Ended at once, so that just the first sound goes on to the next parameter.
    after->Stop(0);
  }
}

TEST_F(PlaybackTest, InputsMayBeForOneSoundOnly) {
  engine::SceneObject* const hero = engine::SceneObject::Make("hero");
  const auto followed = Post(hero), one = Post(), other = Post();
  Core::SetRealtimeParameterInput("rush", 0.5f, *one);
  Core::SetRealtimeParameterInput("rush", 0.2f, *hero);
  // A later input replaces the one before: 0.5 × 0.1 is 0.05, where piling them up would give
  // 0.01. The count of modifiers below must stay at one for the same reason.
  Core::SetRealtimeParameterInput("rush", 0.1f, *hero);
  EXPECT_FLOAT_EQ(VolumeOf(*followed), 0.05f);
  EXPECT_FLOAT_EQ(VolumeOf(*one), 0.25f);
  EXPECT_FLOAT_EQ(VolumeOf(*other), 0.5f);
  EXPECT_EQ(followed->Emitter->Node().GetParameterModifiers().Count(), 1);
  // An input without a target also reaches the sound that had none of its own.
  Core::SetRealtimeParameterInput("rush", 0);
  EXPECT_EQ(VolumeOf(*other), 0);
}

TEST_F(PlaybackTest, OneInputMovesAllThatListensOnEachSound) {
  top.GetParameterModifiers().Clear();
  Tree(
      R"({ "AudioNode": { "NodeActions": { "engine": "Play" }, "AudioClipKey": "b", "LoopClip": true, "ParameterModifiers": [
      { "TriggerName": "speed", "TargetOnlyInstances": true, "InitialInputValue": 1 },
      { "TriggerName": "speed", "TargetOnlyInstances": true, "InitialInputValue": 1, "ParameterToModify": "Pitch" } ] } })");
  const auto playback = Core::PostEvent("engine").GetLaunchedPlaybackInstances().at(0);
  const engine::AudioSource& source = playback->Emitter->Source();
  // The first glide runs from 1 to 0.6 and passes 0.8 halfway; the second starts at 0.6, not at
  // the initial 1, and passes 0.4 on its way to 0.2.
  for (const auto& [input, halfWay] : {std::pair(0.6f, 0.8f), {0.2f, 0.4f}}) {  // from where the source is
    Core::SetRealtimeParameterInput("speed", input, *playback, 1);
    StepSeconds(0.5);
    EXPECT_NEAR(source.volume, halfWay, 0.01f);
    EXPECT_NEAR(source.pitch, halfWay, 0.01f);
    StepSeconds(0.6);
    EXPECT_FLOAT_EQ(source.volume, input);
  }
}

TEST_F(PlaybackTest, WhoHearsOfItsStartMayEndIt) {
  // The delay lets the listener be set before the start that it is to hear of.
  top.SetParameterValueAndEnable(RangeParameter::Delay, Range(0.1f, 0.1f), true);
  const PostResult result = Core::PostEvent("loop");
  // Stops the sound and unloads its bank while the player is still in the middle of starting it;
  // afterwards no emitter may be left active.
  result.PostedActions[0]->OnPlaybackStarted = [](PlaybackInstance& each) {
    Core::Stop(each);
    Core::UnLoadBank("Test");
  };
  StepSeconds(0.3);
  EXPECT_EQ(Playing(top), "");
  EXPECT_EQ(AudioPlayer::ActiveEmitterCount(), 0);
}

TEST_F(PlaybackTest, FollowsItsObjectAndEndsWithIt) {
  engine::SceneObject* const hero = engine::SceneObject::Make("hero");
  const auto mortal = Post(hero);
  top.SetParameterValueAndEnable(BoolParameter::Indestructible, true, true);
  const auto immortal = Post(hero);
  // The node's flag goes off again and the emitter's own is set by hand, so the second sound
  // survives by its emitter and later posts don't inherit the flag.
  top.SetParameterEnabled(BoolParameter::Indestructible, false, true);
  immortal->Emitter->IsIndestructible = true;
  hero->SetPosition({3, 4, 0});
  Step();
  EXPECT_EQ(mortal->Emitter->Object().Position(), engine::Vec3(3, 4, 0));
  engine::SceneObject* const hidden = engine::SceneObject::Make("hidden");  // as an enemy that has just fallen
  hidden->SetActive(false);
  const auto last = Post(hidden);
  for (engine::SceneObject* each : {hero, hidden}) each->Destroy();
  // The sound on the active hero ends with it. The one posted on an object already inactive isn't
  // ended by that object's destruction, and the indestructible one stays where the hero last was.
  Step(2);
  EXPECT_TRUE(last->HasPlayback());
  EXPECT_FALSE(mortal->HasPlayback());
  EXPECT_TRUE(immortal->HasPlayback());
  EXPECT_EQ(immortal->Emitter->Object().Position(), engine::Vec3(3, 4, 0));
}

// The fades run at 5 frames a second.
TEST_F(PlaybackTest, SmoothFadesDontWaitForFrames) {
  // From here on the test asks for the samples itself, so each frame can be matched with the exact
  // stretch of sound that belongs to it.
  engine::Audio::DriveByHand();
  top.GetParameterModifiers().Clear();
  top.SetParameterValueAndEnable(FloatParameter::FadeIn, 1, true);
  for (const bool isSmooth : {false, true}) {
    top.SetParameterValueAndEnable(BoolParameter::SmoothFading, isSmooth, true);
    const auto playback = Post();
    std::vector<float> heard;
    for (int frame = 0; frame < 6; frame++) {
      Step(1, 0.2);
      // Two channels of 9600 samples make 0.2 s at 48 kHz, the length of the frame. A stride of
      // 960 values is 480 samples of one channel, or 10 ms.
      std::vector<float> block(2 * 9600);
      engine::Audio::Render(block.data(), 9600);
      for (size_t i = 0; i < block.size(); i += 960) heard.push_back(block[i]);  // every 10 ms
    }
    float largestStep = 0;
    for (size_t i = 1; i < heard.size(); i++) largestStep = std::max(largestStep, heard[i] - heard[i - 1]);
    // The fade rises to 0.25 within a second. Moved once a frame it jumps by about 0.05, moved
    // smoothly by about 0.0025 in 10 ms, and 0.01 lies between the two.
    EXPECT_EQ(largestStep < 0.01f, isSmooth) << largestStep;
    EXPECT_NEAR(heard.back(), 0.25f, 0.01f);
    playback->Stop(0);
    Step();
  }
}

// All emitters are children of the banks' manager: only an event posted there ends them.
TEST_F(AudioPlayerTest, WhoHoldsTheEmittersCanSilenceABranch) {
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play", "hush": "StopSpecific" }, "FadeOut": 0.5 },
      "children": [ { "AudioNode": { "AudioClipKey": "a" } }, { "AudioNode": { "AudioClipKey": "b" } } ] })");
  engine::SceneObject* const somebody = engine::SceneObject::Make("somebody");
  const auto play = [&] {
    Core::PostEvent("hit", somebody);
    // The sounds were posted on this very object, and still "StopSpecific" leaves them alone,
    // because their emitters are not below it.
    Core::PostEvent("hush", somebody, {}, 0);
    Step(2);
    EXPECT_EQ(Playing(top), "ab");
  };
  play();
  // The fade of 0 overrides the nodes' FadeOut of 0.5 s, so two frames are enough for silence.
  Core::PostEvent("hush", &banks->Object(), {}, 0);
  Step(2);
  EXPECT_EQ(Playing(top), "");
  play();
  Core::PostEvent("hush", &banks->Object());  // the sounds fade as their nodes say
  // With no time given the fade of 0.5 s applies: at 0.3 s both clips still sound, at 0.6 s they
  // are gone, well before their own end.
  StepSeconds(0.3);
  EXPECT_EQ(Playing(top), "ab");
  StepSeconds(0.3);
  EXPECT_EQ(Playing(top), "");
}
