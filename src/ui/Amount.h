#pragma once
#include <cstdint>
#include <memory>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

enum class Currency { Pieces, Billets, Jetons };

/// An amount of currency: its icon, and a number that counts to its new value.
class Amount : public Component {
public:
    void Build(Currency currency, bool withPlus);
    /// The first value shows at once; later ones count up or down.
    void Set(int64_t value);
    int64_t Value() const { return value; }
    Event<> PlusClicked;

    static std::shared_ptr<Sprite> Icon(Currency currency);
    static Color Ink(Currency currency);  // for amounts written as text

private:
    void OnDisabled() override;
    void Write(int64_t shown);
    Routine Count(int64_t from, int64_t to);

    Ref<Label> number;
    Ref<Image> icon;
    Routine counting;
    int64_t value = 0;
    bool known = false;
};

namespace Ui {
struct AmountOptions {
    Place place = At(Anchor::Centre, {330, 84});
    Currency currency = Currency::Pieces;
    bool plus = false;
};
/// Shows three dots until the first Set().
Vorlane::Amount& Amount(Component& parent, const AmountOptions& options);
}  // namespace Ui

}  // namespace Vorlane
