// Writes statistics and crash notes from phones into the day's files.

#include "protocol/Telemetry.h"

#include <algorithm>

#include "server/DayFiles.h"
#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

// Texts are measured with size(), so their limit counts bytes, not characters.
constexpr size_t MostParameters = 24, LongestText = 200, MostFrames = 64, MostKeys = 16;

/// Keys that every line has. Parameters with these names would make the line ambiguous.
constexpr std::string_view OwnKeys[] = {"event",      "flow_id",        "event_seq",
                                        "elapsed_ms", "occurred_at_ms", "game_version"};

bool IsName(const std::string& name) {
    // An empty name passes all_of, so it needs its own test below.
    const bool plain =
        std::ranges::all_of(name, [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_'; });
    return plain && !name.empty() && name.size() <= 40;
}

// Also used for lists with too many entries: they get the same refusal as long texts.
void Check(bool shortEnough) {
    if (!shortEnough) throw Refusal{"too_long"};
}

void Check(const GameEvent& event) {
    if (!IsName(event.name) || event.flow.size() > 32) throw Refusal{"bad_request"};
    Check(event.parameters.size() <= MostParameters);
    for (const EventParameter& parameter : event.parameters) {
        // A parameter called "flow_id", for example, would put that key into the line twice, since
        // LineOf adds its own.
        const bool reserved = std::ranges::find(OwnKeys, parameter.name) != std::end(OwnKeys);
        if (!IsName(parameter.name) || reserved) throw Refusal{"bad_request"};
        Check(!parameter.text || parameter.text->size() <= LongestText);
    }
}

void Check(const CrashNote& note) {
    Check(note.trace.size() <= MostFrames && note.keys.size() <= MostKeys);
    for (const std::string* text : {&note.id, &note.kind, &note.reason, &note.build})
        Check(text->size() <= LongestText);
    for (const std::string& frame : note.trace) Check(frame.size() <= LongestText);
    for (const auto& [key, value] : note.keys) Check(key.size() <= LongestText && value.size() <= LongestText);
}

// Builds one JSON object on a single line, field by field. The constructor adds the first field,
// so the opening brace is there before Done closes it.
class Line {
public:
    explicit Line(const std::string& event) { Add("event", event); }

    template <class T>
    Line& Add(const std::string& name, const T& value) {
        text += (text.empty() ? "{" : ",") + ToJson(name) + ":" + ToJson(value);
        return *this;
    }
    std::string Done() const { return text + "}\n"; }

private:
    // The object so far, without its closing brace. Done returns a closed copy and leaves this
    // open.
    std::string text;
};

std::string LineOf(const GameEvent& event, const std::string& version) {
    Line line(event.name);
    for (const EventParameter& parameter : event.parameters) {
        // The first value that is set wins, in the order text, whole, number. A parameter with
        // none of them leaves no field in the line.
        if (parameter.text)
            line.Add(parameter.name, *parameter.text);
        else if (parameter.whole)
            line.Add(parameter.name, *parameter.whole);
        else if (parameter.number)
            line.Add(parameter.name, *parameter.number);
    }
    return line.Add("flow_id", event.flow)
        .Add("event_seq", event.sequence)
        .Add("elapsed_ms", event.elapsedMs)
        .Add("occurred_at_ms", event.occurredAtMs)
        .Add("game_version", version)
        .Done();
}

void Write(const Caller& caller, DayFolder& folder, const std::string& lines) {
    // A batch of nothing but repeats ends here as a success, so sending it again can't be refused
    // for lack of room.
    if (lines.empty()) return;
    if (!folder.HasRoomFor(caller.account, lines)) throw Refusal{"too_many"};
    if (!folder.Append(caller.account, lines, caller.now)) throw Refusal{"retry"};
}

void RefuseWhenDisabled(const Caller& caller) {
    if (!caller.settings.ads.analytics_enabled) throw Refusal{"disabled"};
}

// One bad event refuses the whole batch: lines are only collected in the loop and written after
// it, when all events have passed their checks.
Nothing ReceiveStatistics(Caller& caller, const StatisticsBatch& batch) {
    RefuseWhenDisabled(caller);
    Check(batch.events.size() <= StatisticsBatch::Most && batch.game_version.size() <= LongestText);
    DayFiles::Sender& sender = caller.dayFiles.SenderOf(caller.account);
    // The position is tracked in local copies, so a refusal halfway through leaves the sender as
    // it was.
    std::string lines, flow = sender.flow;
    int64_t last = sender.sequence;
    for (const GameEvent& event : batch.events) {
        Check(event);
        // After sequence 5 of a flow, a batch with 4, 5 and 6 of that flow only adds 6. An event
        // of another flow is accepted whatever its number, and counting goes on from there.
        if (event.flow == flow && event.sequence <= last) continue;  // sent again because the first answer got lost
        lines += LineOf(event, batch.game_version);
        flow = event.flow;
        last = event.sequence;
    }
    // Must come before the sender is updated. Write throws when it refuses, and the phone can then
    // send the same events again without having them skipped as repeats.
    Write(caller, caller.dayFiles.statistics, lines);
    sender.flow = flow;
    sender.sequence = last;
    return {};
}

Nothing ReceiveCrashes(Caller& caller, const CrashBatch& batch) {
    RefuseWhenDisabled(caller);
    Check(batch.notes.size() <= CrashBatch::Most);
    // A copy on purpose: ids only count as known once their lines are written.
    std::set<std::string> known = caller.dayFiles.SenderOf(caller.account).crashes;
    std::string lines;
    for (const CrashNote& note : batch.notes) {
        Check(note);
        // Skips a note that was stored before, and also one that appears twice in this batch.
        if (!known.insert(note.id).second) continue;
        Line line("crash");
        note.VisitFields([&](const char* name, const auto& value) { line.Add(name, value); });
        lines += line.Done();
    }
    Write(caller, caller.dayFiles.crashes, lines);
    // Reached only if Write didn't throw. Storing the ids earlier would lose the notes of a
    // refused batch, since the next attempt would skip them.
    caller.dayFiles.SenderOf(caller.account).crashes = std::move(known);
    return {};
}

}  // namespace

void AddTelemetry(Procedures& procedures) {
    procedures.Add("statistics_send", &ReceiveStatistics);
    procedures.Add("crashes_send", &ReceiveCrashes);
}

}  // namespace Vorlane
