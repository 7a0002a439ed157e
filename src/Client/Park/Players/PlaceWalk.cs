namespace Client;

/// <summary>The way to a place.</summary>
internal sealed class PlaceWalk(SelfPlayer walker, Vector3 place, Action? arrived) : Walk(walker, arrived)
{
    private const float Near = 3;

    /// <summary>Friends who stand side by side come as near as this to their places, or they would hide each other.</summary>
    private const float Abreast = 0.3f;

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Position;

    public override float StopDistance => IsShown ? Abreast : base.StopDistance;

    public override Vector3? FindGoal()
    {
        // At an entrance they are asked before they come to stand in anybody.
        if (!IsShown || Measure(place) > Near || Walker.IsEntrance(place)) return place;
        // Friends who are led to one place stop side by side.
        var friend = Walker.FindStanders().Find(other => Vector3.Distance(other.Place, place) < Standing.Room);
        return Walker.FindRoom(place, friend.Ahead == default ? null : friend.Ahead);
    }
}
