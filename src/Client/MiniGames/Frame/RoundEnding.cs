namespace Client;

/// <summary>How a round has ended for the player, told by the head of its window.</summary>
public sealed class RoundEnding : Component
{
    private const float Speed = 12;

    /// <summary>How far the result makes room for an offer that stands beside it, or below it on an upright screen.</summary>
    private static readonly Vector2 RoomBeside = new(-290, 0);
    private static readonly Vector2 RoomBelow = new(0, 230);

    private Vector2 place;

    public Outcome outcome;

    /// <summary>Seen by whoever has won, by whoever has lost, and when nobody has done either.</summary>
    public SceneObject[] won = [];
    public SceneObject[] lost = [];
    public SceneObject[] even = [];

    /// <summary>The player's own; who has watched sees whom they came to see.</summary>
    public Image face;
    public UIRect panel;

    /// <summary>The buttons that lead on from here, the best first.</summary>
    public Button[] ways = [];

    public enum Outcome
    {
        Won,
        Lost,
        Even,
    }

    internal Button? WayOn => ways.FirstOrDefault(way => way.Object.IsActive);

    public void Show(Outcome how)
    {
        outcome = how;
        foreach (var thing in won) thing.IsActive = how == Outcome.Won;
        foreach (var thing in lost) thing.IsActive = how == Outcome.Lost;
        foreach (var thing in even) thing.IsActive = how == Outcome.Even;
        // A game that has its own tune at this moment plays that alone.
        if (how != Outcome.Even && Get<UIPopWindow>() is { openSound.Length: > 0 } window)
            window.openSound = how == Outcome.Won ? "won" : "lost";
    }

    protected override void OnFrame()
    {
        var goal = place;
        if (Get<UIPopWindow>() is { } window && window.SubWindowCount() > 0) goal += World.Surface.IsWide ? RoomBeside : RoomBelow;
        var way = goal - panel.Offset;
        if (way != default) panel.Offset = way.Length() < 1 ? goal : panel.Offset + way * MathF.Min(Speed * World.Time.UnscaledDelta, 1);
    }

    protected override void OnCreate()
    {
        place = panel.Offset;
        Show(outcome);
        var lobby = FormTeamDataManager.Instance;
        var host = lobby.SelfIsInTeam ? null : lobby.GetHouseGameData()?.Players.FirstOrDefault(player => player.IsMaster);
        lobby.ShowHeadPic(face, host?.User.PhotoUrl ?? DataManager.Instance.appIconUrl);
    }
}
