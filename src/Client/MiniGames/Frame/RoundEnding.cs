namespace Client;

/// <summary>The part of a result window that shows whether the player has won. It also arranges the window's buttons.</summary>
public sealed class RoundEnding : Component
{
    /// <summary>How far the result moves to the left while a gift offer is shown beside it.</summary>
    private static readonly Vector2 RoomBeside = new(-290, 0);
    private static readonly Vector2 RoomBelow = new(0, 230);

    /// <summary>Width of the most important button if the window has three of them.</summary>
    private const float BestOfThree = 340;
    private const float OtherOfThree = 220;

    private Vector2 place;
    private bool makesRoom;
    private float[] widths = [];
    private float goldenWidth;

    public Outcome outcome;

    /// <summary>Objects that are shown only if the player has won.</summary>
    public SceneObject[] won = [];
    public SceneObject[] lost = [];
    public SceneObject[] even = [];

    /// <summary>Shows the player's avatar. Spectators see the avatar of the lobby's master.</summary>
    public Image face;
    public UIRect panel;

    /// <summary>The buttons that close the result, most important first. They may be hidden until a gift offer has been closed.</summary>
    public Button[] ways = [];

    /// <summary>Replaces the most important button while that one is hidden, so that the player can always go on.</summary>
    public Button goOn;

    /// <summary>Button for choosing another game, which the player then plays with the same friends.</summary>
    public Button change;

    public enum Outcome
    {
        Won,
        Lost,
        Even,
    }

    public void Show(Outcome newOutcome)
    {
        outcome = newOutcome;
        foreach (var element in won) element.IsActive = newOutcome == Outcome.Won;
        foreach (var element in lost) element.IsActive = newOutcome == Outcome.Lost;
        foreach (var element in even) element.IsActive = newOutcome == Outcome.Even;
        var lobby = FormTeamDataManager.Instance;
        var master = lobby.SelfIsInTeam ? null : lobby.GetHouseGameData()?.Players.FirstOrDefault(player => player.IsMaster);
        lobby.ShowHeadPic(face, master?.User.PhotoUrl ?? DataManager.Instance.appIconUrl, isLaughing: newOutcome == Outcome.Won);
        // Leave windows without a sound as they are, because their games play their own music at this moment.
        if (newOutcome != Outcome.Even && Get<UIPopWindow>() is { openSound.Length: > 0 } window)
            window.openSound = newOutcome == Outcome.Won ? "won" : "lost";
    }

    protected override void OnAfterFrame()
    {
        var window = Get<UIPopWindow>();
        // Once the result has made room for an offer, it stays there. Otherwise, buttons would move just as the player wants to press them.
        makesRoom |= window?.GetSubWinows().Exists(beside => beside is SubGameGiftOffer or UITankEndGift) == true;
        panel.Offset = place + (!makesRoom ? default : World.Surface.IsWide ? RoomBeside : RoomBelow * panel.Transform.LocalScale.X);
        if (window is { m_IsClose: true }) return;
        var way = ways.FirstOrDefault(way => way.Object.IsActive);
        // Highlight the most important of the visible buttons in gold, even if there is only one.
        for (var i = 0; i < ways.Length; i++)
        {
            var (button, isBest) = (ways[i], ways[i] == way);
            button.Get<Image>()!.Style = isBest ? "button-gold" : "button-plain";
            button.Object.GetBelow<Text>(inactiveToo: true)!.Style = isBest ? "light-strong" : "strong";
            var rect = button.Get<UIRect>()!;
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
        // Close the result when the next round begins in this scene. If friends play elsewhere, the player still needs the buttons.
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
