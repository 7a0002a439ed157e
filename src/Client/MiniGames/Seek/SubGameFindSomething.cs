using DefProto;

namespace Client;

/// <summary>A mini-game in which two players look for items in a picture before the time runs out. Others can watch.</summary>
[MiniGame(SubGameType.FindSomething)]
public sealed class SubGameFindSomething : SubGameBase
{
    internal const string Folder = "Assets/Art_MiniGame/Content/Seek/Prefabs/";

    /// <summary>The current state of the level, or null before the first level.</summary>
    public SCFindSomethingInfoPush? FindSomethingInfo { get; private set; }

    /// <summary>The last update about the level.</summary>
    public SCFindSomethingFlushPush? FindSomethingFlushInfo { get; private set; }

    /// <summary>The uid of the player who is scrolling the picture for everyone, or 0.</summary>
    public long CurrentSlidePlayerId { get; private set; }

    /// <summary>Called with true when a gift appears, and with false when it disappears.</summary>
    public Action<bool>? showGiftView { get; set; }

    protected override string ScreenPath => UIDef.FindSomethingMainUI;

    protected override string GiftStage => Folder + "GiftView.prefab";

    public override void Init()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<SCFindSomethingInfoPush>(EventType.FindSomethingInfoPush, FindSomethingInfoPush);
        events.AddListener<SCFindSomethingFlushPush>(EventType.FindSomethingFlushPush, FindSomethingFlushPush);
        events.AddListener<SCFindSomethingSlidePush>(EventType.FindSomethingCurrentSlidePlayer, SCFindSomethingSlidePush);
        events.AddListener<SCFindSomethingNextPush>(EventType.FindSomethingNextPush, SCFindSomethingNextPush);
    }

    public override bool TryAskBeforeLeaving()
    {
        if (!IsSelfPlaying()
            || FindSomethingInfo!.State != DefProto.FindSomething.Types.State.Running
            || Screen?.Get<MainUISeek>() is not { } screen)
            return false;
        screen.OnClickQuit();
        return true;
    }

    public bool IsSelfPlaying() => FindSomethingInfo?.Players.Contains(DataManager.Instance.uid) == true;

    /// <summary>Leaves the game for good, and returns to the lobby.</summary>
    public static void Exit() => GameService.Instance.OnCSFindSomethingExit(_ => SubGameManager.Instance.ReturnToLobby());

    protected override void OnGift(GiftManager.GiftInfo gift, bool show) => showGiftView?.Invoke(show);

    private void FindSomethingInfoPush(SCFindSomethingInfoPush push)
    {
        FindSomethingInfo = push;
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingInfoInit);
    }

    private void FindSomethingFlushPush(SCFindSomethingFlushPush push)
    {
        FindSomethingFlushInfo = push;
        if (FindSomethingInfo is { } info)
        {
            for (var i = 0; i < Math.Min(info.Stages.Count, push.Stages.Count); i++) info.Stages[i] = push.Stages[i];
            (info.CurrentStage, info.MagnifierCount, info.EndTimestamp, info.State) =
                (push.CurrentStage, push.MagnifierCount, push.EndTimestamp, push.State);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingInfoUpdate, push);
    }

    private void SCFindSomethingSlidePush(SCFindSomethingSlidePush push) => CurrentSlidePlayerId = push.PlayerId;

    private void SCFindSomethingNextPush(SCFindSomethingNextPush push)
    {
        if (push.IsBreak)
        {
            if (IsSelfPlaying()) Exit();
            else SubGameManager.Instance.ReturnToLobby();
        }
        else if (push.PlayerId is [var only] && only == DataManager.Instance.uid)
        {
            UIManager.Instance.OpenPopWindow(UIDef.FindSomethingWait);
        }
    }
}
