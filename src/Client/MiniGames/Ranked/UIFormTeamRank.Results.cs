using System.Collections;
using DefProto;
using PhaseOfMatch = DefProto.Qualifying.Types.Phase;

namespace Client;

/// <summary>Shows the result of the last ranked match in the lobby, and the scratch tickets that the pair has won.</summary>
public sealed partial class UIFormTeamRank
{
    private const float ResultDelay = 0.2f;
    private const double PromotionDelay = 6;
    private const int PrizeDelay = 1000;

    private double promotionTime;
    private UIPopWindow? _cardsBgPopWindow;
    private UIRankScratchTicketBase? _scratchCardPop;

    /// <summary>The uid of the teammate with whom the player scratches tickets, or 0 for spectators.</summary>
    private long ticketPartner;

    private bool IsScratching => _scratchCardPop is { IsLeaving: false, IsClaimed: false };

    public void OnClickTicket()
    {
        if (_isShowMatchTime) Util.ShowFlyText("匹配中无法使用CP奖券");
        else if (Lobby.GetHouseGameData() is null) return;
        // The teammate doesn't have to be the player's partner, because friends can also win tickets together.
        else if (Lobby.GetPartner() is not null) GameService.Instance.OnCSGameScratchCardsBag(true, false, 0);
        else Util.ShowFlyText("需要和CP同时在队伍中才能使用");
    }

    private IEnumerator ShowResultWhenSeated()
    {
        yield return Wait.Seconds(ResultDelay);
        // Players who have just returned to the lobby may not have a seat yet.
        yield return Wait.Until(() => Lobby.SelfIsInTeam);
        var push = Lobby.QualifyingGameData;
        Lobby.QualifyingGameData = null;
        if (push is not { Phase: PhaseOfMatch.Settle, WinnerHouseId: not -1 }) yield break;
        if (push.QualifyingIsOver) UIManager.Instance.ShowMsgBox("本赛季已结束，本场游戏结果不计入胜点。", "好的");
        else OpenGameAccountUI(push);
    }

    private void OpenGameAccountUI(SCRoomQualifyingGamePush push)
    {
        // Search by player, because the player may be in a different lobby than before the match.
        var (house, own) = push.Houses.FirstOrDefault(house => house.Value.Players.Any(player => player.Uid == DataManager.Instance.uid));
        if (own is null) return;
        UIManager.Instance.OpenPopWindow(
            own.IsWin ? UIDef.UIRankGameAccountWin : UIDef.UIRankGameAccountLoss,
            args: new RankGameAccountData(house, own.IsWin, push.Houses));
        // Delay the windows about earlier promotions as well, because they would cover this result.
        promotionTime = World.Time.Now + PromotionDelay;
        if (own.OldDan < own.Dan) Lobby.Promotions.Enqueue(push);
    }

    /// <summary>Tells the player about each new grade. A promotion stays in the queue until the player has closed its window.</summary>
    private IEnumerator ShowPromotions()
    {
        while (true)
        {
            yield return Wait.Until(CanShowPromotion);
            var push = Lobby.Promotions.Peek();
            var own = push.Houses.Values.First(house => house.Players.Any(player => player.Uid == DataManager.Instance.uid));
            var template = own.Reward.GetValueOrDefault(DataManager.Instance.uid) switch
            {
                { PartnerReward: { PaidGifts.Count: 0 }, Coins: 0, Card: null } => UIDef.UIRankSeasonUpgradePartner,
                { PartnerReward: { PaidGifts.Count: 0 } } => UIDef.UIRankSeasonUpgradeCPAndPatner,
                _ => UIDef.UIRankSeasonUpgradeCP,
            };
            UISubPopWindow? window = null;
            UIManager.Instance.ShowSubPopWindow(template, shown => window = shown, push);
            yield return Wait.Until(() => !window.IsAlive());
            if (window is not { m_IsClose: false }) Lobby.Promotions.Dequeue();
        }
    }

    private bool CanShowPromotion() =>
        Lobby is { Promotions.Count: > 0, QualifyingGameData: null, IsInGame: false }
            && (World.Time.Now >= promotionTime || _isShowMatchTime);

    private void OnSCGameScratchCardsBagPush(SCGameScratchCardsBagPush push)
    {
        if (push.IsOpen && !_cardsBgPopWindow.IsAlive())
        {
            ticketPartner = Lobby.PartnerUid;
            UIManager.Instance.OpenPopWindow(UIDef.UIRankScratchTickets, window => _cardsBgPopWindow = window, push);
        }
        else if (push.IsClose && _cardsBgPopWindow.IsAlive())
        {
            _cardsBgPopWindow.Close();
        }
    }

    /// <summary>Closes the scratch tickets, and tells the player that their teammate has left.</summary>
    private void CloseTickets()
    {
        Util.ShowFlyText(ticketPartner == DataManager.Instance.CPId ? "您的CP已离开" : "您的队友已离开");
        if (_cardsBgPopWindow.IsAlive()) _cardsBgPopWindow.Close();
        _cardsBgPopWindow = null;
        if (IsScratching) _scratchCardPop!.Close();
    }

    /// <summary>Shows the prize after a delay, so that the players can look at the whole ticket first.</summary>
    private void ShowPrizeAfterDelay(SCGameScratchClaimPush push) => this.RunAfter(PrizeDelay, () =>
    {
        var isOwn = Lobby.SelfIsInTeam;
        if (_scratchCardPop is { IsLeaving: false } ticket && ticket.CardId == push.CardId)
        {
            var coins = push.Coins == 0 ? 0 : isOwn ? push.Coins : push.GiftCoins;
            UIManager.Instance.ShowSubPopWindow(
                coins > 0 ? UIDef.UIRankScratchTicketResultWin : UIDef.UIRankScratchTicketResultNotWin,
                args: new UIRankScratchTicketResult.Arg(isOwn, (int)coins, () =>
                {
                    if (!ticket.IsLeaving) ticket.Close();
                }));
        }
        else if (isOwn && push.Coins > 0)
        {
            Util.ShowFlyText($"恭喜您中得{push.Coins}{Util.GetGiftStr()}！！！", 2);
        }
    });

    private void OnSCGameScratchCardPush(SCGameScratchCardPush push)
    {
        if (_scratchCardPop.IsAlive() && (push.IsOpen ? _scratchCardPop.CardId != push.CardId : push.IsClose))
        {
            _scratchCardPop.Close();
            _scratchCardPop = null;
        }
        if (!push.IsOpen || _scratchCardPop.IsAlive()) return;
        var template = push.Card?.Type switch
        {
            1 => UIDef.UIRankScratchTicketClassA,
            2 => UIDef.UIRankScratchTicketClassB,
            3 => UIDef.UIRankScratchTicketClassC,
            _ => null,
        };
        if (template is not null)
        {
            ticketPartner = Lobby.PartnerUid;
            UIManager.Instance.OpenPopWindow(
                template, window => _scratchCardPop = window as UIRankScratchTicketBase, push.Card, forceOpen: true);
        }
    }
}
