#include "engine/core/Background.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/core/Guard.h"

namespace engine {
namespace {

constexpr int kMostThreads = 32;                             // they wait for the network: a silent server holds one
constexpr std::chrono::milliseconds kBetweenInterrupts(20);  // the work may not have reached what can be interrupted

struct Job {
  std::function<void()> work, deliver, interrupt;
  bool isRunning = false, isDone = false;
};

struct Pool {
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<std::shared_ptr<Job>> waiting;
  std::vector<std::thread> threads;
  size_t idle = 0;  // threads that have nothing to do
  bool isEnding = false;

  std::deque<std::shared_ptr<Job>> asked;  // all that the main thread has asked for, in that order
  bool waitsForAll = false;
};

Pool& All() {
  static auto* pool = new Pool;
  return *pool;
}

void Work() {
  Pool& pool = All();
  std::unique_lock lock(pool.mutex);
  for (;;) {
    pool.idle++;
    pool.changed.wait(lock, [&pool] { return pool.isEnding || !pool.waiting.empty(); });
    pool.idle--;
    if (pool.isEnding) return;
    const std::shared_ptr<Job> job = std::move(pool.waiting.front());
    pool.waiting.pop_front();
    job->isRunning = true;
    lock.unlock();
    job->work();
    lock.lock();
    job->isRunning = false;
    job->isDone = true;
    pool.changed.notify_all();
  }
}

}  // namespace

void Background::Start(std::function<void()> work, std::function<void()> deliver, std::function<void()> interrupt) {
  Pool& pool = All();
  const auto job = std::make_shared<Job>(Job{std::move(work), std::move(deliver), std::move(interrupt)});
  pool.asked.push_back(job);
  const std::lock_guard lock(pool.mutex);
  pool.waiting.push_back(job);
  if (pool.waiting.size() > pool.idle && pool.threads.size() < kMostThreads) pool.threads.emplace_back(Work);
  pool.changed.notify_all();
}

void Background::SetWaiting(bool value) { All().waitsForAll = value; }

void Background::Deliver() {
  Pool& pool = All();
  if (pool.asked.empty()) return;
  std::deque<std::shared_ptr<Job>> ready, rest;
  {
    std::unique_lock lock(pool.mutex);
    for (std::shared_ptr<Job>& job : pool.asked) {
      if (pool.waitsForAll) pool.changed.wait(lock, [&job] { return job->isDone; });
      (job->isDone ? ready : rest).push_back(std::move(job));
    }
  }
  pool.asked = std::move(rest);
  for (const std::shared_ptr<Job>& job : ready) Guarded("result of background work", job->deliver);
}

void Background::Stop() {
  Pool& pool = All();
  {
    std::unique_lock lock(pool.mutex);
    pool.isEnding = true;
    pool.waiting.clear();
    pool.changed.notify_all();
    const auto isOver = [&pool] {
      return std::ranges::none_of(pool.asked, [](const std::shared_ptr<Job>& job) { return job->isRunning; });
    };
    while (!isOver()) {
      for (const std::shared_ptr<Job>& job : pool.asked) {
        if (job->isRunning && job->interrupt) job->interrupt();
      }
      pool.changed.wait_for(lock, kBetweenInterrupts, isOver);
    }
  }
  for (std::thread& thread : pool.threads) thread.join();
  pool.threads.clear();
  pool.asked.clear();
  pool.isEnding = false;
}

}  // namespace engine
