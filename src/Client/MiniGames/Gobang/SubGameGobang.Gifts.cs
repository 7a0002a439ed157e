using DefProto;
using Phase = DefProto.Gobang.Types.Phase;

namespace Client;

/// <summary>The presents that the players give each other, one after the other, and the window that offers them.</summary>
public sealed partial class SubGameGobang
{
    private readonly Queue<GiftManager.GiftInfo> waiting_gifts = new();
    private GiftManager.GiftInfo? playing_gift;

    private bool IsEndGiftOpen => _UIPopWindow is { IsAlive: true, m_IsClose: false };

    /// <summary>The player has closed the result to look at the board, and can still ask for another round.</summary>
    internal bool LooksAtResult => GobangInfo is { Phase: Phase.Settle } && ShowEndGift && playing_gift is null
        && _UIPopWindow is not null && !IsEndGiftOpen && _SCGobangAgainData?.SelectedUids.Contains(OwnUid) != true;

    private void OnFennikGiftEvent(Event happening)
    {
        if (happening.TypeId != Event.Types.EventType.FennikGift || TableManager.Instance.GetGiftByID(happening.Item?.TypeId ?? 0) is not { } row) return;
        waiting_gifts.Enqueue(new GiftManager.GiftInfo(new Gift(), happening, row, NameOf(happening.FromUid), NameOf(happening.TargetUid)));
    }

    protected override string NameOf(long uid) => GetPlayerInfo(uid)?.Nickname ?? "";

    private void GiftUpdate(SCGobangInfoPush info)
    {
        var now = World.Current.Time.RealNow;
        if (playing_gift is { } playing && (now - playing.startUp) * 1000 > playing.giftLocalConfig.RunTime)
        {
            Util.DestroySceneObject(playing.giftObj);
            playing_gift = null;
        }
        if (playing_gift is null && waiting_gifts.TryDequeue(out var next)) Play(next, now);
        if (info.Phase != Phase.Settle) return;
        if (playing_gift is not null)
        {
            if (ShowEndGift && IsEndGiftOpen) CloseEndGift();
        }
        // The one before may still be on its way out.
        else if (!ShowEndGift && !IsSpectator && _SCGobangAgainData?.SelectedUids.Contains(OwnUid) != true && !UIManager.Instance.IsPopWindowOpening(EndGiftWindow))
        {
            OpenEndGift(info);
            ShowEndGift = true;
        }
    }

    private void Play(GiftManager.GiftInfo gift, double now)
    {
        var row = gift.giftLocalConfig;
        if (ResourceManager.Instance.LoadSceneObject(row.PreafabPath ?? "") is not { } effect) return;
        if (_SubGameGobangManager is { } board)
        {
            effect.SetParent(board.GiftTrans);
            board.SetGiftView();
        }
        SetLayer(effect, Layer.Named("Gift"));
        gift.giftObj = effect;
        gift.startUp = now;
        playing_gift = gift;
        var (from, target) = (gift.giftEvent.FromUid, gift.giftEvent.TargetUid);
        if (!row.BroadcastAll && (row.NoticeTime <= 0 || (from != OwnUid && target != OwnUid))) return;
        ToastTextQueue.ToastText($"{(from == OwnUid ? "你" : gift.FromName)} 送给 {(target == OwnUid ? "你" : gift.TargetName)} 一个 {row.Name}", row.NoticeTime, ToastTextQueue.TYPE.GIFT);
    }

    private void OpenEndGift(SCGobangInfoPush info) => UIManager.Instance.OpenPopWindow(EndGiftWindow, window => _UIPopWindow = window, info);

    private void CloseEndGift()
    {
        _UIPopWindow!.Close();
        ShowEndGift = false;
    }

    private static void SetLayer(SceneObject thing, Layer layer)
    {
        thing.Layer = layer;
        foreach (var child in thing.Children) SetLayer(child, layer);
    }
}
