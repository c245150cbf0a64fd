#pragma once
#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/audio/AudioClip.h"
#include "engine/audio/Filters.h"
#include "engine/audio/Limiter.h"
#include "engine/audio/Ramp.h"
#include "engine/audio/Voice.h"
#include "engine/core/Memory.h"

namespace engine {

// Turns clips into one stream of samples. It knows no device, no clock and no scene: time passes as it renders.
// The main thread orders; all that it ordered between two calls of HandOver begins with the same sample.
class Mixer {
 public:
  static constexpr int kRate = 48000;
  static constexpr int kStep = 48;        // frames: a millisecond, the grain of all that glides
  static constexpr int kBlock = 480;      // what is chosen to be heard holds for so long
  static constexpr int kVoices = 256;     // that play, heard or not; one more ends the least important one
  static constexpr int kRealVoices = 32;  // heard at once; the others go on unheard
  static constexpr int kGroups = 32;      // group 0 is the whole
  static constexpr int kOrdinary = 128;   // from this priority on a sound may begin a little later

  Mixer();

  // ---- For the main thread
  Voice Start(std::shared_ptr<const AudioClip> clip, int64_t fromFrame, const VoiceSettings& settings);
  void Change(Voice voice, const VoiceSettings& settings);
  void Pause(Voice voice);
  void Resume(Voice voice);
  void Stop(Voice voice);
  bool IsOver(Voice voice) const;
  double Position(Voice voice) const;    // in frames of its clip
  void AddGroup(int group, int parent);  // parents before their children
  void SetExposedVolume(int group, float volume);
  void SetLevel(int group, float volume, float lowPass, float seconds);
  void HandOver();
  void SetHalted(bool value) { isHalted = value; }  // silent within two blocks, then time stands still
  bool IsSilent() const { return isSilent; }

  // For whoever drives it: the device's thread, the frame loop, a test. Two channels that alternate; whole steps.
  void Render(float* out, int frames);
  void Skip(int64_t frames);                   // lets time pass without sound, for next to nothing
  int64_t Frames() const { return rendered; }  // since the start: the clock

 private:
  static constexpr int kPlaces = kVoices + 64;  // sounds that were cut off need a place a little longer
  static constexpr int kCut = 5 * kStep;        // whatever begins or ends amid a wave fades over it

  // The main thread's side of a voice, and what the mixer reports.
  struct Place {
    uint32_t number = 0;
    std::shared_ptr<const AudioClip> clip;
    std::shared_ptr<FilterMemory> memory;
    VoiceSettings settings;
    bool isStopped = true;
    std::atomic<int64_t> position = 0;
    std::atomic<bool> isOver = true;  // true when the clip came to its end
    std::atomic<bool> isFree = true;  // its echoes are over, too
  };

  enum class Kind { Start, Change, Pause, Resume, Stop, Group, Exposed, Level };
  struct Order {
    Kind kind;
    int index;
    const AudioClip* clip = nullptr;
    int64_t position = 0;
    FilterMemory* memory = nullptr;
    VoiceSettings settings;
    int parent = 0;
    float volume = 1, lowPass = 0, seconds = 0;
  };

  // The mixer's side of it. Positions are in frames of the clip with 32 bits behind the point: however a voice is
  // advanced, it comes to the same one.
  struct Sound {
    const AudioClip* clip = nullptr;  // null: nobody is here
    uint32_t start = 0;               // grows with each sound
    int64_t position = 0, step = 0, pausedAt = 0;
    enum class State { Playing, Paused, Stopping } state = State::Playing;
    bool isNew = true, isAtEnd = false, hasFilters = false, loops = false, isHeard = false;
    int tail = 0;  // what is left of its filters' sound after the end
    int priority = 0, group = 0, fadeNumber = 0;
    float loudness = 0;
    Ramp left, right, fade, presence;
    FilterChain filters;
  };
  struct Group {
    int parent = 0;
    bool isNew = false;  // until its first block: it still has to begin at its start position
    bool isUsed = false;
    float loudness = 1;  // multiplied by that of all parents
    Ramp exposed{1}, level{1};
    CutoffFilter lowPass{CutoffFilter::Kind::LowPass};
    std::array<float, 2 * kBlock> bus{};
    void Skip(int frames);
  };

  Place* Find(Voice voice);
  const Place* Find(Voice voice) const { return const_cast<Mixer*>(this)->Find(voice); }
  bool MakeRoom(int priority);
  void Send(Kind kind, Voice voice);

  void TakeOrders();
  void Take(const Order& order);
  void Scatter();
  static void Apply(const Order& order, Sound& sound);
  void RenderBlock(float* out, int frames);
  void ChooseHeard();
  void Mix(Sound& sound, int frames);
  void MixGroups(int frames);
  void Pass(Sound& sound, int64_t frames);
  void Advance(Sound& sound, int64_t frames);
  void Free(Sound& sound);
  Place& PlaceOf(const Sound& sound) { return places[static_cast<size_t>(&sound - sounds.data())]; }
  void Report();

  std::array<Place, kPlaces> places;
  uint32_t lastNumber = 0;
  using Orders = FreeListVector<Order>;  // only the main thread makes them longer
  Orders orders;                         // orders of the present frame

  std::mutex mutex;  // guards what the game hands over to the thread that mixes
  Orders handedOver;

  Orders taken;
  std::vector<Sound> sounds;
  std::vector<Sound*> candidates;
  std::vector<Group> groups;
  uint32_t lastStart = 0, chance = 1;
  int64_t lastOrdinary = -kRate;  // when a sound of ordinary priority began last
  int64_t lastOrders = 0;         // when the game's last frame sent orders
  Ramp whole{1};
  Limiter limiter;
  std::atomic<int64_t> rendered = 0;
  std::atomic<bool> isHalted = false, isSilent = false;
};

}  // namespace engine
