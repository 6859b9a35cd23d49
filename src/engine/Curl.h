/*
 * Loads libcurl at run time into a table of function pointers that have the types declared in
 * curl.h. The first call of Curl() builds the table and later calls share it. CurlOwned releases
 * libcurl's objects through the same table.
 */
#pragma once
// libcurl, loaded by the first web request: it depends on thirty other libraries, which would slow down every start.

#include <SDL_loadso.h>
#include <curl/curl.h>

#include <memory>
#include <stdexcept>

namespace Vorlane {

struct CurlFunctions {
#ifdef __ANDROID__
    static constexpr const char* fileName = "libcurl.so";  // Android installs only files that end with .so
#else
    static constexpr const char* fileName = "libcurl.so.4";
#endif
    // Must stay above the pointers: members are initialised in the order of declaration, and each
    // Find reads `library`.
    void* library = SDL_LoadObject(fileName);
#define VORLANE_CURL(name) decltype(&::curl_##name) name = Find<decltype(&::curl_##name)>("curl_" #name);
    VORLANE_CURL(global_init)
    VORLANE_CURL(free)
    VORLANE_CURL(url)
    VORLANE_CURL(url_set)
    VORLANE_CURL(url_get)
    VORLANE_CURL(url_cleanup)
    VORLANE_CURL(slist_append)
    VORLANE_CURL(slist_free_all)
    VORLANE_CURL(easy_init)
    VORLANE_CURL(easy_setopt)
    VORLANE_CURL(easy_getinfo)
    VORLANE_CURL(easy_strerror)
    VORLANE_CURL(easy_cleanup)
    VORLANE_CURL(multi_init)
    VORLANE_CURL(multi_add_handle)
    VORLANE_CURL(multi_remove_handle)
    VORLANE_CURL(multi_perform)
    VORLANE_CURL(multi_poll)
    VORLANE_CURL(multi_wakeup)
    VORLANE_CURL(multi_info_read)
    VORLANE_CURL(multi_cleanup)
#undef VORLANE_CURL

private:
    template <class Function>
    Function Find(const char* name) const {
        void* found = library ? SDL_LoadFunction(library, name) : nullptr;
        // A missing library and a missing function both end here. The exception leaves the static
        // in Curl() uninitialised, so the next call tries to load again.
        if (!found) throw std::runtime_error(std::string("[Http] libcurl can't be used: ") + SDL_GetError());
        return reinterpret_cast<Function>(found);
    }
};

inline const CurlFunctions& Curl() {
    static const CurlFunctions loaded;
    return loaded;
}

// `Free` is a member of the table, such as `&CurlFunctions::easy_cleanup`.
template <auto Free>
struct CurlFreeing {
    void operator()(auto* thing) const { (Curl().*Free)(thing); }
};
template <class T, auto Free>
using CurlOwned = std::unique_ptr<T, CurlFreeing<Free>>;

}  // namespace Vorlane
