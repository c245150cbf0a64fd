#include "ui/Pages.h"

#include "engine/core/SceneObject.h"

COMPONENT(Pages);

void Pages::Awake() {
  for (int i = 0; i < tabs.Count(); i++) {
    tabs[i]->clicked.Add(this, [this, i] { Show(i); });
    pages[i]->Object().SetActive(i == current);
  }
  Light();
}

void Pages::Show(int page) {
  if (page == current) return;
  const bool isForward = page > current;
  pages[current]->Play(isForward ? "toLeft" : "toRight");
  pages[page]->Play(isForward ? "fromRight" : "fromLeft");
  current = page;
  Light();
  OnShown(page);
}

void Pages::Light() {
  for (int i = 0; i < tabs.Count(); i++) tabs[i]->Object().FindDescendant("open")->SetActive(i == current);
}
