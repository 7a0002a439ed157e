using DefProto;
using Tables;
using ContestTeam = DefProto.Team;

namespace Server;

/// <summary>
/// The contest in which circles of stars move across the square. Players earn a point for each second that they stand in a circle.
/// </summary>
public sealed class ShiningLight(ParkServer server) : PointContest(server)
{
    private const int LightCount = 3;
    private const int TracksPerLight = 2;

    /// <summary>How far outside a circle players may stand and still get points, in units.</summary>
    private const float DistanceTolerance = 4;

    private static readonly Refusal NotInside = new("OBE-112", "the player is not in the light");

    private readonly Dictionary<int, StarLightPath> paths = [];
    private readonly Dictionary<long, DateTimeOffset> lastPointTimes = [];

    public override Game.Types.Type Type => Game.Types.Type.StarLight;

    public override string Name => "明星闪耀";

    public override string Instructions => "跟着星光圈走，站进去每秒得一分！";

    public override TimeSpan Length => TimeSpan.FromSeconds(90);

    public override void AddReadyData(GameReadyData ready)
    {
        paths.Clear();
        ready.StarLightData = new GameStarLightData();
        var tracks = (Server.Tables.Get<TableStarLightTrack>()?.Rows ?? [])
            .Where(track => !new StarLightPath([track]).IsEmpty)
            .ToArray();
        Server.Random.Shuffle(tracks);
        for (var id = 1; id <= LightCount; id++)
        {
            var lightTracks = tracks.Skip((id - 1) * TracksPerLight).Take(TracksPerLight).ToList();
            if (lightTracks.Count == 0) return;
            paths[id] = new StarLightPath(lightTracks);
            ready.StarLightData.StarLights.Add(
                new StarLightData { Id = id, TrackPointGroupId = { lightTracks.Select(track => track.ID) } });
        }
    }

    public override void PrepareTeams(Scene woods, IReadOnlyCollection<ContestTeam> teams)
    {
        base.PrepareTeams(woods, teams);
        lastPointTimes.Clear();
    }

    /// <summary>Gives a player a point. Their client asks for one after each second inside a circle.</summary>
    [Route("room.starlight.addpoint")]
    public Answer<SCGameStarLightAddPoint> AddPoint(Player player, Scene scene, CSGameStarLightAddPoint request)
    {
        if (!IsBeingPlayed || Server.Get<Contests>().FindTeam(player) is not var (team, mate)) return NotPlaying;
        if (!paths.TryGetValue(request.TrackLightId, out var path)
            || GetDistanceToCircle(player, path) > StarLightPath.Radius + DistanceTolerance)
            return NotInside;
        // Refuse requests that come too quickly. Clients send one per second, but network delays vary.
        if (lastPointTimes.TryGetValue(player.Uid, out var last) && Server.Clock.Now - last < TimeSpan.FromSeconds(0.5)) return NotInside;
        lastPointTimes[player.Uid] = Server.Clock.Now;
        GivePoint(team, mate);
        return new SCGameStarLightAddPoint();
    }

    public override void PlayForTeam(Resident resident, ContestTeam team, TeamMate mate)
    {
        if (paths.Count == 0 || IsPaused(resident)) return;
        var (id, path) = paths.MinBy(entry => GetDistanceToCircle(resident, entry.Value));
        if (GetDistanceToCircle(resident, path) < StarLightPath.Radius)
        {
            AddPoint(resident, resident.Scene!, new CSGameStarLightAddPoint { TrackLightId = id });
            PausePlayer(resident, 1.1);
        }
        // Make residents stop now and then, as if they had lost sight of the circle.
        if (Server.Random.Next(12) == 0) PausePlayer(resident, 2 + 4 * Server.Random.NextDouble());
        else if (resident.Goal is null || Server.Random.Next(4) == 0)
            MakeResidentWalk(resident, Woods.PickPositionNear(Server.Random, path.GetPosition(Elapsed + 1), StarLightPath.Radius), 3.4f);
    }

    private double Elapsed => Server.Get<Contests>().Elapsed.TotalSeconds;

    private float GetDistanceToCircle(Player player, StarLightPath path) =>
        Vector3.Distance(player.Position with { Y = 0 }, path.GetPosition(Elapsed));
}
