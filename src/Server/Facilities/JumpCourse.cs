using DefProto;
using Tables;
using ChestState = DefProto.MazeState.Types.ChestState;

namespace Server;

/// <summary>The jumping course: its goblet is for the first who gets there, and comes back after a while.</summary>
public sealed class JumpCourse(ParkServer server) : Ride(server, FacilityType.Tmaze)
{
    private const int Id = 5001;
    private const float Reach = 4;

    /// <summary>Friends climb together: whoever comes up next finds it there again, or soon sees it come back.</summary>
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(10);

    private static readonly TimeSpan LookTime = TimeSpan.FromSeconds(2);
    private static readonly Refusal NoGoblet = new("OBE-314", "the goblet is not there for the player");

    public override bool Has(Scene scene, int id) => id == Id;

    public override bool Holds(Scene scene, Player player) => false;

    /// <summary>Nobody has to ask before they jump.</summary>
    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) => Facilities.NoRide;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel) => new();

    public override void Leave(Scene scene, Player player) { }

    public override void Describe(Scene scene, SCFacilityStatePush states) =>
        states.Mazes.Add(Id, new MazeState { Id = Id, State = scene.Get<Goblet>().IsWon ? ChestState.Opened : ChestState.Normal });

    /// <summary>Somebody takes the goblet.</summary>
    public override Refusal? Act(Scene scene, Player player, CSFacilityAction action)
    {
        var goblet = scene.Get<Goblet>();
        if (goblet.IsWon || !IsThere(scene, player) || !goblet.Winners.Add(player)) return NoGoblet;
        goblet.IsWon = true;
        Server.Clock.After(LookTime, () => Watch(scene, player));
        Push(scene);
        Server.Get<GuideBook>().Note(player, Kind);
        if (Server.Tables.Get<TableGlobalConfig>()?.Rows.FirstOrDefault() is { } config
            && Server.Tables.Get<TableProps>()?.Find(config.ParkMazePrizePropsID) is { } cup)
            Server.Get<Goods>().Strike(player, scene, player, cup.ID, cup.ValidTime);
        Server.Clock.After(Pause, () =>
        {
            goblet.IsWon = false;
            Push(scene);
        });
        return null;
    }

    private static bool IsThere(Scene scene, Player player) =>
        player.Scene == scene && Vector3.Distance(player.Position, scene.Map.Find("Reward").Transform.Position) <= Reach;

    /// <summary>Who stays at the top doesn't win again: their friends are on the way.</summary>
    private void Watch(Scene scene, Player winner)
    {
        if (IsThere(scene, winner)) Server.Clock.After(LookTime, () => Watch(scene, winner));
        else scene.Get<Goblet>().Winners.Remove(winner);
    }

    private sealed class Goblet
    {
        /// <summary>Those who have won it and are still up there.</summary>
        public HashSet<Player> Winners { get; } = [];

        public bool IsWon { get; set; }
    }
}
