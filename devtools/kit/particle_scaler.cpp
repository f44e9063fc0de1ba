#include "devtools/kit/particle_scaler.h"

namespace plazio {

COMPONENT(PartilceScalerForUI)

void PartilceScalerForUI::OnCreated() {
  Particles& particles = *Ref(object.Get<Particles>());  // Ref throws if there are none
  float ratio = Screen::minVisibleSize.y / activeHeight;
  particles.size = particles.size * ratio;                                           // the area where particles appear
  particles.height = {particles.height.low * ratio, particles.height.high * ratio};  // of each particle
  particles.gravity = particles.gravity * ratio;
}

}  // namespace plazio
