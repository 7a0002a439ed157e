using Engine;

namespace Server;

/// <summary>A character controlled by the server. To human players, residents look like other players.</summary>
public sealed class Resident(Account account, ResidentProfile profile) : Player(account, null)
{
    /// <summary>The points that the resident still has to pass on the way to their goal.</summary>
    private readonly List<Vector3> path = [];

    public ResidentProfile Profile => profile;

    /// <summary>The type of scene in which the resident lives. It's empty for residents who only join mini-games.</summary>
    internal string HomeSceneType { get; set; } = "";

    /// <summary>The place to which the resident is walking, or null if they are standing still.</summary>
    internal Vector3? Goal
    {
        get;
        set
        {
            if (field != value) path.Clear();
            field = value;
        }
    }

    /// <summary>Chooses where the resident walks next. It's null for residents who walk around the whole scene.</summary>
    internal Func<Vector3>? PickNextPlace { get; set; }

    /// <summary>The player whom the resident has promised to accompany, and the time at which the promise ends.</summary>
    internal (Player Player, DateTimeOffset Until)? Promise { get; set; }

    /// <summary>The online player whom the resident has promised to accompany, or null.</summary>
    internal Player? PromisedPlayer =>
        Promise is var (player, until) && until > default(DateTimeOffset) && player.Connection?.Player == player ? player : null;

    /// <summary>Ends the resident's promise. They go home as soon as their conversation is over.</summary>
    internal void EndPromise()
    {
        if (Promise is var (player, _)) Promise = (player, default);
    }

    /// <summary>Whether the resident stays in one area to wait for players.</summary>
    internal bool IsPosted => PickNextPlace is not null;

    /// <summary>What the resident does when they reach their goal.</summary>
    internal Action? Errand { get; set; }

    /// <summary>Whether the resident gives up the errand if someone else is already standing at their goal.</summary>
    internal bool IsErrandOptional { get; set; }

    /// <summary>Whether the resident is on the way to a player who is waiting for them. Nobody else can stop them then.</summary>
    internal bool IsAwaited => Errand is not null && !IsErrandOptional && Scene is { HasHumanPlayers: true };

    /// <summary>Where the resident's last stroll began, so that they don't go straight back there.</summary>
    internal Vector3 StrollStart { get; set; }

    /// <summary>
    /// The ride, duel or other activity that keeps the resident busy, or null. Busy residents don't walk around on their own.
    /// </summary>
    internal IOccupation? Occupation
    {
        get => field?.Occupies(this) == true ? field : null;
        set
        {
            field = value;
            (Goal, Errand) = (null, null);
        }
    }

    /// <summary>
    /// Whether something keeps the resident busy. Use <see cref="Residents.IsAvailable"/> to find out whether they have time for a player.
    /// </summary>
    public bool IsOccupied => Occupation is not null;

    internal float Speed { get; set; }

    /// <summary>The resident's billiard cue: a plain one, or the last one that a player has given them.</summary>
    internal int Cue { get; set; } = Billiards.PlainCue + (int)(account.Uid % 6);

    /// <summary>When the resident next decides what to do.</summary>
    internal DateTimeOffset NextDecision { get; set; }

    /// <summary>When the resident may next say something without being asked.</summary>
    internal DateTimeOffset NextRemark { get; set; }

    internal override StandingPerson StandingPose => new(Goal ?? Position);

    /// <summary>Moves the resident towards their goal. Returns whether they have arrived there, or as near as they can get.</summary>
    internal bool TryReachGoal(Ground ground, float maxDistance)
    {
        var (from, to) = (Position, Goal!.Value);
        if (path.Count == 0)
        {
            ground.FindPath(from, to, path);
            if (path.Count == 0) path.Add(to);
        }
        var place = from;
        while (path.Count > 0 && maxDistance > 0)
        {
            var cornerDistance = Vector3.Distance(place, path[0]);
            place = Maths.MoveTowards(place, path[0], maxDistance);
            maxDistance -= cornerDistance;
            if (maxDistance >= 0) path.RemoveAt(0);
        }
        // Adjust the height, because the ground may be uneven between two points of the path.
        if (path.Count > 0 && ground.FindNearest(place, 1, out var nearestGround)) place.Y = nearestGround.Y;
        var ahead = place - from;
        Transform = new DefProto.PlayerTransform
        {
            Position = place,
            Rotation = ahead.Length() > 0.01f ? Angle.GetYaw(ahead) : Transform.Rotation,
            Speed = path.Count > 0 ? Speed : 0,
        };
        return path.Count == 0;
    }
}
