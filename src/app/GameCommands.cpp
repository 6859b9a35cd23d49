#include "app/GameCommands.h"

#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <map>

#include "app/GameServer.h"
#include "app/ScriptDriver.h"
#include "app/TunnelTransport.h"
#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "base/Files.h"
#include "base/Text.h"
#include "engine/Resources.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/LocalizationManager.h"
#include "player/RankedService.h"
#include "player/RewardService.h"
#include "player/Wallet.h"
#include "server/EmbeddedServer.h"
#include "server/Inbox.h"
#include "server/ScriptedOpponent.h"
#include "server/Wallets.h"
#include "telemetry/MonetizationService.h"
#include "telemetry/TrialAdNetwork.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

using Arguments = ScriptDriver::Arguments;
using Failure = ScriptDriver::Failure;

constexpr float Patient = 60;  // seconds: timeout for everything that a command waits for

template <class T>
T Await(ScriptDriver& driver, Task<T> task) {
    if (!driver.WaitUntil([&] { return task.Done(); }, Patient)) throw Failure("it never came to an end");
    return task.Result();
}

// ---- The player

Task<bool> BecomeNewPlayer(std::string name, int club, bool guided) {
    if (!co_await The<BackendSession>().BeginNewAccount()) co_return false;
    if (!co_await Backend::Call("account_rename", RenameCall{name})) co_return false;
    The<BackendSession>().Renamed(name);
    The<LocalizationManager>().Init();  // the profile keeps the phone's language, as after a real start
    auto& data = The<DataManager>();
    co_await data.InitLocalAndCloud();
    ProfileData* profile = data.CreateProfile(name, club);
    if (!profile) co_return false;
    profile->tutorial.skipped = !guided;
    co_await data.SaveGame();
    co_return The<BackendSession>().RememberCurrentAccount();
}

void Open(ScriptDriver& driver, const Arguments& words) {
    if (words[0] == "home") {
        if (!Scenes::Load("Navigation")) throw Failure("there is no home");
    } else if (!Windows::Exists(words[0]) || !Windows::Open(words[0], words.size() > 1 ? words[1] : "")) {
        throw Failure("nothing is called \"" + words[0] + "\"");
    }
    driver.Wait(0.5f);
}

/// Waits until somebody is signed in and returns the player's id.
std::string Player(ScriptDriver& driver) {
    if (!driver.WaitUntil([] { return The<BackendSession>().IsLoggedIn(); }, Patient))
        throw Failure("nobody is signed in");
    return The<BackendSession>().UserId();
}

// ---- The server

ServerAnswer Hook(const std::string& name, const std::string& body) {
    EmbeddedServer* embedded = GameServer::InScript();
    if (!embedded) throw Failure("the server isn't this game's own");
    ServerAnswer answer = embedded->Hook(name, body);
    if (answer.status != 200) throw Failure("the server won't " + name + ": " + answer.body);
    return answer;
}

Server& OwnServer() {
    EmbeddedServer* embedded = GameServer::InScript();
    if (!embedded || !embedded->Get()) throw Failure("the server isn't this game's own");
    return *embedded->Get();
}

struct Gift {
    std::string user;
    int pieces = 0, billets = 0, jetons = 0;
    std::vector<ItemCount> items;
    std::optional<int> rating;

    int* Currency(std::string_view name) {
        return name == "pieces" ? &pieces : name == "billets" ? &billets : name == "jetons" ? &jetons : nullptr;
    }
    VORLANE_RECORD(user, pieces, billets, jetons, items, rating)
};

/// Request body for hooks that only need the player's id.
std::string AboutPlayer() {
    return ToJson(Gift{The<BackendSession>().UserId()});
}

void Grant(ScriptDriver& driver, const Arguments& words) {
    Gift gift;
    gift.user = Player(driver);
    if (int* currency = gift.Currency(words[0]))
        *currency = int(ScriptDriver::Number(words[1]));
    else if (words[0] == "card" || words[0] == "item")
        gift.items = {{words[1], words.size() > 2 ? int(ScriptDriver::Number(words[2])) : 1}};
    else if (words[0] == "rating")
        gift.rating = int(ScriptDriver::Number(words[1]));
    else
        throw Failure("grant pieces, billets, jetons, a card, an item or a rating");
    Hook("grant", ToJson(gift));
    The<RankedService>().Refresh();
    The<Wallet>().Refresh();
    The<CollectionService>().Refresh();
}

/// Removes the welcome gift: otherwise its window would cover the home screen in every script.
void DropWelcome(ScriptDriver& driver) {
    const std::string player = Player(driver);
    OwnServer().Do([&](Work& work) {
        for (const Reward& gift : Inbox::List(work, player))
            if (!RewardService::IsDaily(gift))
                work.store.Run("DELETE FROM inbox WHERE account = ? AND id = ?", player, gift.id);
    });
    Await(driver, The<RewardService>().ReadAgain());
}

void NewPlayer(ScriptDriver& driver, const Arguments& words) {
    const std::string how = words.size() > 2 ? words[2] : "";
    if (!how.empty() && how != "welcomed" && how != "guided") throw Failure("a player can be welcomed or guided");
    if (!Await(driver, BecomeNewPlayer(words[0], int(ScriptDriver::Number(words[1])), how == "guided")))
        throw Failure("no such player can be made");
    if (how != "welcomed") DropWelcome(driver);
    Scenes::Load("Navigation");
    driver.Frame();
}

void Balance(ScriptDriver& driver, const Arguments& words) {
    const std::string player = Player(driver);
    Gift held;
    OwnServer().Do([&](Work& work) {
        const Money money = Wallets::Of(work, player);
        held.pieces = money.pieces, held.billets = money.billets, held.jetons = money.jetons;
    });
    const int* currency = held.Currency(words[0]);
    if (!currency) throw Failure("a balance is of pieces, billets or jetons");
    if (*currency != int(ScriptDriver::Number(words[1]))) throw Failure("it is " + std::to_string(*currency));
}

void NextCall(ScriptDriver&, const Arguments& words) {
    const std::string how = words[1] == "lost"         ? "reply_lost"
                            : words[1] == "unanswered" ? "request_lost"
                            : words[1] == "refused"    ? "400"
                                                       : "";
    if (how.empty()) throw Failure("a call can be lost, unanswered or refused");
    Hook("fail", ToJson(TestHooks::Failure{.procedure = words[0], .how = how}));
}

void SetClock(ScriptDriver&, const Arguments& words) {
    std::tm day{};
    if (std::sscanf(words[0].c_str(), "%d-%d-%d %d:%d", &day.tm_year, &day.tm_mon, &day.tm_mday, &day.tm_hour,
                    &day.tm_min) != 5)
        throw Failure("write it so: clock \"2026-03-14 23:30\"");
    day.tm_year -= 1900;
    day.tm_mon -= 1;
    Hook("clock", "{\"set\":" + std::to_string(timegm(&day)) + "}");
}

// ---- Videos and crashes

void UseTrialVideos() {
    The<MonetizationService>().network = std::make_shared<TrialAdNetwork>(
        [](const std::string& ticket) { Hook("verify_ad", "{\"ticket\":" + ToJson(ticket) + "}"); });
}

void NextVideo(ScriptDriver&, const Arguments& words) {
    using Video = TrialAdNetwork::Video;
    const std::map<std::string, Video> ways{
        {"plays", Video::Plays}, {"fails", Video::Fails}, {"closed", Video::ClosedEarly}, {"silent", Video::Silent}};
    const auto way = ways.find(words[0]);
    auto* network = dynamic_cast<TrialAdNetwork*>(The<MonetizationService>().network.get());
    if (way == ways.end() && words[0] != "dead") throw Failure("a video plays, fails, is closed or silent, or dead");
    if (!network) throw Failure("the server isn't this game's own");
    network->silent = way == ways.end();
    if (way != ways.end()) network->next = way->second;
}

struct ToldLine {
    std::string event, flow_id;
    VORLANE_RECORD(event, flow_id)
};

/// Events by run (flow id), as the server has stored them; crash notes have no flow id.
std::map<std::string, std::vector<std::string>> ReadStatistics() {
    std::map<std::string, std::vector<std::string>> flows;
    std::error_code none;
    for (const char* kind : {"statistics", "crashes"})
        for (const auto& day : std::filesystem::directory_iterator(Resources::DataFolder() / kind, none))
            for (const std::string& line : Split(Files::ReadText(day.path()).value_or(""), '\n'))
                if (const auto told = FromJson<ToldLine>(line)) flows[told->flow_id].push_back(told->event);
    return flows;
}

void ExpectTold(ScriptDriver&, const Arguments& words) {
    const auto flows = ReadStatistics();
    if (words[0] == "nothing") {
        if (!flows.empty()) throw Failure("something was told");
        return;
    }
    const auto hasAll = [wanted = Split(words[0], ' ')](const auto& flow) {
        size_t found = 0;
        for (const std::string& event : flow.second) found += found < wanted.size() && event == wanted[found];
        return found == wanted.size();
    };
    if (std::ranges::none_of(flows, hasAll)) throw Failure("that was never told, or not in this order");
}

/// Crashes a forked copy of the game: it leaves the same crash note, and the script can go on.
void DieBySignal() {
    const pid_t copy = fork();
    if (copy == 0) {
        constexpr rlimit none{};
        setrlimit(RLIMIT_CORE, &none);
        raise(SIGSEGV);
        _exit(0);
    }
    int status = 0;
    if (copy < 0 || waitpid(copy, &status, 0) != copy || status == 0) throw Failure("the game didn't die");
}

// ---- The end

/// Replaces the process with a new game at once. Nothing is saved or closed, as when a phone kills the game.
void Restart(const Options& options, const ScriptDriver& driver) {
    const Resumption next{.line = driver.Line(),
                          .clock = GameServer::Now(),
                          .temporary = options.data.empty() || (options.resumption && options.resumption->temporary)};
    std::vector<std::string> words;
    for (size_t i = 0; i < options.words.size(); ++i) {
        if (options.words[i] == "--data" || options.words[i] == "--resume")
            ++i;
        else
            words.push_back(options.words[i]);
    }
    words.insert(words.end(), {"--data", Resources::DataFolder().string(), "--resume", ToJson(next)});
    std::vector<char*> list;
    for (std::string& word : words) list.push_back(word.data());
    list.push_back(nullptr);
    std::fflush(nullptr);
    execv("/proc/self/exe", list.data());
    throw Failure("the game can't start again");
}

}  // namespace

void AddGameCommands(const Options& options) {
    ScriptDriver::Register("player", "NAME CLUB | NAME CLUB HOW", NewPlayer);
    ScriptDriver::Register("open", "NAME | NAME ABOUT", Open);
    ScriptDriver::Register("grant", "WHAT AMOUNT | item ID COUNT", Grant);
    ScriptDriver::Register("balance", "CURRENCY AMOUNT", Balance);
    ScriptDriver::Register("next", "CALL HOW", NextCall);
    ScriptDriver::Register("clock", "TIME", SetClock);
    ScriptDriver::Register("offline", "", [](ScriptDriver&, auto&) {
        if (TunnelTransport* tunnel = GameServer::Tunnel()) return tunnel->Enter();
        Hook("down", "{\"seconds\":1e9}");
        Hook("drop_live", AboutPlayer());
    });
    ScriptDriver::Register("online", "", [](ScriptDriver&, auto&) {
        if (TunnelTransport* tunnel = GameServer::Tunnel()) return tunnel->Leave();
        Hook("down", "{\"seconds\":0}");
    });
    ScriptDriver::Register("slow", "SECONDS", [](ScriptDriver&, const Arguments& words) {
        Hook("delay", ToJson(TestHooks::Delay{.seconds = ScriptDriver::Number(words[0])}));
    });
    ScriptDriver::Register("opponent", "SCRIPT", [](ScriptDriver&, const Arguments& words) {
        Hook("play", ToJson(ScriptedOpponent::Call{.script = words[0]}));
    });
    ScriptDriver::Register("server", "HOOK | HOOK BODY", [](ScriptDriver&, const Arguments& words) {
        Hook(words[0], words.size() > 1 ? words[1] : AboutPlayer());
    });
    ScriptDriver::Register("video", "HOW", NextVideo);
    if (GameServer::InScript()) UseTrialVideos();
    ScriptDriver::Register("told", "EVENTS", ExpectTold);
    ScriptDriver::Register("crash", "", [&options](ScriptDriver& driver, auto&) {
        DieBySignal();
        Restart(options, driver);
    });
    ScriptDriver::Register("restart", "", [&options](ScriptDriver& driver, auto&) { Restart(options, driver); });
}

}  // namespace Vorlane
