namespace Client;

/// <summary>How a round has ended for the player, told by the head of its window, which goes when the next one begins.</summary>
public sealed class RoundEnding : Component
{
    /// <summary>How far the result makes room for an offer that will stand beside it, or below it on an upright screen.</summary>
    private static readonly Vector2 RoomBeside = new(-290, 0);
    private static readonly Vector2 RoomBelow = new(0, 230);

    /// <summary>How wide the ways on are when there are three of them: the best stands in the middle.</summary>
    private const float BestOfThree = 340;
    private const float OtherOfThree = 220;

    private Vector2 place;
    private bool makesRoom;
    private float[] widths = [];
    private float goldenWidth;

    public Outcome outcome;

    /// <summary>Seen by whoever has won, by whoever has lost, and when nobody has done either.</summary>
    public SceneObject[] won = [];
    public SceneObject[] lost = [];
    public SceneObject[] even = [];

    /// <summary>The player's own; who has watched sees whom they came to see.</summary>
    public Image face;
    public UIRect panel;

    /// <summary>The buttons that lead on from here, the best first. They may come only after an offer.</summary>
    public Button[] ways = [];

    /// <summary>Stands in for the best of them until then: nobody has to wait, or to look for the way.</summary>
    public Button goOn;

    /// <summary>To another game, together with the friends who are here: the third way after each round.</summary>
    public Button change;

    public enum Outcome
    {
        Won,
        Lost,
        Even,
    }

    public void Show(Outcome how)
    {
        outcome = how;
        foreach (var thing in won) thing.IsActive = how == Outcome.Won;
        foreach (var thing in lost) thing.IsActive = how == Outcome.Lost;
        foreach (var thing in even) thing.IsActive = how == Outcome.Even;
        var lobby = FormTeamDataManager.Instance;
        var host = lobby.SelfIsInTeam ? null : lobby.GetHouseGameData()?.Players.FirstOrDefault(player => player.IsMaster);
        lobby.ShowHeadPic(face, host?.User.PhotoUrl ?? DataManager.Instance.appIconUrl, laughs: how == Outcome.Won);
        // A game that has its own tune at this moment plays that alone.
        if (how != Outcome.Even && Get<UIPopWindow>() is { openSound.Length: > 0 } window)
            window.openSound = how == Outcome.Won ? "won" : "lost";
    }

    protected override void OnAfterFrame()
    {
        var window = Get<UIPopWindow>();
        // From its beginning, and for good: a hand that is on its way to a button finds it there.
        makesRoom |= window?.GetSubWinows().Exists(beside => beside is SubGameGiftOffer or UITankEndGift) == true;
        panel.Offset = place + (!makesRoom ? default : World.Surface.IsWide ? RoomBeside : RoomBelow * panel.Transform.LocalScale.X);
        if (window is { m_IsClose: true }) return;
        var way = ways.FirstOrDefault(way => way.Object.IsActive);
        // The hand finds the golden one first, also when there is only the way back.
        for (var i = 0; i < ways.Length; i++)
        {
            var (one, isBest) = (ways[i], ways[i] == way);
            one.Get<Image>()!.Style = isBest ? "button-gold" : "button-plain";
            one.Object.GetBelow<Text>(inactiveToo: true)!.Style = isBest ? "light-strong" : "strong";
            var rect = one.Get<UIRect>()!;
            rect.Size = rect.Size with { X = change.Object.IsActive ? isBest ? BestOfThree : OtherOfThree
                : isBest ? MathF.Max(widths[i], goldenWidth) : widths[i] };
        }
        goOn.Object.IsActive = way is { Object.IsActiveInTree: false };
        if (!goOn.Object.IsActive) return;
        (goOn.Click, goOn.IsWayOut) = (way!.Click, way.IsWayOut);
        goOn.Get<UIRect>()!.Size = way.Get<UIRect>()!.Size;
        goOn.Object.GetBelow<Text>()!.Value = way.Object.GetBelow<Text>(inactiveToo: true)!.Value;
    }

    protected override void OnCreate()
    {
        place = panel.Offset;
        widths = [.. ways.Select(way => way.Get<UIRect>()!.Size.X)];
        goldenWidth = goOn.Get<UIRect>()!.Size.X;
        makesRoom = !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is { HasGiftOffer: true };
        Show(outcome);
        var lobby = FormTeamDataManager.Instance;
        var round = lobby.GameUid;
        // Who still looks at it while friends begin a new party elsewhere needs its buttons.
        AutoClose.When(
            Get<UIPopWindow>(),
            () => lobby.GameUid != round && lobby.GetHouseGameData()?.GameData?.SceneUid == lobby.EnteredSceneUid);
        change.Click.Add(() => UIManager.Instance.OpenPopWindow(UIDef.UISubGameSelect));
        if (ways.Length > 0 && lobby.SelfIsInTeam && HostAppInfo.Instance.GameId != (long)SubGameType.Qualifying)
        {
            change.Object.SetParent(ways[0].Object.Parent);
            change.Object.IsActive = true;
        }
    }
}
