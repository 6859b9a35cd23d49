/*
 * Lists the notices that NoticeService holds and keeps their ages and buttons up to date. A change
 * in the service, a one-second timer and Build all lead to Update, which makes fresh lines and
 * compares them with those in the list. If the ids are the same, it replaces single rows;
 * otherwise it fills the list anew. What counts as new is measured against seenBefore, which is
 * read once at creation, before Update tells the service that the notices have been seen.
 */
#include "social/NotificationsWindow.h"

#include <algorithm>

#include "backend/ServerLink.h"
#include "base/Texts.h"
#include "engine/TaskTools.h"
#include "ui/GameUi.h"

namespace Vorlane {

Window::Frame NotificationsWindow::GetFrame() const {
    // Screens narrower than 3:2 get a taller window: 1024 x 768 is below 1.5 * 768 = 1152 and gets
    // 1780 x 1120, while 1920 x 1080 is above 1620 and gets 1900 x 850.
    const Vec2 screen = Get<Rect>()->Size();
    return {.title = Texts::Get("Notif_Title", "NOTIFICATIONS"),
            .size = screen.x < 1.5f * screen.y ? Vec2(1780, 1120) : Vec2(1900, 850),
            .middle = {0, -76},
            .layer = Layers::UnderHeader};
}

void NotificationsWindow::OnCreated() {
    auto& service = The<NoticeService>();
    // Must be read before the first Update, whose MarkSeen call moves this limit; afterwards no
    // notice would count as new.
    seenBefore = service.SeenUntil();
    service.Changed.Add(this, [this] {
        // Set before Update, which ignores an empty result until then.
        answered = true;
        Update();
    });
    The<ServerLink>().AvailabilityChanged.Add(this, [](bool available) {
        if (available) The<NoticeService>().Refresh();
    });
    UpdateRegularly();
}

void NotificationsWindow::Build(Rect& page) {
    // Build can run again after a resize. The new list is empty, so Update has to fill it as if
    // for the first time.
    shown = false;
    emptyNote = Ui::Group(page, "Rien", Fill(0, 10, 0, 0));
    list = Ui::List<Line>(page, {.place = Fill(-14, -26, -14, -8), .cell = {0, 160}, .gap = {0, 14}},
                          [this](Rect& cell, const Line& line) { AddRow(cell, line); });
    list->Load([this] { return Load(); });
    // Shows what the service already knows, without waiting for the refresh that Load starts.
    Update();
}

Task<Reply<std::vector<NotificationsWindow::Line>>> NotificationsWindow::Load() {
    // The reply takes over the outcome of the refresh, but its value is filled either way, so a
    // failure still carries the notices known so far.
    Reply<std::vector<Line>> reply(co_await The<NoticeService>().Refresh());
    reply.value = Lines();
    co_return reply;
}

std::vector<NotificationsWindow::Line> NotificationsWindow::Lines() const {
    const auto& service = The<NoticeService>();
    std::vector<Line> lines;
    for (const Notice& notice : service.Current().notices) {
        lines.push_back({notice, NoticeText::Of(notice, service.AgeOf(notice), service.IsOpen(notice))});
        // Times are compared as text, which works only while their alphabetical order is also
        // their order in time. A notice exactly at the limit counts as seen.
        lines.back().text.isNew = notice.create_time > seenBefore;
    }
    return lines;
}

/// Updates the ages, and removes the buttons of expired challenges.
Task<> NotificationsWindow::UpdateRegularly() {
    for (;;) {
        // Waits before the first Update, so that none runs from within OnCreated.
        co_await Delay(1);
        Update();
    }
}

/// Rebuilds only the rows that have changed, so that no button is replaced while it is pressed.
void NotificationsWindow::Update() {
    auto& service = The<NoticeService>();
    if (!service.Loaded()) return;
    std::vector<Line> lines = Lines();
    if (lines.empty() && !answered) return;  // the list shows that it is loading or has failed
    // Repeated on each update, so that notices arriving while the window is open count as seen the
    // next time it opens.
    service.MarkSeen();
    const auto& known = list->Items();
    const auto id = [](const Line& line) { return line.notice.id; };
    // Two empty lists are equal too, so without "shown" the note for an empty list would never be
    // built. The exchange stands first so that the flag is set on the first pass, whatever the
    // comparison would say.
    if (std::exchange(shown, true) && std::ranges::equal(lines, known, {}, id, id)) {
        for (size_t i = 0; i < lines.size(); ++i)
            if (lines[i].text != known[i].text) list->SetItem(i, lines[i]);
        return;
    }
    // Reached on the first fill and whenever a notice has come, gone or moved.
    list->SetItems(lines);
    GameUi::Clear(*emptyNote);
    if (lines.empty()) {
        Ui::Box(*emptyNote, "Cloche",
                {.place = Around({0.5f, 0.62f}, Vec2(280)), .sprite = MatchUi::Art("Home/bell"), .keepAspect = true});
        GameUi::Text(*emptyNote, "Texte",
                     {.text = Texts::Get("UI_NoNotifications", "Tu es à jour. Aucune nouvelle notification."),
                      .size = 50,
                      .place = Around({0.5f, 0.28f}, {1500, 130}),
                      .wrap = true});
    }
}

void NotificationsWindow::AddRow(Rect& cell, const Line& line) {
    const NoticeText& text = line.text;
    PlateLook look = GameUi::Look(Tone::Dark);
    look.radius = 30, look.gloss = 0.25f, look.shadow = 0;
    if (text.isNew) look.top = Color::Hex(0x2C9188), look.bottom = Color::Hex(0x1B635F);
    Plate& row = GameUi::Panel(cell, "Notification", Fill(0, 0, 0, 4), look);
    Ui::Box(row, "Image",
            {.place = Around({0, 0.5f}, Vec2(118), {86, 5}), .sprite = MatchUi::Art(text.picture), .keepAspect = true});
    // The button is 386 wide and 16 from the edge, 402 in all, so 430 keeps the text 28 away from
    // it. Without a button, the text may run almost to the edge.
    const float right = text.button.empty() ? 36 : 430;
    GameUi::Text(row, "Message",
                 {.text = text.message,
                  .size = 46,
                  .smallest = 32,
                  .place = Fill(176, 74, right, 14),
                  .align = Align::Left,
                  .ellipsis = true});
    GameUi::Text(row, "Heure",
                 {.text = text.ago,
                  .size = 38,
                  .place = Fill(176, 26, right, 88),
                  .color = text.isNew ? Color::Hex(0xD9F5EF) : GameUi::Muted,
                  .align = Align::Left});
    if (text.isNew) {
        PlateLook red = GameUi::Look(Tone::Red);
        red.radius = 18, red.line = 4, red.depth = 0, red.gloss = red.shadow = 0;
        GameUi::Panel(row, "Nouveau", Around({0, 1}, Vec2(36), {20, -16}), red);
    }
    if (text.button.empty()) return;
    auto& button = GameUi::Button(row, "Action",
                                  {.text = text.button,
                                   .size = 52,
                                   .tone = text.action == NoticeText::Action::Accept ? Tone::Gold : Tone::Teal,
                                   .place = Place{{1, 0}, {1, 1}, {1, 0.5f}, {-16, 3}, {386, -20}}});
    // Captures a copy of the line, because the reference belongs to the caller and the press comes
    // long after this method has returned.
    button.Clicked.Add(this, [this, line] { Act(line); });
}

void NotificationsWindow::Act(const Line& line) {
    // The challenge window gets the notice's content unparsed. Lines with Action::None don't get
    // here, as they have no button, so whatever isn't Accept leads to the friends.
    if (line.text.action == NoticeText::Action::Accept) {
        Close();
        Windows::Open("challenge", line.notice.content);
    } else {
        Windows::Open("friends");
    }
}

}  // namespace Vorlane
