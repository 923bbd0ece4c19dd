/*
 * Turns an asset name into a new display object. An ending of "Scale3" or "Scale9" is cut off and
 * the rest looked up in a table of cuts, which gives a sliced image if an atlas has the picture
 * too. Otherwise the full name is tried as a plain picture, and after that a small quad stands in,
 * so callers never get null. The two skin functions only append the ending and go the same way.
 */
#include "services/AssetRepository.h"

#include <string_view>

#include "base/Log.h"
#include "services/AtlasManager.h"
#include "velum/Quad.h"
#include "velum/controls/SlicedImage.h"

namespace {

using Direction = velum::SlicedImage::Direction;

// Where skins are cut. All numbers are units.
struct Scale3 {
    // Measured along the direction: with 14 and 6 the middle part runs from 14 to 20, and the last
    // part is whatever remains of the picture.
    double first, middle;
    std::string_view assetIds;  // with blanks around each
    Direction direction = Direction::horizontal;
};
// The first row that holds a name wins, so a name belongs in one row only. Keep the blank at both
// ends of each list, or its first or last name is no longer found.
constexpr Scale3 scale3Skins[] = {
    {50, 6, " MFBigBlueButtonBg "},
    {14, 6, " LargeButtonBg LargeButtonFg BattleReportDarkBg "},
    {11, 6, " MediumButtonBg MediumButtonFg ButtonBlackLight BattleBarBg "},
    {9, 6, " TimeBg ProgressbarBg BattleProgressBarFg "},
    {8, 6, " ProgressbarFill ProgressbarFillLight "},
    {7, 6, " LargeProgressBarBg AbilityButtonFg "},
    {6, 6,
     " LargeProgressBarFill MFProgressBarBg MFProgressBarFill MFProgressBarFillLight TroopPortraitFrame "},
    {3, 6, " LargeProgressBarFillLight "},
    {10, 6, " EnergyProgressFrame MFResourceBg WindowResourcesBg "},
    {10, 5, " LevelProgressBarBg LevelProgressBarFill "},
    {26, 6, " AbilityCostBg "},
    {12, 6, " AbilityButtonBg HeroPortraitFrame ErrorBg SkewedPortraitShadow "},
    {5, 6, " EnergyCostBg SubTabButtonBg SkewedTroopBg "},
    {13, 6, " TabButtonBg "},
    {17, 10, " ToggleSwitchOnSkin ToggleSwitchOffSkin "},
    {64, 6, " GenericListItemBg GenericListItemGrayBg "},
    {16, 6, " VictoryRewardBg "},
    {4, 6, " TroopPortraitFill "},
    {21, 6, " CombatProgressBg EnergyProgressFg HealthProgressFg "},
    {50, 10, " AchievementBg ", Direction::vertical},
    {24, 10, " WhiteIndicatorBox RedIndicatorBox ", Direction::vertical},
};

// The middle is x, y, width and height: {18, 40, 6, 6} leaves a border of 18 on the left and 40 at
// the top.
struct Scale9 {
    std::string_view assetId;
    Rect middle;
};
// AbilityCostBg and ErrorBg stand in both tables with different cuts; the ending of the requested
// name decides which is used.
constexpr Scale9 scale9Skins[] = {
    {"IndicatorLight", {19, 19, 6, 6}},
    {"AbilityCostBg", {26, 26, 6, 6}},
    {"ViewFrame", {40, 40, 6, 6}},
    {"WindowBg", {18, 40, 6, 6}},
    {"WindowFg", {37, 37, 6, 6}},
    {"PromptBg", {33, 33, 6, 6}},
    {"FSLineFrame", {15, 15, 6, 6}},
    {"ErrorBg", {27, 27, 5, 5}},
    {"PortraitBg", {27, 27, 6, 6}},
    {"TooltipBg", {17, 17, 6, 6}},
    {"MarkerBg", {5, 5, 6, 6}},
    {"TroopPortraitBg", {56, 51, 6, 6}},
    {"VerticalListItemBg", {15, 16, 6, 6}},
    {"RankingSelfBg", {15, 16, 6, 6}},
    {"OverlayProgressBg", {7, 7, 5, 5}},
    {"OverlayProgressFg", {7, 7, 5, 5}},
    {"SkewedPortraitFg", {20, 20, 6, 6}},
    {"SkewedPortraitBg", {12, 12, 6, 6}},
    {"ChatPurple", {23, 36, 6, 6}},
    {"ChatPaper", {34, 37, 6, 6}},
    {"ChatColorBg", {5, 5, 6, 6}},
    {"TextBoxBg", {8, 8, 6, 6}},
    {"list-item-up-skin", {13, 0, 2, 82}},
    {"list-item-selected-skin", {13, 0, 2, 82}},
};

std::shared_ptr<velum::Texture> texture(std::string_view assetId) {
    return theAtlasManager().texture(assetId);
}

std::shared_ptr<velum::DisplayObject> scale3Skin(std::string_view assetId) {
    // The blanks make only whole names match; without them "ButtonBg" would be found inside
    // "LargeButtonBg".
    const std::string word = " " + std::string(assetId) + " ";
    for (const Scale3& skin : scale3Skins) {
        if (skin.assetIds.find(word) == skin.assetIds.npos) continue;
        const auto picture = texture(assetId);
        if (!picture) return nullptr;
        // The table is in units but the cuts are made in texels: at a texture scale of 2, cuts of
        // 14 and 6 become 28 and 12.
        const double texels = picture->scale();
        return std::make_shared<velum::SlicedImage>(picture, skin.first * texels, skin.middle * texels,
                                                    skin.direction);
    }
    return nullptr;
}

std::shared_ptr<velum::DisplayObject> scale9Skin(std::string_view assetId) {
    for (const auto& [known, middle] : scale9Skins) {
        if (known != assetId) continue;
        const auto picture = texture(assetId);
        if (!picture) return nullptr;
        const double texels = picture->scale();
        return std::make_shared<velum::SlicedImage>(
            picture,
            Rect{middle.x * texels, middle.y * texels, middle.width * texels, middle.height * texels});
    }
    return nullptr;
}

// A skin that is not in its table, or has no texture, falls through to the last lookup, which uses
// the name with its ending. So a picture whose real name ends in "Scale3" is still found.
std::shared_ptr<velum::DisplayObject> pictureOrSkin(std::string_view assetId) {
    constexpr std::size_t ending = 6;
    if (assetId.ends_with("Scale3"))
        if (auto skin = scale3Skin(assetId.substr(0, assetId.size() - ending))) return skin;
    if (assetId.ends_with("Scale9"))
        if (auto skin = scale9Skin(assetId.substr(0, assetId.size() - ending))) return skin;
    if (const auto picture = texture(assetId)) return std::make_shared<InflatedBoundsImage>(picture);
    return nullptr;
}

}  // namespace

std::shared_ptr<velum::DisplayObject> getDisplayObject(const std::string& assetId) {
    if (auto picture = pictureOrSkin(assetId)) return picture;
    log(LoggerContexts::GAME, "Error getting display object : " + assetId);
    return std::make_shared<velum::Quad>(2, 2, 0xFEDDAA);
}

// There is no fallback to the bare picture: "WindowBg" has no row in the one-way table, so
// "WindowBgScale3" is looked up as a picture next, never "WindowBg".
std::shared_ptr<velum::DisplayObject> getScale3DisplayObject(const std::string& assetId) {
    return getDisplayObject(assetId + "Scale3");
}

std::shared_ptr<velum::DisplayObject> getScale9DisplayObject(const std::string& assetId) {
    return getDisplayObject(assetId + "Scale9");
}

// Replaces all four at once, so an omitted side goes back to 0.
void InflatedBoundsImage::setPaddings(double left, double right, double top, double bottom) {
    left_ = left;
    right_ = right;
    top_ = top;
    bottom_ = bottom;
}

// Hidden or untouchable pictures are passed over for touches only; other tests look at the area
// alone. The width grows by both paddings because the left one also moves the start: 0 to 40 with
// 10 left and 5 right becomes -10 to 45, a width of 55.
velum::DisplayObject* InflatedBoundsImage::hitTest(Point local, bool forTouch) {
    if (forTouch && !(isVisible() && isTouchable())) return nullptr;
    const Rect own = bounds(this);
    const Rect touched{own.x - left_, own.y - top_, own.width + left_ + right_, own.height + top_ + bottom_};
    return touched.contains(local) ? this : nullptr;
}
