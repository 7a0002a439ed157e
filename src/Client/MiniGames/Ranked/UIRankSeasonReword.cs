/*
 * Shows a grade promotion for the house in the push that contains the player, then handles the
 * partner reward in one of two ways. A free gift without paid ones is shown here and sent by
 * OnSendPartnerClick. Paid gifts are not shown here: OnClosed passes them on to the special gift
 * window. OnOpened therefore stores partnerReward and currentDan for the later click and close
 * handlers.
 */
using DefProto;

namespace Client;

/// <summary>Tells the player that their pair has reached a higher grade, and shows the rewards.</summary>
public sealed class UIRankSeasonReword : UISubPopWindow<SCRoomQualifyingGamePush>
{
    public Text _cpRewardTxt;
    public Text _partnerRewardTxt;
    public Text _partnerRewardValueTxt;
    public Text _danTxt;
    public UIRankDanUpgradeAnim _danUpgradeAnim;

    private Qualifying.Types.PartnerReward? partnerReward;
    private int currentDan;
    /// <summary>
    /// True from the moment the free gift is shown until it has been sent. If it is still true in
    /// OnClosed, the outcome is reported as "bag".
    /// </summary>
    private bool partnerRewardLog;

    protected override void OnOpened(SCRoomQualifyingGamePush? arg)
    {
        var own = DataManager.Instance.uid;
        if (arg?.Houses.Values.FirstOrDefault(house => house.Players.Any(player => player.Uid == own)) is not { } house) return;
        var lobby = FormTeamDataManager.Instance;
        _danUpgradeAnim.ShowDanAnim(house.OldDan, house.Dan);
        _danTxt.Value = $"{lobby.GetDanStr(house.OldDan)}一{lobby.GetDanStr(house.Dan)}";
        // Clears all three texts first, because the returns below can leave any of them unfilled.
        _cpRewardTxt.Value = _partnerRewardTxt.Value = _partnerRewardValueTxt.Value = "";
        if (!house.Reward.TryGetValue(own, out var reward)) return;
        if (RankRewards.FormatReward(reward) is { Length: > 0 } words) _cpRewardTxt.Value = "获得" + words;
        (partnerReward, currentDan) = (reward.PartnerReward, house.Dan);
        // Goes on only for a free gift with no paid gifts beside it. In the other cases
        // partnerReward is already stored, which OnClosed needs for offering paid gifts.
        if (partnerReward is not { PaidGifts.Count: 0, FreeGift: { } gift }) return;
        _partnerRewardTxt.Value = "获得礼物" + gift.Name;
        _partnerRewardValueTxt.Value = $"价值{gift.Price}金币";
        partnerRewardLog = true;
        Track(TrackPointManager.EVENT_PARTNER_RANK_REWARD_POP, null);
    }

    public void OnHistory() => GameService.Instance.OnCSGameQualifyingHistory(
        FormTeamDataManager.Instance.PartnerUid,
        reply => UIManager.Instance.OpenPopWindow(UIDef.UIRankMatchGameHistoryReward, args: reply));

    public void OnGetReward() => Close();

    public void OnSendPartnerClick()
    {
        if (partnerReward is not { FreeGift: { } gift } reward)
        {
            Util.ShowFlyText("赠送失败");
            return;
        }
        GameService.Instance.SendFennikGiftToPartner(
            reward.RecordId, reward.PartnerUid, reward.PartnerAccount, currentDan, gift.Id, reward.Count, _ =>
            {
                // Must be cleared before Close, or OnClosed would report "bag" in addition to
                // "send".
                partnerRewardLog = false;
                Util.ShowFlyText("成功赠送礼物给搭子");
                Track(TrackPointManager.EVENT_PARTNER_RANK_REWARD_POP_CLICK, "send");
                if (IsAlive) Close();
            }, (_, _) => Util.ShowFlyText("赠送失败"));
    }

    public override void OnClosed()
    {
        base.OnClosed();
        if (partnerRewardLog) Track(TrackPointManager.EVENT_PARTNER_RANK_REWARD_POP_CLICK, "bag");
        // Offer gifts only if the player closed this window. It also disappears when the next match begins.
        if (m_IsClose && partnerReward is { PaidGifts.Count: > 0 })
            UIManager.Instance.ShowSubPopWindow(
                UIDef.UIRankSeasonUpgradePartnerSpecialGift, args: new UIRankPartnerSpecialGift.Arg(partnerReward, currentDan));
    }

    /// <summary>
    /// Needs a stored partnerReward. The callers ensure this: each runs only after a free gift was
    /// matched or while partnerRewardLog is true.
    /// </summary>
    private void Track(string eventName, string? button) =>
        UIRankPartnerSpecialGift.Track(eventName, partnerReward!, "free", currentDan, button);
}
