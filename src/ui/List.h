#pragma once
// A list or grid that loads its items asynchronously. It shows a spinner, a text when it is empty, or an error with a
// retry button. Only the answer to the latest request is used.
//
//     list = Ui::List<ShopItem>(page, {.cell = {300, 420}, .columns = 0},
//                               [this](Rect& cell, const ShopItem& item) { … });
//     list->Load([tab] { return Shop::Items(tab); });  // a Task<Reply<std::vector<ShopItem>>>

#include <functional>
#include <string>
#include <vector>

#include "base/Outcome.h"
#include "engine/Task.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

struct ListOptions {
    Place place = Fill();
    Vec2 cell{0, 130};  // width 0: share the full width
    Vec2 gap{18, 18};
    int columns = 1;    // 0: as many as fit
    std::string empty;  // text for an empty list
    float foot = 0;     // space below the last row, for controls that cover the list
};

/// The part that doesn't depend on the item type. Cells are filled when they come near the visible area; in grids,
/// those far away are destroyed to free their pictures.
class ListView : public Component {
public:
    void Setup(const ListOptions& options);
    /// Refills one cell, if it is filled at all.
    void Refresh(int index);
    /// The visible share of a cell, 0 to 1.
    float Visible(int index) const;
    int FirstVisible() const;
    /// Scrolls to this item; while the list is empty, as soon as it has items.
    void ShowFrom(int index) { firstWanted = index, arranged = false; }
    void SetEmpty(std::string text) { options.empty = std::move(text); }

protected:
    enum class State { Loading, Ready, Failed };
    void Show(State state);
    void SetCount(int items, bool keepPlace);  // keepPlace: stay at the same scroll position
    virtual void FillCell(Rect& cell, int index) = 0;
    virtual Task<Outcome> Retry() = 0;

private:
    void OnRectChanged() override { arranged = false; }
    void OnLateFrame() override;
    void Arrange();
    void FillNear();
    Place CellPlace(int index) const;
    void ShowFailure();
    Task<> RetryForPlayer();

    ListOptions options;
    Ref<ScrollView> scroll;
    Ref<Rect> status;  // the spinner, or a text instead of items
    struct Cell {
        Ref<Rect> rect;
        bool filled = false;
    };
    std::vector<Cell> cells;
    Vec2 cellSize{0};
    int columns = 1;
    int firstWanted = 0;  // see ShowFrom; 0: none
    bool arranged = false;
    bool refilled = false;  // cells that were visible must be back in the next picture
};

template <class T>
class List : public ListView {
public:
    using Source = std::function<Task<Reply<std::vector<T>>>()>;

    std::function<void(Rect& cell, const T& item)> fill;

    /// Shows `known` until the answer arrives.
    void Load(Source from, std::vector<T> known = {}) {
        source = std::move(from);
        items = std::move(known);
        SetCount(int(items.size()), false);
        if (!items.empty()) Show(State::Ready);
        Reload();
    }
    /// Loads again; the current items stay until the answer arrives.
    void Reload() {
        if (source) Request(++latestRequest, source);
    }
    void SetItems(std::vector<T> to) {
        ++latestRequest;  // ignores the answer to a running request
        Put(std::move(to));
    }
    /// Refills only this item's cell.
    void SetItem(size_t index, T to) {
        items[index] = std::move(to);
        Refresh(int(index));
    }
    const std::vector<T>& Items() const { return items; }

private:
    Task<Outcome> Request(int number, Source from) {
        if (items.empty()) Show(State::Loading);
        Reply<std::vector<T>> reply = co_await Call(from);
        // The account changed during the call: request the new account's items.
        if (number == latestRequest && reply.outcome.end == Outcome::Stale) reply = co_await Call(from);
        if (number != latestRequest) co_return Outcome{Outcome::Stale};
        if (reply)
            Put(std::move(*reply));
        else if (items.empty())
            Show(State::Failed);
        co_return reply.outcome;
    }
    /// An exception counts as a lost connection.
    static Task<Reply<std::vector<T>>> Call(Source from) {
        const auto call = from();
        co_await call.Ended();
        if (call.Succeeded()) co_return call.Result();
        co_return Outcome{Outcome::Offline, {}};
    }
    void Put(std::vector<T> to) {
        const bool keepPlace = !items.empty();
        items = std::move(to);
        SetCount(int(items.size()), keepPlace);
        Show(State::Ready);
    }
    void FillCell(Rect& cell, int index) override { fill(cell, items[size_t(index)]); }
    Task<Outcome> Retry() override { return Request(++latestRequest, source); }

    Source source;
    std::vector<T> items;
    int latestRequest = 0;
};

namespace Ui {

template <class T>
Vorlane::List<T>& List(Component& parent, const ListOptions& options,
                       std::function<void(Rect& cell, const T& item)> fill) {
    auto& list = Group(parent, "Liste", options.place).template AddSibling<Vorlane::List<T>>();
    list.fill = std::move(fill);
    list.Setup(options);
    return list;
}

}  // namespace Ui

}  // namespace Vorlane
