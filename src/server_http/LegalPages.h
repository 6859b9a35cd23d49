#pragma once
#include <map>
#include <string>
#include <string_view>

#include "base/Files.h"

namespace Vorlane {

/// The web pages that app stores require: the privacy policy and how to delete an account. Same texts as in the game.
class LegalPages {
public:
    /// `content` is the folder with the language tables, `contact` the e-mail address for deletion requests; may be
    /// empty.
    LegalPages(const Files::Path& content, const std::string& contact);

    /// In the browser's first language that the game supports, else in French. Null for any other path.
    const std::string* Find(std::string_view path, std::string_view acceptLanguage) const;

private:
    std::map<std::string, std::string, std::less<>> pages;  // path + language
};

}  // namespace Vorlane
