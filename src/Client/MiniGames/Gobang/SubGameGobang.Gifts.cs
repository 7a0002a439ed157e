using DefProto;
using Phase = DefProto.Gobang.Types.Phase;

namespace Client;

/// <summary>The presents that the players give each other, one after the other, and the window that offers them.</summary>
public sealed partial class SubGameGobang
{
    private bool IsEndGiftOpen => _UIPopWindow is { IsAlive: true, m_IsClose: false };

    /// <summary>The player has closed the result to look at the board, and can still ask for another round.</summary>
    internal bool LooksAtResult => GobangInfo is { Phase: Phase.Settle } && ShowEndGift && Gifts is not { HasPlayingGift: true }
        && _UIPopWindow is not null && !IsEndGiftOpen && _SCGobangAgainData?.SelectedUids.Contains(OwnUid) != true && AreBothHere;

    internal bool OtherWantsMore => _SCGobangAgainData?.SelectedUids.Any(uid => uid != OwnUid) == true;

    protected override bool HasGifts => true;

    private bool AreBothHere => GobangInfo?.Players.Keys.All(SubGameManager.Instance.IsPlayerOnline) == true;

    protected override string NameOf(long uid) => GetPlayerInfo(uid)?.Nickname ?? "";

    protected override void OnGift(GiftManager.GiftInfo gift, bool show)
    {
        if (!show || gift.giftObj is not { } effect) return;
        if (_SubGameGobangManager is { } board)
        {
            effect.SetParent(board.GiftTrans);
            board.SetGiftView();
        }
        effect.SetLayerBelow(Layer.Named("Gift"));
    }

    /// <summary>After a round the window of presents makes room for each one, and comes back.</summary>
    private void OfferGifts(SCGobangInfoPush info)
    {
        if (info.Phase != Phase.Settle) return;
        if (Gifts is { HasPlayingGift: true })
        {
            if (ShowEndGift && IsEndGiftOpen) CloseEndGift();
        }
        // The one before may still be on its way out.
        else if (!ShowEndGift
            && !IsSpectator
            && _SCGobangAgainData?.SelectedUids.Contains(OwnUid) != true
            && !UIManager.Instance.IsPopWindowOpening(EndGiftWindow))
        {
            OpenEndGift(info);
            ShowEndGift = true;
        }
    }

    /// <summary>Not over the news that the other one has gone.</summary>
    private void OpenEndGift(SCGobangInfoPush info)
    {
        if (AreBothHere) UIManager.Instance.OpenPopWindow(EndGiftWindow, window => _UIPopWindow = window, info);
    }

    private void CloseEndGift()
    {
        _UIPopWindow!.Close();
        ShowEndGift = false;
    }
}
