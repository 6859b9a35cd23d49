/*
 * Writes the legal pages in each of the game's languages once, in the constructor, as complete
 * HTML kept in a map; after that, Find only looks them up. Constructor and Find must build keys
 * alike: the path directly followed by the language code, as in "/legal/privacy.htmlFR". The
 * constructor changes the static state of Texts: its table reader stays set, and its language
 * remains the last one of the loop.
 */
#include "server_http/LegalPages.h"

#include "base/Text.h"
#include "base/Texts.h"
#include "protocol/KeptData.h"

namespace Vorlane {
namespace {

// The ampersand goes first: otherwise "<" would end up as "&amp;lt;". Quotes stay, so the result
// suits text between tags, not attributes.
std::string Escape(std::string_view text) {
    return Replace(Replace(Replace(text, "&", "&amp;"), "<", "&lt;"), ">", "&gt;");
}

/// Paragraphs stand apart by an empty line; the first line of each is its heading.
std::string Write(std::string_view language, std::string_view title, std::string_view text) {
    std::string html = "<!doctype html>\n<html lang=\"" + ToLower(language) +
                       "\"><meta charset=\"utf-8\"><meta name=\"viewport\" content=\"width=device-width\">\n<title>" +
                       Escape(title) + " · Vorlane Football</title>\n<body style=\"font:18px/1.5 sans-serif;" +
                       "max-width:40em;margin:2em auto;padding:0 1em\">\n<h1>" + Escape(title) + "</h1>\n";
    // "A\nb\n\nC" gives the heading A, the paragraph b and the heading C. Several empty lines
    // count as one.
    bool heading = true;
    for (const std::string& line : Split(text, '\n')) {
        const std::string tag = heading ? "h2" : "p";
        if (!line.empty()) html += "<" + tag + ">" + Escape(line) + "</" + tag + ">\n";
        heading = line.empty();
    }
    return html + "</html>\n";
}

}  // namespace

LegalPages::LegalPages(const Files::Path& content, const std::string& contact) {
    // The folder is copied because the reader stays in Texts after `content` may be gone.
    Texts::ReadTable = [folder = content / "Localization"](const std::string& code) {
        return Files::ReadText(folder / ("Localization_" + code + ".json"));
    };
    for (const Texts::LanguageInfo& spoken : Texts::Languages) {
        const std::string language(spoken.code);
        Texts::SetLanguage(language);
        // The empty line between both texts makes the contact part start with its own heading.
        pages["/legal/privacy.html" + language] =
            Write(language, Texts::Get("Legal_Privacy", "Politique de confidentialité"),
                  Texts::Get("Legal_PrivacyPage", "",
                             {KeptData::AccountYears, KeptData::UsedOnceDays, KeptData::StatisticsDays}) +
                      "\n\n" +
                      (contact.empty() ? Texts::Get("Legal_PrivacyByStore", "")
                                       : Texts::Get("Legal_PrivacyByMail", "", {contact})));
        pages["/legal/delete-account.html" + language] =
            Write(language, Texts::Get("Legal_Delete", "Demande de suppression"),
                  Texts::Get("Legal_DeletePage", "") + "\n\n" +
                      (contact.empty() ? Texts::Get("Legal_DeleteByStore", "")
                                       : Texts::Get("Legal_DeleteByMail", "", {contact})));
    }
}

// Languages are tried in the order of the header, without regard to weights: "de-AT, en;q=0.8"
// looks for DE, then EN. The result points into the map, so it is valid as long as this object.
const std::string* LegalPages::Find(std::string_view path, std::string_view acceptLanguage) const {
    for (const std::string& wish : Split(acceptLanguage, ',')) {
        const auto page = pages.find(std::string(path) + ToUpper(Trim(wish).substr(0, 2)));
        if (page != pages.end()) return &page->second;
    }
    const auto page = pages.find(std::string(path) + "FR");
    return page == pages.end() ? nullptr : &page->second;
}

}  // namespace Vorlane
