/*
 * Keeps the latest SCMatchThreeInfoPush as the game's state and announces changes through
 * EventDispatcher, so that the screen can redraw. An info push replaces the whole state, while a
 * turn push edits the stored one in place and is ignored until there is one. In the state SSettle,
 * delayed steps open the result window and then the gift offer, both relying on _SettlePopWindow.
 * The again push closes that window or returns to the lobby.
 */
using DefProto;
using Mellowfig.Scripts.Core;
using ModeType = DefProto.HouseGame.Types.ModeType;
using PlayerInfo = DefProto.MatchThree.Types.Player;
using State = DefProto.MatchThree.Types.State;

namespace Client;

/// <summary>Handles the server's messages about the course of a match-three game.</summary>
public sealed partial class SubGameEliminate
{
    private const int SettleDelay = 2000;
    private const int GiftOfferDelay = 4000;

    private void OnSCMatchThreeInfoPush(SCMatchThreeInfoPush push)
    {
        var before = SCMatchThreeInfoData;
        if (push.CurrentPlayerUid == OwnUid && push.Players.TryGetValue(OwnUid, out var self))
        {
            _RemainingSteps = self.LeftStep;
            // Ends the turn only if the state before this push already named this player as
            // current, and sends that state's round ID. A push that newly makes this player
            // current doesn't end the turn, even with no steps left.
            if (self.LeftStep < 1 && before?.CurrentPlayerUid == OwnUid) GameService.Instance.OnCSMatchThreeTurnEnd(before.RoundId);
        }
        SCMatchThreeInfoData = push;
        SetRandSeed(push.RandSeed);
        // ShowGameResult clears this flag, so the next info push after a result prepares the
        // screen and board again.
        if (!_IsInit)
        {
            EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeInfoInit);
            _IsInit = true;
            FormTeamDataManager.Instance.TrackPointGameStart();
            if (LevelManager.Instance is { } board)
            {
                board.CombineId = 1;
                board.SetSettleState(isWin: false, hideAll: true);
            }
        }
        if (push.State == State.SSettle) ShowGameResult(push);
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeInfoUpdate);
    }

    private void ShowGameResult(SCMatchThreeInfoPush push)
    {
        if (Self is { } self)
        {
            var isWin = self.Color == push.WinTeamColor;
            LevelManager.Instance?.SetSettleState(isWin, false);
            PlaySound(isWin ? "level_completed_01" : "level_lose_04");
        }
        // The result window must open before the offer, because ShowGiftOffer does nothing unless
        // _SettlePopWindow holds an open window.
        After(SettleDelay, () => OpenResultWindow(push));
        After(GiftOfferDelay, ShowGiftOffer);
        _IsInit = false;
        _IsInitItem = true;
    }

    private void OpenResultWindow(SCMatchThreeInfoPush push)
    {
        if (Self is not { } self)
        {
            Open(UIDef.SubGameEliminateSpectator);
            return;
        }
        var isWin = self.Color == push.WinTeamColor;
        Open(isWin ? UIDef.SubGameElimianteWin : UIDef.SubGameElimianteLost);
        FormTeamDataManager.Instance.TrackPointGameResult(
            isWin ? FormTeamDataManager.ResultEnum.Win : FormTeamDataManager.ResultEnum.Lost, -1);

        void Open(string name) => UIManager.Instance.OpenPopWindow(name, window => _SettlePopWindow = window);
    }

    /// <summary>Whether the player can buy a gift for their partner or opponent, who must still be online.</summary>
    public override bool HasGiftOffer =>
        Self?.Gift is not null && GiftTarget is { } target && SubGameManager.Instance.IsPlayerOnline(target.Uid);

    internal void ShowGiftOffer()
    {
        // Don't offer gifts after the player has closed the window with the result.
        if (_SettlePopWindow is not { m_IsClose: false }) return;
        if (HasGiftOffer)
            UIManager.Instance.ShowSubPopWindow(
                UIDef.SubGameEliminateGift, args: new UISubGameEliminateGift.Arg { playerInfo = GiftTarget, giftInfo = Self!.Gift });
    }

    /// <summary>
    /// In Mt1V1 the gift goes to the opponent, otherwise to the teammate. Null means there is
    /// nobody to give to.
    /// </summary>
    private PlayerInfo? GiftTarget => SCMatchThreeInfoData?.ModeType == ModeType.Mt1V1 ? GetOpponent() : GetPartner();

    private void OnSCMatchThreeTurnPush(SCMatchThreeTurnPush push)
    {
        if (SCMatchThreeInfoData is not { } info) return;
        if (info.CurrentPlayerUid != push.PlayerId)
        {
            // Change the stored state before dispatching, because the screen reads the current
            // player from it. The round ID below is stored even if the player stays the same,
            // since ending the turn sends it back.
            info.CurrentPlayerUid = push.PlayerId;
            EventDispatcher.Instance.DispatchEvent(EventType.OnMatchThreeStepUpdate, _RemainingSteps);
        }
        info.RoundId = push.RoundId;
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeTurnUpdate);
    }

    private void OnSCMatchThreeAgainPush(SCMatchThreeAgainPush push)
    {
        if (push.Canceled) SubGameManager.Instance.ReturnToLobby();
        else if (push.SelectedUids.Contains(OwnUid) && _SettlePopWindow.IsAlive()) _SettlePopWindow.Close();
    }
}
