/*
 * Fills one row of the grade list from two sources: the table gives the grade's name, icon and
 * stars, and the server's data gives the points and rewards. SetData calls one method for the
 * pair's reward and one for the partner's gift, and each decides whether its own section is
 * visible.
 */
using DefProto;
using Dan = DefProto.Qualifying.Types.Dan;

namespace Client;

/// <summary>A row in the list of grades, with the points needed for the grade, and its reward.</summary>
public sealed class UIRankDanGradingItem : Component
{
    private const string GiftBox = "Assets/GameRes/Team/RankGame/Textures/img_giftbox.png";

    public Text _danNameTxt;
    public Text _danScoreTxt;
    public Text _rewardNameTxt;
    public Text _partnerRewardTxt;
    public Image _PartnerRewardImage;
    public SceneObject _hasRewardObj;
    public Image[] _starImageArray = [];
    public Sprite _defaultSprite;
    public Sprite _getStarSprite;
    public SceneObject _cpRewardObj;
    public SceneObject _partnerRewardObj;
    public SceneObject _noRewardObj;
    public SceneObject _coinsObj;

    /// <summary>The pictures of scratch tickets of class C, B and A, in this order.</summary>
    public SceneObject[] _ticketObjArray = [];
    public Image _bg1;
    public Image _bg2;
    public Image _danImg;

    public void SetData(Dan grade, DanStyle style)
    {
        _hasRewardObj.IsActive = grade.Claimed;
        // For a grade missing from the table, the name, points, colours and stars keep their
        // previous values, while the rewards are still updated.
        if (TableManager.Instance.GetQualifying_DanRewardsByID(grade.Id) is { } row)
        {
            _danNameTxt.Value = $"{row.DanName}{row.StarNum}";
            _danScoreTxt.Value = $"{grade.MinScore}胜点";
            (_bg1.Color, _bg2.Color, _danNameTxt.Color) = (style.BG1Color, style.BG2Color, style.TextColor);
            Util.LoadAndSetImageSprite(_danImg, row.DanIcon);
            // With StarNum 3 and five images, indexes 0 to 2 get the earned star and 3 and 4 the
            // default one.
            for (var i = 0; i < _starImageArray.Length; i++) _starImageArray[i].Sprite = i < row.StarNum ? _getStarSprite : _defaultSprite;
        }
        ShowPairReward(grade.Reward);
        ShowGiftForPartner(grade.Reward?.PartnerReward);
        // Must come after both methods above, because it reads the visibility that they have just
        // set.
        _noRewardObj.IsActive = !_cpRewardObj.IsActive && !_partnerRewardObj.IsActive;
    }

    private void ShowPairReward(Qualifying.Types.Reward? reward)
    {
        _cpRewardObj.IsActive = reward is not null && (reward.Coins != 0 || reward.Card is not null);
        if (!_cpRewardObj.IsActive) return;
        _coinsObj.IsActive = reward!.Coins != 0;
        // Card types count from 1 and the array from 0, so type 1 shows the first ticket. If there
        // are coins, no ticket is shown.
        for (var i = 0; i < _ticketObjArray.Length; i++) _ticketObjArray[i].IsActive = reward.Coins == 0 && reward.Card?.Type == i + 1;
        _rewardNameTxt.Value = RankRewards.FormatReward(reward);
    }

    private void ShowGiftForPartner(Qualifying.Types.PartnerReward? reward)
    {
        _partnerRewardObj.IsActive = reward is not null;
        if (reward is null) return;
        // Paid gifts take precedence and are shown only as a surprise with a gift box. Otherwise
        // the free gift's name and icon are used, or empty texts if there is none.
        _partnerRewardTxt.Value = reward.PaidGifts.Count > 0 ? "惊喜奖励" : reward.FreeGift?.Name ?? "";
        FormTeamDataManager.Instance.ShowWebImage(
            _PartnerRewardImage, reward.PaidGifts.Count > 0 ? GiftBox : reward.FreeGift?.IconUrl ?? "");
    }
}
