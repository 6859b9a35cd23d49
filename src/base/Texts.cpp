#include "base/Texts.h"

namespace Vorlane {

std::string Texts::Get(std::string_view, std::string_view fallback, std::initializer_list<FormatArg> args) {
    return args.size() == 0 ? std::string(fallback) : Format(fallback, args);
}

}  // namespace Vorlane
