/*
 * Holds the one sound state of the program and decides what lets its time pass: the device's
 * thread, the game's frames, or calls of Render. Sources put themselves on the playing list.
 * Collect asks each of them for its present settings and then has the mixer take over what was
 * gathered. HandOver does this once a frame after measuring distances, while BeginFrame and Render
 * do it before they move time on. Groups get their mixer numbers at first use through IndexOf, and
 * snapshots and exposed volumes reach the mixer by those numbers.
 */
#include "engine/audio/Audio.h"

#include <algorithm>
#include <map>
#include <vector>

#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Static.h"

namespace engine {
namespace {

struct State {
  Mixer mixer;
  AudioDevice device;  // closed before the mixer goes
  bool wantsDevice = false, isHalted = false;
  Audio::Driver driver = Audio::Driver::Frames;
  double unspent = 0;  // parts of a frame of sound, when frames of the game drive it
  float frameSeconds = 0;
  std::vector<AudioSource*> playing;
  std::vector<const AudioListener*> listeners;
  // Entry 0 is the null group and stands for the mixer's main group. Entries are only appended, so
  // a number once given stays valid.
  std::vector<std::shared_ptr<const AudioMixerGroup>> groups{nullptr};  // by the group's number in the mixer
  std::map<std::string, float, std::less<>> exposed;
  std::shared_ptr<const AudioMixerSnapshot> snapshot;
  RandomGenerator chance{1};
};
Static<State> state;
static_assert(Audio::kSampleRate == Mixer::kRate && Audio::kRealVoices == Mixer::kRealVoices &&
              Audio::kVirtualVoices == Mixer::kVoices);

// Multiplies the snapshot's volume by the group's own: 0.4 in the snapshot and 1.4 in the group
// give 0.56. A group that the snapshot doesn't name gets the defaults of Level.
void SetLevel(int index, float seconds) {
  const std::shared_ptr<const AudioMixerGroup>& group = state->groups[static_cast<size_t>(index)];
  AudioMixerSnapshot::Level level;
  if (state->snapshot) {
    for (const AudioMixerSnapshot::Level& each : state->snapshot->levels) {
      if (each.group == group) level = each;
    }
  }
  state->mixer.SetLevel(index, level.volume * (group ? group->volume : 1), level.lowPass, seconds);
}

}  // namespace

void Audio::OpenDevice() {
  // Set even if opening fails, so that RenewDevice tries again when a device comes.
  state->wantsDevice = true;
  if (state->device.Open(state->mixer)) state->driver = Driver::Device;
}

void Audio::CloseDevice() {
  state->wantsDevice = false;
  state->device.Close();
  // Driver::Hand stays as it is; only a lost device gives time back to the frames.
  if (state->driver == Driver::Device) state->driver = Driver::Frames;
}

void Audio::RenewDevice() {
  if (!state->wantsDevice || state->device.IsWorking()) return;
  // Only after a loss: closing makes SDL report all devices again, even one that can't be opened.
  if (state->device.IsOpen()) CloseDevice();
  OpenDevice();
  // A newly opened device starts running, so a halt that was asked for earlier has to be repeated.
  state->device.SetHalted(state->isHalted);
}

void Audio::SetHalted(bool value) {
  state->isHalted = value;
  state->device.SetHalted(value);
}
Audio::Driver Audio::GetDriver() { return state->driver; }

void Audio::DriveByHand() {
  CloseDevice();
  state->driver = Driver::Hand;
}

void Audio::Render(float* out, int frames) {
  // Takes over the latest settings first, so that they already count in the frames rendered here.
  Collect();
  state->mixer.Render(out, frames);
}

double Audio::DspTime() { return static_cast<double>(state->mixer.Frames()) / Mixer::kRate; }

void Audio::TransitionTo(std::shared_ptr<const AudioMixerSnapshot> snapshot, float seconds) {
  // Groups that nobody has used yet begin with the snapshot's values.
  if (snapshot) {
    for (const AudioMixerSnapshot::Level& each : snapshot->levels) IndexOf(each.group);
  }
  state->snapshot = std::move(snapshot);
  // Goes through all groups, not just those named: one that only the previous snapshot changed has
  // to return to its defaults.
  for (int i = 0; i < static_cast<int>(state->groups.size()); i++) SetLevel(i, seconds);
}

void Audio::SetExposedVolume(std::string_view name, float factor) {
  // Remembered by name, since IndexOf applies it to groups that are registered later.
  state->exposed.insert_or_assign(std::string(name), factor);
  // Starts at 1 because entry 0 is null and has no name to compare.
  for (size_t i = 1; i < state->groups.size(); i++) {
    if (state->groups[i]->exposedVolume == name) state->mixer.SetExposedVolume(static_cast<int>(i), factor);
  }
}

// Finds a group's number or registers it, parents first: if neither is known yet, the parent gets
// 1 and the child 2. The recursion ends at the null group, which is always found at 0. When the
// table is full, the group isn't added and its sounds go by the number of its parent.
int Audio::IndexOf(const std::shared_ptr<const AudioMixerGroup>& group) {
  std::vector<std::shared_ptr<const AudioMixerGroup>>& groups = state->groups;
  const auto found = std::find(groups.begin(), groups.end(), group);
  if (found != groups.end()) return static_cast<int>(found - groups.begin());
  const int parent = IndexOf(group->parent);
  if (groups.size() == Mixer::kGroups) {
    Log::Error("there are more than {} groups of sounds", Mixer::kGroups - 1);
    return parent;
  }
  const int index = static_cast<int>(groups.size());
  groups.push_back(group);
  state->mixer.AddGroup(index, parent);
  SetLevel(index, 0);
  const auto exposed = state->exposed.find(group->exposedVolume);
  if (exposed != state->exposed.end()) state->mixer.SetExposedVolume(index, exposed->second);
  return index;
}

void Audio::BeginFrame(double realDelta) {
  // Kept whatever the driver is, because HandOver needs it to turn distances into speeds.
  state->frameSeconds = static_cast<float>(realDelta);
  if (state->driver != Driver::Frames) return;
  Collect();
  constexpr double kLongest = 86400;  // seconds; a clock that jumps must not leave the range of positions
  // The longest step makes 86,400 * 48,000 = 4,147,200,000 frames, too many for 32 bits, hence the
  // int64_t below.
  state->unspent += std::min(realDelta, kLongest) * Mixer::kRate;
  const auto frames = static_cast<int64_t>(state->unspent);
  // Carries the fraction over, so that rounding doesn't add up: 0.0167 s are 801.6 frames, of
  // which 801 pass now and 0.6 counts in the next frame.
  state->unspent -= static_cast<double>(frames);
  state->mixer.Skip(frames);
}

void Audio::HandOver() {
  // Must come before Collect, whose settings use the speed measured here for the Doppler effect.
  for (AudioSource* source : state->playing) source->Measure(state->frameSeconds);
  Collect();
}

void Audio::Collect() {
  // Step must not call Add or Remove, since the list is being changed here; it reports the end of
  // a sound by returning false instead.
  std::erase_if(state->playing, [](AudioSource* source) { return !source->Step(); });
  state->mixer.HandOver();
}

Mixer& Audio::GetMixer() { return state->mixer; }
RandomGenerator& Audio::Chance() { return state->chance; }
const SceneObject* Audio::Ears() { return state->listeners.empty() ? nullptr : &state->listeners.back()->Object(); }

void Audio::Add(AudioSource* source) {
  // A source that starts again or jumps within its clip is added anew while still listed; a second
  // entry would have it stepped twice.
  if (std::find(state->playing.begin(), state->playing.end(), source) == state->playing.end()) {
    state->playing.push_back(source);
  }
}
void Audio::Remove(AudioSource* source) { std::erase(state->playing, source); }
void Audio::Add(const AudioListener* listener) { state->listeners.push_back(listener); }
void Audio::Remove(const AudioListener* listener) { std::erase(state->listeners, listener); }

}  // namespace engine
