#include "engine/widgets/particles.h"

#include "engine/content/fields.h"
#include "engine/screen/screen.h"
#include "engine/stage/stage.h"

namespace engine {

void Read(std::string_view text, RandomRange& value, const ReadContext&) {
  auto words = SplitAtSpacesAndCommas(text);
  if (words.empty() || words.size() > 2) throw BadValue("\"" + std::string(text) + "\" is not one number or two");
  value = {ReadNumber(words.front()), ReadNumber(words.back())};
}

COMPONENT(Particles)

void Particles::Play() {
  playing = true;
  startedAt_ = GameTime();
  nextEmitAt_ = startedAt_;
  for (int i = 0; i < burst; ++i) EmitParticle(startedAt_);
}

void Particles::OnActive() {
  particles_.clear();
  if (playing) Play();
}

void Particles::EmitParticle(double bornAt) {
  float angle = RandomIn(direction) * radiansPerDegree;
  Vec2 start{RandomIn({-size.x * pivot.x, size.x * (1 - pivot.x)}),
             RandomIn({-size.y * pivot.y, size.y * (1 - pivot.y)})};
  particles_.push_back({.bornAt = bornAt,
                        .life = RandomIn(life),
                        .height = RandomIn(height),
                        .startRotation = RandomIn(turn),
                        .rotationSpeed = RandomIn(spin),
                        .start = start,
                        .speed = Vec2(std::cos(angle), std::sin(angle)) * RandomIn(speed)});
}

void Particles::OnFrame() {
  const double now = GameTime();
  const double emitUntil = seconds > 0 ? std::min(now, startedAt_ + seconds) : now;
  std::erase_if(particles_, [&](const Particle& particle) { return now - particle.bornAt >= particle.life; });
  if (!playing) return;
  while (rate > 0 && nextEmitAt_ <= emitUntil) {
    const bool canStillLive = now - nextEmitAt_ < life.high;  // false after a long pause
    if (canStillLive) EmitParticle(nextEmitAt_);
    nextEmitAt_ += 1 / rate;
  }
  if (seconds > 0 && now >= startedAt_ + seconds) playing = false;
}

void Particles::Draw(Painter& painter, const Matrix& transform, Colour tint) {
  if (particles_.empty()) return;
  AtlasRegion region = painter.atlas.WhiteRegion();
  float aspectRatio = 1;  // width / height
  if (!picture.empty()) {
    const Picture& shownPicture = Screen::current->pictures.Get(picture);
    region = shownPicture.region;
    aspectRatio = shownPicture.size.x / shownPicture.size.y;
  }
  SDL_Vertex* out = painter.AllocateAtlasQuads(region.page, static_cast<int>(particles_.size()));
  for (const Particle& particle : particles_) {
    const auto age = static_cast<float>(GameTime() - particle.bornAt);
    const float ageFraction = std::clamp(age / particle.life, 0.f, 1.f);  // 0 at birth, 1 at the end
    Vec2 position = particle.start + particle.speed * age + gravity * (age * age / 2);
    const float halfHeight = particle.height / 2 * (heightFactorOverLife ? heightFactorOverLife(ageFraction) : 1);
    const float halfWidth = halfHeight * aspectRatio;
    Colour colour = tint;
    if (!colours.empty()) {
      const float colourPosition = ageFraction * static_cast<float>(colours.size() - 1);
      const auto first = static_cast<size_t>(colourPosition);
      const size_t second = std::min(first + 1, colours.size() - 1);
      colour = colours[first].Mix(colours[second], colourPosition - static_cast<float>(first)) * tint;
    }
    Matrix particleTransform =
        transform * Matrix::Of(position, {0, 0, particle.startRotation + particle.rotationSpeed * age}, {1, 1, 1});
    Painter::WriteQuad(out, particleTransform, -halfWidth, -halfHeight, halfWidth, halfHeight, region.u0, region.v0,
                       region.u1, region.v1, colour, colour);
    out += 4;
  }
}

}  // namespace engine
