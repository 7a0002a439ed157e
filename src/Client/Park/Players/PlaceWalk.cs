namespace Client;

/// <summary>The way to a place.</summary>
internal sealed class PlaceWalk(SelfPlayer walker, Vector3 place, Action? arrived) : Walk(walker, arrived)
{
    private const float Near = 3;

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Position;

    /// <summary>Friends who are led to one place stop side by side.</summary>
    public override Vector3? FindGoal() => IsShown && Measure(place) < Near ? Walker.FindRoom(place) : place;
}
