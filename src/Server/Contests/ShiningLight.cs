using DefProto;
using Tables;
using ContestTeam = DefProto.Team;

namespace Server;

/// <summary>Circles of stars wander over the square; every second inside one is a point.</summary>
public sealed class ShiningLight(ParkServer server) : PointContest(server)
{
    private const int Lights = 3;
    private const int TracksEach = 2;

    /// <summary>How far a circle may be from where its player sees it.</summary>
    private const float Slack = 4;

    private static readonly Refusal NotInside = new("OBE-112", "the player is not in the light");

    private readonly Dictionary<int, StarLightPath> paths = [];
    private readonly Dictionary<long, DateTimeOffset> lastPoints = [];

    public override Game.Types.Type Type => Game.Types.Type.StarLight;

    public override string Name => "明星闪耀";

    public override string Way => "跟着星光圈走，站进去每秒得一分！";

    public override TimeSpan Length => TimeSpan.FromSeconds(90);

    public override void Prepare(GameReadyData ready)
    {
        paths.Clear();
        ready.StarLightData = new GameStarLightData();
        var tracks = (Server.Tables.Get<TableStarLightTrack>()?.Rows ?? [])
            .Where(track => !new StarLightPath([track]).LeadsNowhere)
            .ToArray();
        Server.Random.Shuffle(tracks);
        for (var id = 1; id <= Lights; id++)
        {
            var own = tracks.Skip((id - 1) * TracksEach).Take(TracksEach).ToList();
            if (own.Count == 0) return;
            paths[id] = new StarLightPath(own);
            ready.StarLightData.StarLights.Add(new StarLightData { Id = id, TrackPointGroupId = { own.Select(track => track.ID) } });
        }
    }

    public override void Begin(Scene woods, IReadOnlyCollection<ContestTeam> teams)
    {
        base.Begin(woods, teams);
        lastPoints.Clear();
    }

    /// <summary>A player has been in a circle for a second.</summary>
    [Route("room.starlight.addpoint")]
    public Answer<SCGameStarLightAddPoint> AddPoint(Player player, Scene scene, CSGameStarLightAddPoint request)
    {
        if (!IsOn || Server.Get<Contests>().FindTeam(player) is not var (team, mate)) return NotPlaying;
        if (!paths.TryGetValue(request.TrackLightId, out var path) || Distance(player, path) > StarLightPath.Radius + Slack)
            return NotInside;
        // The line may hold one up and bring it together with the next.
        if (lastPoints.TryGetValue(player.Uid, out var last) && Server.Clock.Now - last < TimeSpan.FromSeconds(0.5)) return NotInside;
        lastPoints[player.Uid] = Server.Clock.Now;
        Score(team, mate);
        return new SCGameStarLightAddPoint();
    }

    public override void Play(Resident resident, ContestTeam team, TeamMate mate)
    {
        if (paths.Count == 0 || Rests(resident)) return;
        var (id, path) = paths.MinBy(entry => Distance(resident, entry.Value));
        if (Distance(resident, path) < StarLightPath.Radius)
        {
            AddPoint(resident, resident.Scene!, new CSGameStarLightAddPoint { TrackLightId = id });
            Rest(resident, 1.1);
        }
        // They lose sight of it now and then.
        if (Server.Random.Next(12) == 0) Rest(resident, 2 + 4 * Server.Random.NextDouble());
        else if (resident.Goal is null || Server.Random.Next(4) == 0)
            Walk(resident, Woods.Around(Server.Random, path.At(Elapsed + 1), StarLightPath.Radius), 3.4f);
    }

    private double Elapsed => Server.Get<Contests>().Elapsed.TotalSeconds;

    private float Distance(Player player, StarLightPath path) => Vector3.Distance(player.Position with { Y = 0 }, path.At(Elapsed));
}
