#include "base/StackText.h"

#include <cxxabi.h>

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string_view>
#include <typeinfo>

// The compiler's text is "void net::Framing::read(int) [with …]", from Clang 14 only "read". Then the file
// tells the class, which is mostly named like it.
CodePlace::CodePlace(const SourceLocation& where) {
    const std::string_view signature = where.function_name();
    if (signature.find('(') == signature.npos) {
        className = std::filesystem::path(where.file_name()).stem();
        methodName = signature;
        return;
    }
    std::string_view name = signature.substr(0, signature.find('('));
    // A lambda or an unnamed namespace puts brackets of its own in front of the method's.
    if (name.empty() || name.back() == ':' || name.back() == ' ') {
        methodName = signature;
        return;
    }
    name.remove_prefix(name.rfind(' ') + 1);  // 0 if there is none
    const auto method = name.rfind("::");
    if (method != name.npos) className = name.substr(0, method);
    methodName = method == name.npos ? name : name.substr(method + 2);
}

std::string classNameOf(const std::exception& error) {
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, &status), std::free);
    return status == 0 ? name.get() : typeid(error).name();
}

std::string stackText(const std::exception& error) {
    std::string text = classNameOf(error) + ": " + error.what();
    if (auto* ours = dynamic_cast<const Error*>(&error)) {
        const SourceLocation& where = ours->where();
        std::string_view file = where.file_name();
        file.remove_prefix(file.rfind('/') + 1);  // 0 if there is none
        const CodePlace place(where);
        text += "\n\tat " + place.className + (place.className.empty() ? "" : "/") + place.methodName +
                "()[" + std::string(file) + ":" + std::to_string(where.line()) + "]";
    }
    return text;
}
