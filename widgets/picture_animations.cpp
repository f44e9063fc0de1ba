#include "widgets/picture_animations.h"

namespace plazio {

COMPONENT(UIAnimationSprite)
COMPONENT(ImageAnimation)

static void SetPicture(Sprite& sprite, const std::string& picture) {
  sprite.picture = picture;
  sprite.size = {};  // an empty size means the picture's size
}

void UIAnimationSprite::ShowAnimation(std::function<void(UIAnimationSprite&)> completeCallback) {
  animationRoutine_.Stop();
  if (_spriteNameList.empty()) return;
  ShowSpriteFirst();
  animationRoutine_ = Start(Run(std::move(completeCallback)));
}

void UIAnimationSprite::Hide() {
  animationRoutine_.Stop();
  _sprite->object.SetActive(false);
}

void UIAnimationSprite::ShowSpriteFirst() {
  _sprite->object.SetActive(true);
  if (!_spriteNameList.empty()) SetPicture(*_sprite, _spriteNameList.front());
}

Routine UIAnimationSprite::Run(std::function<void(UIAnimationSprite&)> completeCallback) {
  do {
    for (size_t i = 0; i < _spriteNameList.size(); ++i) {
      SetPicture(*_sprite, _spriteNameList[i]);
      co_await Seconds(_interval);
    }
  } while (_bLoop);
  if (completeCallback) completeCallback(*this);
}

void ImageAnimation::Play(std::vector<std::string> listSprite, float timePerFrame, std::function<void()> onComplete) {
  animationRoutine_.Stop();
  animationRoutine_ = Start(Run(std::move(listSprite), timePerFrame, std::move(onComplete)));
}

Routine ImageAnimation::Run(std::vector<std::string> listSprite, float timePerFrame, std::function<void()> onComplete) {
  Sprite& sprite = *object.Get<Sprite>();
  sprite.SetEnabled(true);
  const bool repeats = !onComplete && !listSprite.empty();
  do {
    for (const std::string& picture : listSprite) {
      SetPicture(sprite, picture);
      co_await Seconds(timePerFrame);
    }
  } while (repeats);
  if (onComplete) onComplete();
}

}  // namespace plazio
