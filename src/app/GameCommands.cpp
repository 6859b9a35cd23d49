/*
 * Gives scripts commands that change or check the account, the server, the network and the process
 * itself. Many of them send a JSON body to a hook of the embedded server, and some work on its
 * store directly; both bypass the game, so its services are then told to read again where that
 * matters. A command fails by throwing `Failure`. Restarting hands the script's position and clock
 * to the next process on its command line.
 */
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
#include "app/InterruptibleTransport.h"
#include "app/ScriptDriver.h"
#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "backend/GoogleSignIn.h"
#include "base/Files.h"
#include "base/Text.h"
#include "engine/InputSource.h"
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

constexpr float Timeout = 60;  // seconds

template <class T>
T WaitFor(ScriptDriver& driver, Task<T> task) {
    // The lambda refers to `task`, which this function owns by value, so it lives through the
    // wait. The result is read only after `Done`.
    if (!driver.WaitUntil([&] { return task.Done(); }, Timeout)) throw Failure("no result after 60 s");
    return task.Result();
}

// ---- The player

Task<bool> CreatePlayer(std::string name, int club, bool guided) {
    // The steps build on each other: the account has to exist before it can be renamed, and the
    // profile is made and saved for that account. The first one that reports a failure ends the
    // coroutine with false. The name is taken by value because the coroutine still needs it after
    // it was suspended.
    if (!co_await The<BackendSession>().BeginNewAccount()) co_return false;
    if (!co_await Backend::Call("account_rename", RenameCall{name})) co_return false;
    The<BackendSession>().Renamed(name);
    The<LocalizationManager>().Init();  // the profile keeps the phone's language, as after a real start
    auto& data = The<DataManager>();
    co_await data.InitLocalAndCloud();
    ProfileData* profile = data.CreateProfile(name, club);
    if (!profile) co_return false;
    // Set before `SaveGame`, so that the save contains it.
    profile->tutorial.skipped = !guided;
    co_await data.SaveGame();
    co_return The<BackendSession>().RememberCurrentAccount();
}

void Open(ScriptDriver& driver, const Arguments& words) {
    // The home screen is a scene and not a window, so it has its own way in. For a window, the
    // second word is passed on as what it is about, or an empty text.
    if (words[0] == "home") {
        if (!Scenes::Load("Navigation")) throw Failure("the home screen can't be loaded");
    } else if (!Windows::Exists(words[0]) || !Windows::Open(words[0], words.size() > 1 ? words[1] : "")) {
        throw Failure("no window is called \"" + words[0] + "\"");
    }
    driver.Wait(0.5f);
}

/// Returns the player's id, once somebody is signed in.
std::string WaitForPlayer(ScriptDriver& driver) {
    if (!driver.WaitUntil([] { return The<BackendSession>().IsLoggedIn(); }, Timeout))
        throw Failure("nobody is signed in");
    return The<BackendSession>().UserId();
}

// ---- The server

constexpr const char* NeedsEmbedded = "this command needs the embedded server: start the game without --server";

// Turns any status but 200 into a failure of the script, with the server's own explanation. A hook
// that didn't work thus can't go unnoticed until a later step.
void CallHook(const std::string& name, const std::string& body) {
    EmbeddedServer* embedded = GameServer::Embedded();
    if (!embedded) throw Failure(NeedsEmbedded);
    const ServerAnswer answer = embedded->Hook(name, body);
    if (answer.status != 200) throw Failure("the server refused \"" + name + "\": " + answer.body);
}

// Checks `Get()` as well, because the embedded server may exist while it has no `Server` to hand
// out.
Server& ScriptServer() {
    EmbeddedServer* embedded = GameServer::Embedded();
    if (!embedded || !embedded->Get()) throw Failure(NeedsEmbedded);
    return *embedded->Get();
}

/// What an account gets or has, in the format of the server's "grant" hook.
struct Holdings {
    std::string user;
    int pieces = 0, billets = 0, jetons = 0;
    std::vector<ItemCount> items;
    std::optional<int> rating;

    // Points into this object, so that `Grant` can write the amount and `Balance` can read it.
    // Null means that the word is no currency: `Grant` then tries its other kinds, while `Balance`
    // fails.
    int* Currency(std::string_view name) {
        return name == "pieces" ? &pieces : name == "billets" ? &billets : name == "jetons" ? &jetons : nullptr;
    }
    VORLANE_RECORD(user, pieces, billets, jetons, items, rating)
};

/// The body for hooks that only need the player's id.
std::string BodyWithPlayerId() {
    // Sets only `user`, which has to remain the first member for this. It doesn't wait for a
    // sign-in, unlike `WaitForPlayer`.
    return ToJson(Holdings{The<BackendSession>().UserId()});
}

void Grant(ScriptDriver& driver, const Arguments& words) {
    Holdings gift;
    gift.user = WaitForPlayer(driver);
    // "pieces 500" sets `pieces` to 500 and leaves the rest at zero. A card or an item counts once
    // unless a third word gives the number. An unknown word throws before the hook is called, so
    // nothing is granted.
    if (int* currency = gift.Currency(words[0]))
        *currency = int(ScriptDriver::Number(words[1]));
    else if (words[0] == "card" || words[0] == "item")
        gift.items = {{words[1], words.size() > 2 ? int(ScriptDriver::Number(words[2])) : 1}};
    else if (words[0] == "rating")
        gift.rating = int(ScriptDriver::Number(words[1]));
    else
        throw Failure("only pieces, billets, jetons, card, item and rating can be granted");
    CallHook("grant", ToJson(gift));
    // The hook changed only the server's data, so the services that show it are refreshed.
    The<RankedService>().Refresh();
    The<Wallet>().Refresh();
    The<CollectionService>().Refresh();
}

/// Otherwise the gift's window would cover the home screen in every script.
void DeleteWelcomeGift(ScriptDriver& driver) {
    const std::string player = WaitForPlayer(driver);
    // Daily rewards stay in the inbox; everything else in it is deleted for this player.
    ScriptServer().Do([&](Work& work) {
        for (const Reward& gift : Inbox::List(work, player))
            if (!RewardService::IsDaily(gift))
                work.store.Run("DELETE FROM inbox WHERE account = ? AND id = ?", player, gift.id);
    });
    // The rows were deleted behind the game's back, so its list of rewards has to be read again
    // before the script goes on.
    WaitFor(driver, The<RewardService>().ReadAgain());
}

void NewPlayer(ScriptDriver& driver, const Arguments& words) {
    // Checked before the account is made, so a misspelt word leaves no player behind. "guided"
    // keeps the tutorial but loses the welcome gift, "welcomed" keeps the gift but skips the
    // tutorial, and without a word both are gone.
    const std::string how = words.size() > 2 ? words[2] : "";
    if (!how.empty() && how != "welcomed" && how != "guided")
        throw Failure("after the club, only welcomed or guided may follow");
    if (!WaitFor(driver, CreatePlayer(words[0], int(ScriptDriver::Number(words[1])), how == "guided")))
        throw Failure("the player can't be created");
    // Has to come before the home screen is loaded, as that is where the gift's window would
    // appear.
    if (how != "welcomed") DeleteWelcomeGift(driver);
    Scenes::Load("Navigation");
    driver.Frame();
}

void Balance(ScriptDriver& driver, const Arguments& words) {
    const std::string player = WaitForPlayer(driver);
    Holdings held;
    // Reads the server's store and not the game's own `Wallet`, so the check holds even if the
    // game shows an outdated amount. `held` is used right after, so `Do` must have run the lambda
    // by the time it returns.
    ScriptServer().Do([&](Work& work) {
        const Money money = Wallets::Of(work, player);
        held.pieces = money.pieces, held.billets = money.billets, held.jetons = money.jetons;
    });
    const int* currency = held.Currency(words[0]);
    if (!currency) throw Failure("the currencies are pieces, billets and jetons");
    if (*currency != int(ScriptDriver::Number(words[1]))) throw Failure("the balance is " + std::to_string(*currency));
}

void FailNextCall(ScriptDriver&, const Arguments& words) {
    // The words are easily confused: "lost" concerns the reply, "unanswered" the request. An
    // unknown word leaves `how` empty and fails before the hook is called.
    const std::string how = words[1] == "lost"         ? "reply_lost"
                            : words[1] == "unanswered" ? "request_lost"
                            : words[1] == "refused"    ? "400"
                                                       : "";
    if (how.empty()) throw Failure("a request can be lost, unanswered or refused");
    CallHook("fail", ToJson(TestHooks::Failure{.procedure = words[0], .how = how}));
}

void SetClock(ScriptDriver&, const Arguments& words) {
    std::tm day{};
    if (std::sscanf(words[0].c_str(), "%d-%d-%d %d:%d", &day.tm_year, &day.tm_mon, &day.tm_mday, &day.tm_hour,
                    &day.tm_min) != 5)
        throw Failure("write the time like this: clock \"2026-03-14 23:30\"");
    // `tm` counts years from 1900 and months from 0, so 2026-03 becomes 126 and 2. `timegm` takes
    // the time as UTC: "2026-03-14 23:30" gives 1773531000. The seconds are 0 because `day` starts
    // zeroed.
    day.tm_year -= 1900;
    day.tm_mon -= 1;
    CallHook("clock", "{\"set\":" + std::to_string(timegm(&day)) + "}");
}

// ---- Signing in

/// From now on, the phone has a Google sign-in that answers like this.
void AnswerGoogle(ScriptDriver&, const Arguments& words) {
    using Google = GoogleSignIn;
    Google::webClientId = "script";
    // Copies the word, since the lambda is called long after this command has ended. For "silent"
    // it never calls `answer`, so the sign-in stays pending.
    Google::Platform = [who = words[0]](auto&, const std::function<void(Google::Result)>& answer) {
        if (who == "cancelled")
            answer({.status = Google::Status::Cancelled});
        else if (who != "silent")
            answer({Google::Status::Success, "google:" + who});
    };
}

void TypeMailedCode(ScriptDriver& driver, const Arguments&) {
    const std::string code = ScriptServer().Hooks()->LastCode();
    if (code.empty()) throw Failure("no code was mailed");
    if (!TextInput::IsOpen()) throw Failure("no text field is open: tap one first");
    // The code goes in as one piece of text, not digit by digit, and needs an open field to
    // receive it.
    InputSource::Key({Keystroke::Text, code});
    driver.Frame();
}

// ---- Videos and crashes

void UseTrialAds() {
    // The network's tickets go straight to a server hook, which only the embedded server offers.
    // `ToJson` adds the quotes and escapes the ticket.
    The<MonetizationService>().network = std::make_shared<TrialAdNetwork>(
        [](const std::string& ticket) { CallHook("verify_ad", "{\"ticket\":" + ToJson(ticket) + "}"); });
}

void NextVideo(ScriptDriver&, const Arguments& words) {
    using Video = TrialAdNetwork::Video;
    const std::map<std::string, Video> videos{
        {"plays", Video::Plays}, {"fails", Video::Fails}, {"closed", Video::ClosedEarly}, {"silent", Video::Silent}};
    const auto video = videos.find(words[0]);
    // "dead" is a state of the whole network and not an outcome of one video, so it has a flag of
    // its own. Any other valid word clears that flag again.
    const bool dead = words[0] == "dead";
    if (video == videos.end() && !dead) throw Failure("a video plays, fails, or is closed, silent or dead");
    // Null when `AddGameCommands` found no embedded server and so never put the trial network in
    // place.
    auto* network = dynamic_cast<TrialAdNetwork*>(The<MonetizationService>().network.get());
    if (!network) throw Failure(NeedsEmbedded);
    network->dead = dead;
    if (!dead) network->next = video->second;
}

struct StoredEvent {
    std::string event, flow_id;
    VORLANE_RECORD(event, flow_id)
};

/// The names of all events that the server has stored, by run of the game (flow id). Crash reports have no flow id.
std::map<std::string, std::vector<std::string>> ReadEvents() {
    std::map<std::string, std::vector<std::string>> flows;
    // With an error code, a folder that doesn't exist yet counts as empty instead of throwing.
    // Lines that can't be read as an event, such as the empty one after the last line break, are
    // skipped.
    std::error_code none;
    for (const char* kind : {"statistics", "crashes"})
        for (const auto& day : std::filesystem::directory_iterator(Resources::DataFolder() / kind, none))
            for (const std::string& line : Split(Files::ReadText(day.path()).value_or(""), '\n'))
                if (const auto stored = FromJson<StoredEvent>(line)) flows[stored->flow_id].push_back(stored->event);
    return flows;
}

void ExpectEvents(ScriptDriver&, const Arguments& words) {
    const auto flows = ReadEvents();
    if (words[0] == "nothing") {
        if (!flows.empty()) throw Failure("the game has sent events");
        return;
    }
    // Other events may come in between: for "a b", the run a, c, b raises `found` to 1, 1, 2 and
    // matches, while b, a only reaches 1. Checking `found` against the size first keeps the index
    // in range once all are found. Events of different runs are never combined.
    const auto hasAllInOrder = [wanted = Split(words[0], ' ')](const auto& flow) {
        size_t found = 0;
        for (const std::string& event : flow.second) found += found < wanted.size() && event == wanted[found];
        return found == wanted.size();
    };
    if (std::ranges::none_of(flows, hasAllInOrder))
        throw Failure("no run of the game has sent these events in this order");
}

/// Crashes a forked copy of the game: it writes the same crash report, and the script can go on.
void CrashCopy() {
    const pid_t copy = fork();
    if (copy == 0) {
        // A core limit of zero keeps the deliberate crash from leaving a core dump.
        constexpr rlimit none{};
        setrlimit(RLIMIT_CORE, &none);
        raise(SIGSEGV);
        // Reached only if the signal didn't end the copy. `_exit` skips the exit handlers and the
        // output buffers, which belong to the real game. The status 0 then tells the parent that
        // there was no crash.
        _exit(0);
    }
    int status = 0;
    if (copy < 0 || waitpid(copy, &status, 0) != copy || status == 0) throw Failure("the game didn't crash");
}

// ---- Restarting

/// Replaces the process with a new game at once. Nothing is saved or closed, as when a phone kills the game.
void Restart(const Options& options, const ScriptDriver& driver) {
    // `temporary` has to be passed on because the new command line names the data folder in any
    // case, so the next process couldn't tell from `--data` whether it is a temporary one.
    const RestartState next{
        .line = driver.Line(), .clock = GameServer::Now(), .temporary = options.UsesTemporaryData()};
    std::vector<std::string> arguments;
    // Drops the earlier `--data` and `--resume` with their values, so that they don't pile up over
    // several restarts: `--script a --resume OLD` becomes `--script a --data DIR --resume NEW`.
    for (size_t i = 0; i < options.commandLine.size(); ++i) {
        if (options.commandLine[i] == "--data" || options.commandLine[i] == "--resume")
            ++i;  // skips its value, too
        else
            arguments.push_back(options.commandLine[i]);
    }
    arguments.insert(arguments.end(), {"--data", Resources::DataFolder().string(), "--resume", ToJson(next)});
    std::vector<char*> pointers;
    // The pointers lead into the strings of `arguments`, which must not change from here on.
    // `execv` expects a null pointer at the end.
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    // `execv` discards what is still buffered, so the output has to be written first. It returns
    // only if it fails, which is why the next line after it can simply throw.
    std::fflush(nullptr);
    execv("/proc/self/exe", pointers.data());
    throw Failure("the game can't be restarted");
}

}  // namespace

// Call it after `GameServer::Open`, as the trial ads depend on the embedded server being there.
// The crash and restart commands keep a reference to `options`, which has to outlive them.
void AddGameCommands(const Options& options) {
    ScriptDriver::Register("player", "NAME CLUB | NAME CLUB HOW", NewPlayer);
    ScriptDriver::Register("open", "NAME | NAME ABOUT", Open);
    ScriptDriver::Register("grant", "WHAT AMOUNT | item ID COUNT", Grant);
    ScriptDriver::Register("balance", "CURRENCY AMOUNT", Balance);
    ScriptDriver::Register("next", "CALL HOW", FailNextCall);
    ScriptDriver::Register("clock", "TIME", SetClock);
    ScriptDriver::Register("offline", "", [](ScriptDriver&, auto&) {
        if (InterruptibleTransport* remote = GameServer::Remote()) return remote->Disconnect();
        // 1e9 seconds are more than 31 years, so the server stays down until "online" sets 0. The
        // live connection is dropped by a hook of its own.
        CallHook("down", "{\"seconds\":1e9}");
        CallHook("drop_live", BodyWithPlayerId());
    });
    ScriptDriver::Register("online", "", [](ScriptDriver&, auto&) {
        if (InterruptibleTransport* remote = GameServer::Remote()) return remote->Reconnect();
        CallHook("down", "{\"seconds\":0}");
    });
    ScriptDriver::Register("slow", "SECONDS", [](ScriptDriver&, const Arguments& words) {
        CallHook("delay", ToJson(TestHooks::Delay{.seconds = ScriptDriver::Number(words[0])}));
    });
    ScriptDriver::Register("opponent", "SCRIPT", [](ScriptDriver&, const Arguments& words) {
        CallHook("play", ToJson(ScriptedOpponent::Call{.script = words[0]}));
    });
    ScriptDriver::Register("server", "HOOK | HOOK BODY", [](ScriptDriver&, const Arguments& words) {
        CallHook(words[0], words.size() > 1 ? words[1] : BodyWithPlayerId());
    });
    ScriptDriver::Register("google", "NAME|cancelled|silent", AnswerGoogle);
    ScriptDriver::Register("code", "", TypeMailedCode);
    ScriptDriver::Register("video", "HOW", NextVideo);
    if (GameServer::Embedded()) UseTrialAds();
    ScriptDriver::Register("told", "EVENTS", ExpectEvents);
    // The copy writes the crash report while this process is still whole; then the game starts
    // anew, as after a real crash.
    ScriptDriver::Register("crash", "", [&options](ScriptDriver& driver, auto&) {
        CrashCopy();
        Restart(options, driver);
    });
    ScriptDriver::Register("restart", "", [&options](ScriptDriver& driver, auto&) { Restart(options, driver); });
}

}  // namespace Vorlane
