#include "engine/core/Task.h"

#include <algorithm>

#include "engine/core/Guard.h"

namespace engine {
namespace task {
namespace {

struct Polled {
  Waiter waiter;
  bool (*isOver)(void*);
  void* context;
};

struct Lists {
  std::vector<std::shared_ptr<Job>> coroutines;  // those that ended stay until the next frame's end
  std::vector<Polled> polled;
  std::vector<Waiter> atFrameEnd;
  std::vector<std::function<void()>> posted;
};

ByOwner<Job>& Owned() {
  static auto* owned = new ByOwner<Job>(&Job::byOwner);
  return *owned;
}

Lists& All() {
  static auto* lists = new Lists;
  return *lists;
}

bool IsCancelling(const std::exception_ptr& error) {
  try {
    std::rethrow_exception(error);
  } catch (const Cancelled&) {
    return true;
  } catch (...) {
    return false;
  }
}

}  // namespace

Waiter::Waiter(std::shared_ptr<Job> waiting) : job(std::move(waiting)), wait(++job->waits) { job->running = false; }

bool Waiter::IsWaiting() const { return !job->over && job->waits == wait && !job->IsOrphan(); }

void Waiter::Resume() const {
  if (!IsWaiting()) return;
  const std::shared_ptr<Job> kept = job;  // this may go meanwhile
  kept->waits++;
  kept->running = true;
  kept->frame.resume();
}

void Waiter::Cancel() const {
  if (IsWaiting()) job->Cancel();
}

Job::~Job() {
  Owned().Remove(*this);
  if (error && !wasSeen && !IsCancelling(error)) Log::Exception("task", error);
}

void Job::Start(std::coroutine_handle<> coroutine) {
  frame = coroutine;
  running = true;
  All().coroutines.push_back(shared_from_this());
}

void Job::SetOwner(const Tracked* value) {
  owner = value;
  life = value->GetLife();
  generation = life->generation;
  Owned().Add(*this, value);
}

bool Job::IsOrphan() const {
  if (owner) return life->generation != generation || owner->IsDoomed();
  return hasRecord && record.expired();
}

void Job::Finish(std::exception_ptr withError) {
  if (over) return;
  const std::shared_ptr<Job> kept = shared_from_this();
  over = true;
  Owned().Remove(*this);
  error = std::move(withError);
  Release();
  for (const Waiter& waiter : std::exchange(waiters, {})) waiter.Resume();
}

void Job::Cancel() {
  if (over) return;
  if (frame && running) {  // it is in the middle of this call: it ends at its next wait
    const std::weak_ptr<Job> self = weak_from_this();
    Tasks::Post([self] {
      if (const std::shared_ptr<Job> job = self.lock()) job->Cancel();
    });
    return;
  }
  Finish(std::make_exception_ptr(Cancelled()));
}

void Job::Release() {
  if (frame) std::exchange(frame, nullptr).destroy();
}

void Job::RethrowError() {
  wasSeen = true;
  if (error) std::rethrow_exception(error);
}

void Poll(Waiter waiter, bool (*isOver)(void*), void* context) {
  All().polled.push_back({std::move(waiter), isOver, context});
}

void PollAtFrameEnd(Waiter waiter) { All().atFrameEnd.push_back(std::move(waiter)); }

}  // namespace task

using task::All;

void Tasks::Post(std::function<void()> function) { All().posted.push_back(std::move(function)); }

void Tasks::Step() {
  for (const auto& function : std::exchange(All().posted, {})) Guarded("posted call", function);

  std::vector<task::Polled>& polled = All().polled;
  const size_t count = polled.size();  // who begins to wait meanwhile is asked in the next frame
  size_t kept = 0;
  for (size_t i = 0; i < count; i++) {
    bool isOver = true;
    if (polled[i].waiter.IsWaiting()) {
      const bool isSound = Guarded("condition of a task", [&] { isOver = polled[i].isOver(polled[i].context); });
      if (!isSound) polled[i].waiter.Cancel();
    }
    if (isOver) {
      const task::Waiter waiter = std::move(polled[i].waiter);  // the list may grow while it runs
      waiter.Resume();
    } else {
      if (kept != i) polled[kept] = std::move(polled[i]);
      kept++;
    }
  }
  polled.erase(polled.begin() + static_cast<ptrdiff_t>(kept), polled.begin() + static_cast<ptrdiff_t>(count));
}

void Tasks::StepFrameEnd() {
  for (const task::Waiter& waiter : std::exchange(All().atFrameEnd, {})) waiter.Resume();
}

void Tasks::End(const Tracked& owner) {
  std::vector<std::shared_ptr<task::Job>> jobs;  // the end of one may end others
  for (task::Job* job : task::Owned().Of(&owner)) jobs.push_back(job->shared_from_this());
  for (const std::shared_ptr<task::Job>& job : jobs) job->Cancel();
}

void Tasks::EndOrphans() {
  std::vector<std::shared_ptr<task::Job>>& coroutines = All().coroutines;
  for (size_t i = 0; i < coroutines.size(); i++) {
    if (!coroutines[i]->IsOver() && coroutines[i]->IsOrphan()) std::shared_ptr(coroutines[i])->Cancel();
  }
  std::erase_if(coroutines, [](const std::shared_ptr<task::Job>& each) { return each->IsOver(); });
}

void Tasks::EndAll() {
  for (const std::shared_ptr<task::Job>& each : std::exchange(All().coroutines, {})) each->Cancel();
  All() = {};
}

int Tasks::Count() {
  return static_cast<int>(std::count_if(All().coroutines.begin(), All().coroutines.end(),
                                        [](const std::shared_ptr<task::Job>& each) { return !each->IsOver(); }));
}

}  // namespace engine
