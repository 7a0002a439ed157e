using DefProto;
using Phase = DefProto.Gobang.Types.Phase;

namespace Client;

/// <summary>Shows gifts during a gobang game, and offers gifts after each round.</summary>
public sealed partial class SubGameGobang
{
    private bool IsEndGiftOpen => _UIPopWindow is { IsAlive: true, m_IsClose: false };

    /// <summary>Whether the player can still ask for another round after they have closed the result window.</summary>
    internal bool CanAskForRematch => GobangInfo is { Phase: Phase.Settle } && ShowEndGift && Gifts is not { HasPlayingGift: true }
        && _UIPopWindow is not null && !IsEndGiftOpen && _SCGobangAgainData?.SelectedUids.Contains(OwnUid) != true && AreBothPlayersPresent;

    internal bool OpponentWantsRematch => _SCGobangAgainData?.SelectedUids.Any(uid => uid != OwnUid) == true;

    protected override bool HasGifts => true;

    private bool AreBothPlayersPresent => GobangInfo?.Players.Keys.All(SubGameManager.Instance.IsPlayerOnline) == true;

    protected override string GetNameForGifts(long playerUid) => GetPlayerInfo(playerUid)?.Nickname ?? "";

    protected override void OnGift(GiftManager.GiftInfo gift, bool show)
    {
        if (!show || gift.giftObj is not { } effect) return;
        if (_SubGameGobangManager is { } board)
        {
            effect.SetParent(board.GiftTrans);
            board.SetGiftView();
        }
        effect.SetLayerRecursively(Layer.GetOrCreate("Gift"));
    }

    /// <summary>After a round, closes the result window while a gift is being shown, and opens it again afterwards.</summary>
    private void UpdateResultWindow(SCGobangInfoPush info)
    {
        if (info.Phase != Phase.Settle) return;
        if (Gifts is { HasPlayingGift: true })
        {
            if (ShowEndGift && IsEndGiftOpen) CloseResultWindow();
        }
        // Don't open the result window if it is already open or waiting to be shown.
        else if (!ShowEndGift
            && !IsSpectator
            && _SCGobangAgainData?.SelectedUids.Contains(OwnUid) != true
            && !UIManager.Instance.IsPopWindowOpening(EndGiftWindow))
        {
            OpenResultWindow(info);
            ShowEndGift = true;
        }
    }

    /// <summary>Opens the result window. If the opponent has left, another window says so instead.</summary>
    private void OpenResultWindow(SCGobangInfoPush info)
    {
        if (AreBothPlayersPresent) UIManager.Instance.OpenPopWindow(EndGiftWindow, window => _UIPopWindow = window, info);
    }

    private void CloseResultWindow()
    {
        _UIPopWindow!.Close();
        ShowEndGift = false;
    }
}
