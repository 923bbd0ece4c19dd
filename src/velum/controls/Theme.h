#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "velum/TextRenderer.h"
#include "velum/controls/Control.h"

namespace velum {

// Gives controls their looks, once each, when they first reach the stage. Controls that were there before the
// theme keep their plain defaults.
class Theme {
public:
    virtual ~Theme();

    // For one class without its subclasses, or for parts of a style name. All that fit run, in the order of
    // adding.
    template <class T>
    void forExactly(std::function<void(T&)> give) {
        add([give](Control& control) {
            if (typeid(control) == typeid(T)) give(static_cast<T&>(control));
        });
    }
    template <class T>
    void forStyle(std::string name, std::function<void(T&)> give) {
        add([give, name = std::move(name)](Control& control) {
            if (control.styleName() != name) return;
            if (auto* fitting = dynamic_cast<T*>(&control)) give(*fitting);
        });
    }

    // How every label is drawn whose owner does not say otherwise.
    std::function<std::shared_ptr<TextRenderer>()> textRenderer = [] {
        return std::make_shared<TextRenderer>();
    };

    void initialize(Control& control) const;

    static Theme* current();
    static void use(Theme* theme);
    static std::shared_ptr<TextRenderer> makeTextRenderer();

private:
    void add(std::function<void(Control&)> initializer) { initializers_.push_back(std::move(initializer)); }

    std::vector<std::function<void(Control&)>> initializers_;
};

}  // namespace velum
