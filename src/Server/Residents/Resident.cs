using Engine;

namespace Server;

/// <summary>Somebody who lives in the park: to the players a player like any other.</summary>
public sealed class Resident(Account account, ResidentProfile profile) : Player(account, null)
{
    /// <summary>Where the way to their goal still turns.</summary>
    private readonly List<Vector3> way = [];

    public ResidentProfile Profile => profile;

    /// <summary>The kind of scene where they live; none for those who only come along for a game.</summary>
    internal string Home { get; set; } = "";

    /// <summary>Where they walk to; none while they stand.</summary>
    internal Vector3? Goal
    {
        get;
        set
        {
            if (field != value) way.Clear();
            field = value;
        }
    }

    /// <summary>Picks where they walk to next; without it they go about the whole park.</summary>
    internal Func<Vector3>? PickNextPlace { get; set; }

    /// <summary>Whom they have promised to come along with, and for how long they expect nothing else.</summary>
    internal (Player Player, DateTimeOffset Until)? Promise { get; set; }

    /// <summary>The same, as long as that player is here.</summary>
    internal Player? PromisedPlayer => Promise is var (player, _) && player.Connection?.Player == player ? player : null;

    /// <summary>Waits somewhere for players, and is not called away from there.</summary>
    internal bool IsPosted => PickNextPlace is not null;

    /// <summary>What they do as soon as they are there.</summary>
    internal Action? Errand { get; set; }

    /// <summary>Whether they leave that to whoever is there first.</summary>
    internal bool IsErrandOptional { get; set; }

    /// <summary>Where they came from last.</summary>
    internal Vector3 StrollStart { get; set; }

    /// <summary>What they do just now: as long as it keeps them, it decides over them.</summary>
    internal IOccupation? Occupation
    {
        get => field?.Occupies(this) == true ? field : null;
        set
        {
            field = value;
            (Goal, Errand) = (null, null);
        }
    }

    /// <summary>Something else decides over them now. Whether they have time for somebody, <see cref="Residents.IsAvailable"/> knows.</summary>
    public bool IsOccupied => Occupation is not null;

    internal float Speed { get; set; }

    /// <summary>What they play billiards with: one of the plain cues, or what they were given last.</summary>
    internal int Cue { get; set; } = Billiards.PlainCue + (int)(account.Uid % 6);

    /// <summary>When they go on to something else.</summary>
    internal DateTimeOffset NextDecision { get; set; }

    /// <summary>When they may say something unasked again.</summary>
    internal DateTimeOffset NextRemark { get; set; }

    internal override StandingPerson Stander => new(Goal ?? Position);

    /// <summary>Goes on along the way to their goal, and tells whether that is its end. Nearer than the ground leads nobody gets.</summary>
    internal bool Advance(Ground ground, float length)
    {
        var (from, to) = (Position, Goal!.Value);
        if (way.Count == 0)
        {
            ground.FindPath(from, to, way);
            if (way.Count == 0) way.Add(to);
        }
        var place = from;
        while (way.Count > 0 && length > 0)
        {
            var left = Vector3.Distance(place, way[0]);
            place = Maths.MoveTowards(place, way[0], length);
            length -= left;
            if (length >= 0) way.RemoveAt(0);
        }
        // Between two corners it may go up and down.
        if (way.Count > 0 && ground.FindNearest(place, 1, out var on)) place.Y = on.Y;
        var ahead = place - from;
        Transform = new DefProto.PlayerTransform
        {
            Position = place,
            Rotation = ahead.Length() > 0.01f ? Angle.YawOf(ahead) : Transform.Rotation,
            Speed = way.Count > 0 ? Speed : 0,
        };
        return way.Count == 0;
    }
}
