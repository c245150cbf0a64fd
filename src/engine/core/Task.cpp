#include "engine/core/Task.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace engine {
namespace task {
namespace {

struct Polled {
  Waiter waiter;
  bool (*isOver)(void*);
  void* context;
};

struct Lists {
  FreeListVector<std::shared_ptr<Job>> coroutines;  // ended ones stay until the next frame's end
  FreeListVector<Polled> polled;
  FreeListVector<Waiter> atFrameEnd;
  FreeListVector<std::shared_ptr<Job>> abandoned;  // jobs that nobody can complete any more
};

ByOwner<Job>& Owned() {
  static auto* owned = new ByOwner<Job>(&Job::byOwner);
  return *owned;
}

Lists& All() {
  static auto* lists = new Lists;
  return *lists;
}

// One error for all cancelled tasks: it is thrown often, and each would take its own memory.
const std::exception_ptr& CancelledError() {
  static const auto* error = new auto(std::make_exception_ptr(Cancelled()));
  return *error;
}

bool IsCancelling(const std::exception_ptr& error) {
  if (error == CancelledError()) return true;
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

bool Waiter::IsWaiting() const { return !job->over && job->waits == wait; }
bool Waiter::IsOrphan() const { return job->IsOrphan(); }

void Waiter::Resume() const {
  if (job->over || job->waits != wait) return;
  const std::shared_ptr<Job> kept = job;  // `this` may be destroyed meanwhile
  if (kept->IsOrphan()) return kept->Cancel();
  const std::shared_ptr<const void> record = kept->owner.Hold();
  kept->waits++;
  kept->running = true;
  kept->frame.resume();
}

Job::~Job() {
  Owned().Remove(*this);
  LogUnseenError();
}

void Job::LogUnseenError() {
  if (!error || std::exchange(wasSeen, true) || IsCancelling(error)) return;
  Log::Exception(Log::SourceAt("task", place), error);
}

void Job::Start(std::coroutine_handle<> coroutine, OwnerRef itsOwner) {
  frame = coroutine;
  owner = std::move(itsOwner);
  Owned().Add(*this, owner.Address());
  running = true;
  All().coroutines.push_back(shared_from_this());
}

bool Job::EndsInsteadOfWaiting() {
  if (!isToEnd && !IsOrphan()) return false;
  running = false;
  Cancel();
  return true;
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
  if (frame && running) {
    isToEnd = true;
  } else {
    Finish(CancelledError());
  }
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

std::shared_ptr<void> CancelledWithLastCopy(std::shared_ptr<Job> job) {
  const auto abandon = [job = std::move(job)](void*) {
    if (!job->IsOver()) All().abandoned.push_back(job);
  };
  return {nullptr, abandon, FreeListAllocator<Job>()};
}

}  // namespace task

using task::All;

void Tasks::Step() {
  FreeListVector<task::Polled>& polled = All().polled;
  const size_t count = polled.size();  // who begins to wait meanwhile is asked in the next frame
  size_t kept = 0;
  for (size_t i = 0; i < count; i++) {
    const task::Polled& each = polled[i];
    if (!each.waiter.IsWaiting()) continue;
    // The condition of an orphan may read freed memory. It ends with the frame, unless its object is saved until then.
    if (each.waiter.IsOrphan() || !each.isOver(each.context)) {
      if (kept != i) polled[kept] = std::move(polled[i]);
      kept++;
    } else {
      const task::Waiter waiter = std::move(polled[i].waiter);  // the list may grow while it runs
      waiter.Resume();
    }
  }
  polled.erase(polled.begin() + static_cast<ptrdiff_t>(kept), polled.begin() + static_cast<ptrdiff_t>(count));
}

void Tasks::StepFrameEnd() {
  for (const std::shared_ptr<task::Job>& job : std::exchange(All().abandoned, {})) job->Cancel();
  for (const task::Waiter& waiter : std::exchange(All().atFrameEnd, {})) waiter.Resume();
}

void Tasks::End(const Tracked& owner) {
  FreeListVector<std::shared_ptr<task::Job>> jobs;  // ending one job may end others
  for (task::Job* job : task::Owned().Of(&owner)) jobs.push_back(job->shared_from_this());
  for (const std::shared_ptr<task::Job>& job : jobs) job->Cancel();
}

void Tasks::EndOrphans() {
  FreeListVector<std::shared_ptr<task::Job>>& coroutines = All().coroutines;
  for (size_t i = 0; i < coroutines.size(); i++) {
    if (!coroutines[i]->IsOver() && coroutines[i]->IsOrphan()) std::shared_ptr(coroutines[i])->Cancel();
  }
  std::erase_if(coroutines, [](const std::shared_ptr<task::Job>& each) {
    if (each->IsOver()) each->LogUnseenError();
    return each->IsOver();
  });
}

void Tasks::EndAll() {
  while (!All().coroutines.empty()) {  // a job that ends may start others
    for (const std::shared_ptr<task::Job>& each : std::exchange(All().coroutines, {})) each->Cancel();
  }
}

int Tasks::Count() {
  return static_cast<int>(std::count_if(All().coroutines.begin(), All().coroutines.end(),
                                        [](const std::shared_ptr<task::Job>& each) { return !each->IsOver(); }));
}

}  // namespace engine
