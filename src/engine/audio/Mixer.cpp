/*
 * Mixes many sounds into one stereo stream, with the work split between two sides. The main thread
 * keeps a Place for each sound and collects orders, which reach the mixer only with HandOver.
 * Render takes them, chooses which sounds are heard, adds each to the bus of its group, adds the
 * groups into their parents down to group 0, and sends that through the limiter. A Place and a
 * Sound with the same index belong together; through the Place the mixer reports back position,
 * end and release. Sounds that aren't heard still move on, so they can return at the right spot.
 */
#include "engine/audio/Mixer.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace engine {
namespace {

constexpr int kPoint = 32;  // positions have so many bits behind the point
constexpr int64_t kOne = int64_t{1} << kPoint;
constexpr float kUnheard = 1e-5f;

float Loudness(float value) { return Between(value, 0, 1000); }
int ToFrames(float seconds) { return static_cast<int>(Between(seconds, 0, 3600) * Mixer::kRate); }

// The next frames of a clip, as two channels. A loop's end is followed by its beginning, anything else's by silence.
void Read(const AudioClip& clip, int64_t position, int64_t step, bool loops, std::span<float> stereo) {
  constexpr float kScale = 1.0f / 32768;
  const int16_t* const samples = clip.Samples();
  const int64_t frames = clip.Frames(), channels = clip.Channels(), right = channels - 1;
  int64_t at = position >> kPoint;
  // On a whole frame and with a step of exactly one, nothing lies between two samples and copying
  // is enough. A negative position, as Scatter sets it, gives silence.
  if (step == kOne && (position & (kOne - 1)) == 0) {
    for (size_t i = 0; i < stereo.size(); i += 2, at++) {
      if (at >= frames && loops) at %= frames;
      const bool isInside = at >= 0 && at < frames;
      stereo[i] = isInside ? kScale * static_cast<float>(samples[at * channels]) : 0;
      stereo[i + 1] = isInside ? kScale * static_cast<float>(samples[at * channels + right]) : 0;
    }
    return;
  }
  const auto sampleAt = [&](int64_t frame, int64_t side) {
    if (frame < 0 || frame >= frames) {
      if (!loops) return 0.0f;
      // The remainder keeps the sign, so the length is added: frame -1 of 100 becomes 99.
      frame = (frame % frames + frames) % frames;
    }
    return kScale * static_cast<float>(samples[frame * channels + side]);
  };
  for (size_t i = 0; i < stereo.size(); i += 2, position += step) {
    at = position >> kPoint;
    const float t = static_cast<float>(position & (kOne - 1)) / static_cast<float>(kOne);
    for (int64_t side = 0; side <= right; side++) {  // a smooth curve through the four around it
      // The curve meets b at t = 0 and c at t = 1. For the samples 0, 1, 2, 3 and t = 0.5 it gives
      // 1 + 0.25 * 2 = 1.5.
      const float a = sampleAt(at - 1, side), b = sampleAt(at, side), c = sampleAt(at + 1, side),
                  d = sampleAt(at + 2, side);
      stereo[i + static_cast<size_t>(side)] =
          b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
    }
    if (right == 0) stereo[i + 1] = stereo[i];
  }
}

}  // namespace

// candidates gets at most one entry for each place, so ChooseHeard doesn't allocate while
// rendering.
Mixer::Mixer() : sounds(kPlaces), groups(kGroups) { candidates.reserve(kPlaces); }

// ---- The main thread

Mixer::Place* Mixer::Find(Voice voice) {
  // A voice is valid only while its number matches: once the place is used again, older voices
  // find nothing. A stopped sound is gone for its owner at once, although it may still be fading.
  if (voice.place < 0) return nullptr;
  Place& place = places[static_cast<size_t>(voice.place)];
  return place.number == voice.number && !place.isStopped ? &place : nullptr;
}

// Ends the least important sound when there are too many. False when the new one matters even less.
bool Mixer::MakeRoom(int priority) {
  int playing = 0;
  Place* least = nullptr;
  // A lower priority number matters more, hence the minus: least becomes the sound with the
  // highest number, among those the quietest, then the oldest.
  const auto rank = [](const Place& place) {
    return std::tuple(-place.settings.priority, std::max(place.settings.left, place.settings.right), place.number);
  };
  for (Place& place : places) {
    if (place.isStopped || place.isOver) continue;
    playing++;
    if (!least || rank(place) < rank(*least)) least = &place;
  }
  if (playing < kVoices) return true;
  // Equal priority is enough to replace: against a least of 3, a new 3 gets in and a 5 doesn't.
  if (least->settings.priority < priority) return false;
  Stop({static_cast<int>(least - places.data()), least->number});
  return true;
}

Voice Mixer::Start(std::shared_ptr<const AudioClip> clip, int64_t fromFrame, const VoiceSettings& settings) {
  if (!clip || clip->Frames() == 0 || !MakeRoom(settings.priority)) return {};
  // A stopped sound holds its place until the mixer has faded it out and called Free, so there may
  // be no free place even after MakeRoom.
  const auto place = std::find_if(places.begin(), places.end(), [](const Place& each) { return each.isFree.load(); });
  if (place == places.end()) return {};
  place->number = ++lastNumber;
  place->memory = settings.filters.HaveMemory() ? MakeFilterMemory() : nullptr;
  place->settings = settings;
  place->isStopped = place->isOver = place->isFree = false;
  place->position = fromFrame << kPoint;
  const int index = static_cast<int>(place - places.begin());
  // The order carries bare pointers. The place owns the clip and the memory and keeps them until
  // HandOver sees isFree, so the mixer needn't free them.
  orders.push_back({.kind = Kind::Start,
                    .index = index,
                    .clip = clip.get(),
                    .position = fromFrame << kPoint,
                    .memory = place->memory.get(),
                    .settings = settings});
  place->clip = std::move(clip);
  return {index, place->number};
}

void Mixer::Change(Voice voice, const VoiceSettings& settings) {
  Place* const place = Find(voice);
  if (!place || place->isOver || place->settings == settings) return;
  place->settings = settings;
  // Once made, the memory stays until the place is free, since removed filters still fade out with
  // it.
  if (settings.filters.HaveMemory() && !place->memory) place->memory = MakeFilterMemory();
  orders.push_back({.kind = Kind::Change, .index = voice.place, .memory = place->memory.get(), .settings = settings});
}

void Mixer::Send(Kind kind, Voice voice) {
  if (Find(voice)) orders.push_back({.kind = kind, .index = voice.place});
}
void Mixer::Pause(Voice voice) { Send(Kind::Pause, voice); }
void Mixer::Resume(Voice voice) { Send(Kind::Resume, voice); }
void Mixer::Stop(Voice voice) {
  Place* const place = Find(voice);
  if (!place) return;
  if (!place->isOver) Send(Kind::Stop, voice);  // an echo outlasts the end of its clip
  // Comes after Send, because Find no longer returns a stopped place.
  place->isStopped = true;
}

bool Mixer::IsOver(Voice voice) const {
  const Place* const place = Find(voice);
  return !place || place->isOver;
}

double Mixer::Position(Voice voice) const {
  const Place* const place = Find(voice);
  return place ? std::max(0.0, static_cast<double>(place->position) / static_cast<double>(kOne)) : 0;
}

void Mixer::AddGroup(int group, int parent) {
  orders.push_back({.kind = Kind::Group, .index = group, .parent = parent});
}
void Mixer::SetExposedVolume(int group, float volume) {
  orders.push_back({.kind = Kind::Exposed, .index = group, .volume = volume});
}
void Mixer::SetLevel(int group, float volume, float lowPass, float seconds) {
  orders.push_back({.kind = Kind::Level, .index = group, .volume = volume, .lowPass = lowPass, .seconds = seconds});
}

void Mixer::HandOver() {
  // Places the mixer has freed are emptied here, so that clips and memories are let go outside of
  // rendering.
  for (Place& place : places) {
    if (!place.isFree || !place.clip) continue;
    place.clip->Release();
    place.clip = nullptr;
    place.memory = nullptr;
  }
  if (orders.empty()) return;
  {
    const std::scoped_lock lock(mutex);
    handedOver.insert(handedOver.end(), orders.begin(), orders.end());
  }
  orders.clear();
}

// ---- For whoever drives the mixer: the sound device, the frame loop or a test

void Mixer::TakeOrders() {
  {
    const std::unique_lock lock(mutex, std::try_to_lock);
    if (!lock) return;  // doesn't wait for the game: the next block takes all orders together
    taken.swap(handedOver);
  }
  for (const Order& order : taken) Take(order);
  Scatter();
  taken.clear();
  // Comes last, so that levels which arrive together with their group apply at once instead of
  // gliding.
  for (Group& group : groups) group.isNew = false;
}

void Mixer::Take(const Order& order) {
  const auto index = static_cast<size_t>(order.index);
  // Relies on Kind listing the orders for groups after those for sounds. The index means one or
  // the other, and the reference that isn't needed points at element 0.
  const bool isForGroup = order.kind >= Kind::Group;
  Group& group = groups[isForGroup ? index : 0];
  Sound& sound = sounds[isForGroup ? 0 : index];
  // The sound may have ended since the main thread last looked.
  if (!isForGroup && order.kind != Kind::Start && !sound.clip) return;
  switch (order.kind) {
    case Kind::Start:
      sound = {};
      sound.clip = order.clip;
      sound.start = ++lastStart;
      sound.position = order.position;
      return Apply(order, sound);
    case Kind::Change:
      return Apply(order, sound);
    case Kind::Pause:
      if (sound.isAtEnd) return;
      // The sound moves on while it fades out; Resume goes back to this position.
      sound.pausedAt = sound.position;
      sound.state = Sound::State::Paused;
      return;
    case Kind::Resume:
      if (sound.state != Sound::State::Paused) return;
      sound.position = sound.pausedAt;
      sound.state = Sound::State::Playing;
      return;
    case Kind::Stop:
      sound.state = Sound::State::Stopping;
      return;
    case Kind::Group:
      group.parent = order.parent;
      group.isNew = true;
      return;
    case Kind::Exposed:
      return group.exposed.To(Loudness(order.volume), group.isNew ? 0 : kBlock);
    case Kind::Level: {
      const int frames = group.isNew ? 0 : std::max(ToFrames(order.seconds), kBlock);
      group.level.To(Loudness(order.volume), frames);
      return group.lowPass.To(AudioFilters::Cutoff{.frequency = order.lowPass}, frames);
    }
  }
}

// The hits of a horde begin with the frames of the game, and would buzz at their rate: while they follow each other
// closely, those of a frame begin together a little later, each time by another span.
void Mixer::Scatter() {
  if (taken.empty()) return;
  const int64_t frame = std::clamp<int64_t>(rendered - std::exchange(lastOrders, rendered), kRate / 60, kRate / 20);
  // A simple pseudo-random sequence. The upper bits are used, because the lowest ones repeat after
  // a few rounds.
  chance = chance * 1664525 + 1013904223;
  const int64_t delay = rendered - lastOrdinary < kRate / 10 ? (chance >> 16) % frame : 0;
  for (const Order& order : taken) {
    if (order.kind != Kind::Start) continue;
    Sound& sound = sounds[static_cast<size_t>(order.index)];
    if (sound.loops || sound.position != 0 || sound.priority < kOrdinary) continue;
    // Positions below zero read as silence. With a step of half a frame and a delay of 100 frames
    // the sound starts at -50 and reaches the clip's first frame after exactly 100 frames.
    sound.position = -sound.step * delay;
    lastOrdinary = rendered;
  }
}

void Mixer::Apply(const Order& order, Sound& sound) {
  const VoiceSettings& to = order.settings;
  // What nobody hears may jump; everything else glides for at least a block, or it would click.
  const bool isUnheard = sound.isNew || sound.presence.IsZero();
  const int frames = isUnheard ? 0 : std::max(ToFrames(to.followSeconds), kBlock);
  sound.left.To(Loudness(to.left), frames);
  sound.right.To(Loudness(to.right), frames);
  // The number tells a new fade from the one already known, so changing other settings doesn't
  // start it again.
  if (sound.isNew || to.fade.number != sound.fadeNumber) {
    sound.fade = isUnheard ? Loudness(to.fade.from) : sound.fade.value;  // a fade that still runs ends here
    sound.fade.To(Loudness(to.fade.to), std::max(ToFrames(to.fade.seconds), isUnheard ? 0 : kBlock));
    sound.fadeNumber = to.fade.number;
  }
  const double speed = static_cast<double>(Between(to.speed, 0, 1000)) * sound.clip->Rate() / kRate;
  // A clip with half the mixer's rate moves half a frame at a time at speed 1: kOne / 2.
  sound.step = std::llround(speed * static_cast<double>(kOne));
  sound.loops = to.loops;
  sound.priority = to.priority;
  sound.group = to.group;
  sound.hasFilters = sound.hasFilters || !(to.filters == AudioFilters());
  if (sound.hasFilters) sound.filters.To(to.filters, order.memory, isUnheard ? 0 : kBlock);
  sound.tail = to.filters.TailFrames();
}

void Mixer::Render(float* out, int frames) {
  if (isHalted && whole.IsZero()) {
    std::fill(out, out + 2 * frames, 0.0f);
    isSilent = true;
    return;
  }
  isSilent = false;
  whole.To(isHalted ? 0 : 1, kCut);
  TakeOrders();
  while (frames >= kStep) {
    // Takes whole steps only: if a step had 64 frames, then of 200 at most 192 would be rendered,
    // and the last 8 would be filled with silence below.
    const int block = std::min(frames - frames % kStep, kBlock);
    RenderBlock(out, block);
    out += 2 * block;
    frames -= block;
  }
  std::fill(out, out + 2 * frames, 0.0f);
  Report();
}

void Mixer::RenderBlock(float* out, int frames) {
  ChooseHeard();
  // MixGroups empties the other buses after adding them to their parents, but leaves this one
  // filled for the output.
  groups[0].bus.fill(0);
  for (Sound& sound : sounds) {
    if (!sound.clip) continue;
    if (sound.isHeard) {
      Mix(sound, frames);
    } else {
      Pass(sound, frames);
    }
  }
  MixGroups(frames);
  for (int at = 0; at < frames; at += kStep) {
    const std::span<float> step(&groups[0].bus[static_cast<size_t>(2 * at)], 2 * kStep);
    limiter.Process(step);
    const float from = whole.value, slope = (whole.Advance(kStep) - from) / kStep;
    for (size_t i = 0; i < step.size(); i++) {
      out[static_cast<size_t>(2 * at) + i] = step[i] * (from + slope * static_cast<float>(i / 2));
    }
  }
  rendered += frames;
}

// By importance, then loudness, then age: a new sound answers what the player just did.
void Mixer::ChooseHeard() {
  for (size_t i = 0; i < groups.size(); i++) {
    Group& group = groups[i];
    // Uses the parent's loudness from this same round, so a parent must have a lower index than
    // its children.
    const float parent = i == 0 ? 1 : groups[static_cast<size_t>(group.parent)].loudness;
    group.loudness =
        parent * std::max(group.exposed.value, group.exposed.target) * std::max(group.level.value, group.level.target);
  }
  candidates.clear();
  for (Sound& sound : sounds) {
    if (!sound.clip) continue;
    // The larger of value and target counts, so a sound that is just starting to fade in isn't
    // taken for silent.
    sound.loudness = std::max({sound.left.value, sound.left.target, sound.right.value, sound.right.target}) *
                     std::max(sound.fade.value, sound.fade.target) * groups[static_cast<size_t>(sound.group)].loudness;
    const bool canBeHeard = sound.loudness > kUnheard;
    if (canBeHeard && sound.state == Sound::State::Playing) {
      candidates.push_back(&sound);
    } else {
      sound.presence.To(0, canBeHeard ? kCut : 0);
    }
  }
  if (candidates.size() > kRealVoices) {
    const auto matters = [](const Sound* a, const Sound* b) {
      return std::tuple(a->priority, b->loudness, b->start) < std::tuple(b->priority, a->loudness, a->start);
    };
    std::nth_element(candidates.begin(), candidates.begin() + kRealVoices, candidates.end(), matters);
    for (size_t i = kRealVoices; i < candidates.size(); i++) candidates[i]->presence.To(0, kCut);
    candidates.resize(kRealVoices);
  }
  for (Sound* sound : candidates) {
    sound->presence.To(1, sound->isNew && sound->position <= 0 ? 0 : kCut);  // a first stroke keeps its force
  }
  for (Sound& sound : sounds) {
    // A sound that lost its turn is still mixed until its presence has faded to zero.
    sound.isHeard = sound.clip && !sound.presence.IsZero();
    sound.isNew = false;
  }
}

void Mixer::Group::Skip(int frames) {
  exposed.Advance(frames);
  level.Advance(frames);
  lowPass.Skip(frames);
}

void Mixer::Mix(Sound& sound, int frames) {
  Group& group = groups[static_cast<size_t>(sound.group)];
  group.isUsed = true;
  for (int at = 0; at < frames; at += kStep) {
    float stereo[2 * kStep];
    // After its end a sound gives silence, even if a change has made it loop since, and the
    // filters turn that silence into their tail.
    Read(*sound.clip, sound.position, sound.step, sound.loops && !sound.isAtEnd, stereo);
    if (sound.hasFilters) sound.filters.Process(stereo);
    // The gains are multiplied at both ends of the step, with a straight line between: if left
    // stays at 0.8 and presence falls from 1 to 0.5, the result goes from 0.8 to 0.4.
    const float before = sound.fade.value * sound.presence.value;
    const float left = sound.left.value * before, right = sound.right.value * before;
    const float after = sound.fade.Advance(kStep) * sound.presence.Advance(kStep);
    const float leftSlope = (sound.left.Advance(kStep) * after - left) / kStep;
    const float rightSlope = (sound.right.Advance(kStep) * after - right) / kStep;
    float* const bus = &group.bus[static_cast<size_t>(2 * at)];
    for (int i = 0; i < kStep; i++) {
      bus[2 * i] += stereo[2 * i] * (left + leftSlope * static_cast<float>(i));
      bus[2 * i + 1] += stereo[2 * i + 1] * (right + rightSlope * static_cast<float>(i));
    }
    Advance(sound, kStep);
    if (!sound.clip) return;
  }
}

void Mixer::MixGroups(int frames) {
  // Runs backwards, so that a group has received all its children before it is added to its own
  // parent.
  for (size_t index = groups.size(); index-- > 0;) {
    Group& group = groups[index];
    Group& parent = groups[static_cast<size_t>(group.parent)];
    if (!group.isUsed && index > 0) {
      group.Skip(frames);
      continue;
    }
    for (int at = 0; at < frames; at += kStep) {
      const std::span<float> step(&group.bus[static_cast<size_t>(2 * at)], 2 * kStep);
      group.lowPass.Process(step);
      const float from = group.exposed.value * group.level.value;
      const float slope = (group.exposed.Advance(kStep) * group.level.Advance(kStep) - from) / kStep;
      for (size_t i = 0; i < step.size(); i++) step[i] *= from + slope * static_cast<float>(i / 2);
    }
    if (index == 0) return;
    for (size_t i = 0; i < static_cast<size_t>(2 * frames); i++) parent.bus[i] += group.bus[i];
    group.bus.fill(0);
    group.isUsed = false;
    parent.isUsed = true;
  }
}

// Moves a sound on that nobody hears.
void Mixer::Pass(Sound& sound, int64_t frames) {
  const int glide = static_cast<int>(std::min<int64_t>(frames, 1 << 30));
  sound.left.Advance(glide);
  sound.right.Advance(glide);
  sound.fade.Advance(glide);
  if (sound.state == Sound::State::Stopping) return Free(sound);
  if (sound.state == Sound::State::Paused) {
    sound.position = sound.pausedAt;
  } else {
    Advance(sound, frames);
  }
}

void Mixer::Advance(Sound& sound, int64_t frames) {
  const int64_t length = sound.clip->Frames() << kPoint;
  if (!sound.isAtEnd) {
    sound.position += sound.step * frames;
    if (sound.position < length) return;
    if (sound.loops) {
      // A loop of 100 frames that has reached 130.5 goes on at 30.5.
      sound.position %= length;
      return;
    }
    if (sound.state == Sound::State::Paused) return;  // a paused sound only fades; it will go on from where it was
    sound.isAtEnd = true;
    sound.position = length + 2 * kOne;  // where nothing of the clip is left between two samples
    // For the main thread the voice is over now, but the place stays taken while the tail sounds.
    // With a tail of 0 the sound is freed in this same call.
    PlaceOf(sound).isOver = true;
  }
  sound.tail -= static_cast<int>(std::min<int64_t>(frames, 1 << 30));
  if (sound.tail <= 0) Free(sound);
}

void Mixer::Free(Sound& sound) {
  sound.clip = nullptr;
  PlaceOf(sound).isOver = true;
  // Comes last, since the main thread may empty the place and use it again as soon as this is
  // true.
  PlaceOf(sound).isFree = true;
}

void Mixer::Report() {
  for (const Sound& sound : sounds) {
    // While a sound is paused, its owner sees where it will go on, not how far the fade has moved
    // it.
    if (sound.clip) PlaceOf(sound).position = sound.state == Sound::State::Paused ? sound.pausedAt : sound.position;
  }
}

void Mixer::Skip(int64_t frames) {
  TakeOrders();
  while (frames > 0) {
    // At a speed of 1000 a step is about 2^42 for a clip of the mixer's rate; times 2^18 frames
    // that makes 2^60, which still fits into 64 bits.
    const int64_t now = std::min<int64_t>(frames, 1 << 18);  // limited, so that no position grows too large
    for (Sound& sound : sounds) {
      if (!sound.clip) continue;
      // Silent at once and no longer new, so the sound fades in when rendering goes on.
      sound.presence = 0;
      sound.isNew = false;
      Pass(sound, now);
    }
    for (Group& group : groups) group.Skip(static_cast<int>(now));
    rendered += now;
    frames -= now;
  }
  Report();
}

}  // namespace engine
