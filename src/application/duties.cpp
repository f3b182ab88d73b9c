#include "application/duties.h"

#include "base/log.h"

static constinit const Duty* first = nullptr;  // of all occasions, by rank

Duty::Duty(Occasion occasion, int rank, void (*run)()) : occasion_(occasion), rank_(rank), run_(run) {
  const Duty** at = &first;
  while (*at && (*at)->rank_ <= rank) at = &(*at)->next_;
  next_ = *at;
  *at = this;
}

void Duty::RunAll(Occasion occasion) {
  for (const Duty* duty = first; duty; duty = duty->next_) {
    if (duty->occasion_ == occasion) platform::Guarded(duty->run_);
  }
}
