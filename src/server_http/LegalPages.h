#pragma once
#include <map>
#include <string>
#include <string_view>

#include "base/Files.h"

namespace Vorlane {

/// The pages that stores ask for: what the game keeps of its players, and how they have it deleted. The same texts as
/// in the game, for whoever has no game at hand.
class LegalPages {
public:
    /// `content` is the folder with the language tables, `contact` whom to write to when the game can't delete an
    /// account.
    LegalPages(const Files::Path& content, const std::string& contact);

    /// In the first language of the browser's wish that the game speaks, else in French. Null for any other path.
    const std::string* Find(std::string_view path, std::string_view acceptLanguage) const;

private:
    std::map<std::string, std::string, std::less<>> pages;  // path + language
};

}  // namespace Vorlane
