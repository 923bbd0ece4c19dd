/*
 * Runs tint fades, matrix moves and a vertical bob. For the first two, one service handles many
 * sprites: its add method puts an element on the sprite, lists a pointer to it in elements_ and
 * enables the service, and update() walks that list and disables the service once it is empty. The
 * list owns nothing; an element takes itself out when it is destroyed. The bob stands on its own
 * sprite and needs bind(), then config(), before update().
 */
#include "moraki/AnimationEffects.h"

#include <algorithm>
#include <utility>

#include "base/SimulationMath.h"
#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"
#include "moraki/GameSprite.h"

// They stand on the sprites that they change, and so end with them.
class GradientElement : public Attribute {
public:
    static constexpr ComponentKey<GradientElement> key{"GradientElement"};
    explicit GradientElement(GradientFilterAnimation& service) : service_(service) {}
    void destroy() override;

    std::shared_ptr<SpriteFilter> filter;
    double framesLeft = 0;
    double r = 1, g = 1, b = 1, a = 1;      // where it ends
    double dR = 0, dG = 0, dB = 0, dA = 0;  // of a logical frame
    std::function<void()> done;

private:
    GradientFilterAnimation& service_;
};

class TransformElement : public Attribute {
public:
    static constexpr ComponentKey<TransformElement> key{"TransformElement"};
    explicit TransformElement(TransformAnimation& service) : service_(service) {}
    void destroy() override;

    Matrix current, step, target;
    int stepsLeft = 0;
    std::function<void()> done;

private:
    TransformAnimation& service_;
};

namespace {

// During a pass others may leave and come: who leaves makes a hole, who comes waits for the next pass.
template <class Element>
void takeOut(std::vector<Element*>& elements, const Element& element) {
    // Only blanks the slot: erasing here would shift the indices that walk() is still counting
    // down.
    std::replace(elements.begin(), elements.end(), const_cast<Element*>(&element),
                 static_cast<Element*>(nullptr));
}

// The sprite's element, or a new one.
template <class Element, class Service>
Element& elementOf(GameSprite& sprite, Service& service, std::vector<Element*>& elements) {
    // Reusing it keeps a sprite in the list once, so no pass moves it twice.
    if (Element* running = sprite.get<Element>()) return *running;
    Element& added = sprite.install<Element>(service);
    elements.push_back(&added);
    return added;
}

// Lets each element take its step, the last one first. `step` says whether it is at its end.
template <class Element, class Step>
void walk(std::vector<Element*>& elements, Step step) {
    // With 3 elements the indices are 2, 1, 0, so a newcomer that a `done` appends at 3 waits. The
    // check against the size is needed since destroy() may empty the list meanwhile.
    for (std::size_t i = elements.size(); i-- > 0;) {
        Element* element = i < elements.size() ? elements[i] : nullptr;
        if (!element || !step(*element)) continue;
        // Taken out first, because the element goes with remove(). When `done` runs, the sprite
        // has no element left, so the next effect starts with a new one.
        const std::function<void()> done = std::move(element->done);
        element->owner()->remove(*element);
        if (done) done();
    }
    std::erase(elements, nullptr);
}

}  // namespace

// --- Fades

std::shared_ptr<SpriteFilter> GradientFilterAnimation::addGradientAnimation(
    GameSprite& sprite, std::uint32_t targetColor, int frameCount, std::shared_ptr<SpriteFilter> filter,
    std::function<void()> done) {
    auto& element = elementOf<GradientElement>(sprite, *this, elements_);
    // Even an empty one replaces the old, so a fade that is replaced never calls its `done`.
    element.done = std::move(done);
    element.framesLeft = frameCount;
    if (!filter) filter = sprite.filter ? sprite.filter->applyFilter() : std::make_shared<SpriteFilter>();
    element.filter = filter;

    // From what is seen now, whichever filters made it.
    const SpriteFilter start(FilterManager::NO_EFFECT,
                             sprite.filter ? sprite.filter->currentTint() : 0xFFFFFFFF);
    const SpriteFilter target(FilterManager::NO_EFFECT, targetColor);
    element.r = target.r, element.g = target.g, element.b = target.b, element.a = target.a;
    // An even share for each logical frame: `a` from 1 to 0 in 60 frames gives dA = -1/60, and a
    // pass of 2 frames takes off 1/30.
    element.dR = (target.r - start.r) / frameCount;
    element.dG = (target.g - start.g) / frameCount;
    element.dB = (target.b - start.b) / frameCount;
    element.dA = (target.a - start.a) / frameCount;
    filter->r = start.r, filter->g = start.g, filter->b = start.b, filter->a = start.a;
    enable();
    return filter;
}

void GradientFilterAnimation::update() {
    const double frames = owner()->root()->sync().precise;
    walk(elements_, [frames](GradientElement& element) {
        SpriteFilter& filter = *element.filter;
        element.framesLeft -= frames;
        const bool atEnd = element.framesLeft <= 0;
        // Set outright, since the last pass seldom fits: with 0.5 frames left, a pass of 2 would
        // overshoot the target.
        if (atEnd) {
            filter.r = element.r, filter.g = element.g, filter.b = element.b, filter.a = element.a;
        } else {
            filter.r += element.dR * frames;
            filter.g += element.dG * frames;
            filter.b += element.dB * frames;
            filter.a += element.dA * frames;
        }
        filter.updateFilterAllMembers();
        return atEnd;
    });
    if (elements_.empty()) disable();
}

void GradientFilterAnimation::destroy() {
    elements_.clear();
    Behavior::destroy();
}

void GradientElement::destroy() {
    takeOut(service_.elements_, *this);
    Attribute::destroy();
}

// --- Transforms

void TransformAnimation::addTransformAnimation(GameSprite& sprite, const Matrix& initial,
                                               const Matrix& target, int frameCount,
                                               std::function<void()> done) {
    auto& element = elementOf<TransformElement>(sprite, *this, elements_);
    if (done) element.done = std::move(done);
    // Zero or less becomes a single step that lands on the target, and the divisions below never
    // meet a zero.
    const int steps = std::max(frameCount, 1);
    element.stepsLeft = steps;
    element.current = initial;
    element.target = target;
    // tx from 0 to 30 in 60 steps moves by 0.5 in each pass, however many logical frames that pass
    // is worth. The first update() already shows the initial matrix one step further.
    element.step = {(target.a - initial.a) / steps,   (target.b - initial.b) / steps,
                    (target.c - initial.c) / steps,   (target.d - initial.d) / steps,
                    (target.tx - initial.tx) / steps, (target.ty - initial.ty) / steps};
    enable();
}

void TransformAnimation::update() {
    walk(elements_, [](TransformElement& element) {
        Matrix& m = element.current;
        const Matrix& step = element.step;
        m = {m.a + step.a, m.b + step.b, m.c + step.c, m.d + step.d, m.tx + step.tx, m.ty + step.ty};
        const bool atEnd = --element.stepsLeft == 0;
        // Adding up the steps can leave rounding errors, so the end is copied from the target.
        if (atEnd) m = element.target;

        TransformationMatrix& matrix = *GameSprite::of(element).matrix;
        if (m == Matrix{})
            matrix.resetTransformation();  // a sprite that is not transformed is drawn faster
        else
            matrix.setMatrix(m);
        return atEnd;
    });
    if (elements_.empty()) disable();
}

void TransformAnimation::destroy() {
    elements_.clear();
    Behavior::destroy();
}

void TransformElement::destroy() {
    takeOut(service_.elements_, *this);
    Attribute::destroy();
}

// --- Bobbing

void CosVerticalAnimation::bind() {
    sprite_ = &GameSprite::of(*this);
    root_ = owner()->root();
}

void CosVerticalAnimation::config() {
    if (initialized) return;
    initialY = sprite_->position->point->y;
    wait_ = period;
    factor = 0;
    // Growth of `factor` for each millisecond: at 60 fps a period of 5 frames is 83.3 ms, so 0.1
    // comes to 0.0012. A cycle of 4 then takes 40 periods.
    multiplier_ = increaseFactor / (period * 1000 / root_->sync().fps);
    Behavior::config();
}

void CosVerticalAnimation::update() {
    wait_ -= root_->sync().precise;
    if (wait_ > 0) return;
    // Added, not set, so that the overrun counts: from 1, a pass of 2 frames gives -1, and the
    // next wait is 4.
    wait_ += period;
    // With an interval of 16 the offset is 16 at factor 0, 0 at 1, -16 at 2 and 16 again at 4.
    sprite_->position->point->y =
        initialY + simulation::cos(factor * simulation::pi / 2) * levitationInterval;
    const std::int32_t realTime = root_->sync().lastRealTime;
    factor += (realTime - lastRealTime_) * multiplier_;
    lastRealTime_ = realTime;
    sprite_->position->refreshPosition();
}
