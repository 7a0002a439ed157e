namespace Client;

/// <summary>The part of a result window that shows whether the player has won. It also highlights the most important button.</summary>
public sealed class RoundEnding : Component
{
    /// <summary>How far the result moves to the left to make room for a gift offer.</summary>
    private static readonly Vector2 RoomBeside = new(-290, 0);
    private static readonly Vector2 RoomBelow = new(0, 230);

    /// <summary>Width of the golden button, in UI units, if the window has three buttons.</summary>
    private const float GoldenWidthOfThree = 340;
    private const float PlainWidthOfThree = 220;

    private Vector2 place;
    private bool hasMadeRoom;
    private float[] widths = [];
    private float goldenWidth;

    public Outcome outcome;

    /// <summary>Objects that are shown only if the player has won.</summary>
    public SceneObject[] won = [];
    public SceneObject[] lost = [];
    public SceneObject[] even = [];

    /// <summary>Shows the player's avatar, or the avatar of the lobby's master to spectators.</summary>
    public Image face;
    public UIRect panel;

    /// <summary>The buttons with which the player can leave the result, most important first.</summary>
    public Button[] ways = [];

    /// <summary>Shown in place of the most important button while that button is hidden.</summary>
    public Button goOn;

    /// <summary>Lets the player choose another game to play with the same friends.</summary>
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
        // Windows without an opening sound stay silent, because their games already play music at the end of a round.
        if (newOutcome != Outcome.Even && Get<UIPopWindow>() is { openSound.Length: > 0 } window)
            window.openSound = newOutcome == Outcome.Won ? "won" : "lost";
    }

    protected override void OnAfterFrame()
    {
        var window = Get<UIPopWindow>();
        // Don't move the result back when the gift offer closes, because the player may be about to press a button.
        hasMadeRoom |= window?.GetSubWinows().Exists(beside => beside is SubGameGiftOffer or UITankEndGift) == true;
        panel.Offset = place + (!hasMadeRoom ? default : World.Surface.IsWide ? RoomBeside : RoomBelow * panel.Transform.LocalScale.X);
        if (window is { m_IsClose: true }) return;
        var way = ways.FirstOrDefault(way => way.Object.IsActive);
        // Highlight the most important of the visible buttons in gold, even if there is only one.
        for (var i = 0; i < ways.Length; i++)
        {
            var (button, isBest) = (ways[i], ways[i] == way);
            button.Get<Image>()!.Style = isBest ? "button-gold" : "button-plain";
            button.Object.GetBelow<Text>(inactiveToo: true)!.Style = isBest ? "light-strong" : "strong";
            var rect = button.Get<UIRect>()!;
            rect.Size = rect.Size with { X = change.Object.IsActive ? isBest ? GoldenWidthOfThree : PlainWidthOfThree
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
        hasMadeRoom = !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is { HasGiftOffer: true };
        Show(outcome);
        var lobby = FormTeamDataManager.Instance;
        var round = lobby.GameUid;
        // Close the result when the next round begins in this scene. If it begins elsewhere, players need the result's buttons to leave.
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
