using DefProto;
using Tables;
using ChestState = DefProto.MazeState.Types.ChestState;

namespace Server;

/// <summary>The jumping course. Players who reach the top win a goblet, which reappears a few seconds later for the next player.</summary>
public sealed class JumpCourse(ParkServer server) : Ride(server, FacilityType.Tmaze)
{
    private const int Id = 5001;
    private const float MaxGobletDistance = 4;

    /// <summary>Time until the goblet reappears. It's short, so that friends who climb together can each win one.</summary>
    private static readonly TimeSpan GobletReturnTime = TimeSpan.FromSeconds(10);

    private static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(2);

    /// <summary>
    /// How long winners can't win the goblet again. Nobody climbs up faster, but a client that reports false positions could take each one.
    /// </summary>
    private static readonly TimeSpan ClimbTime = TimeSpan.FromSeconds(30);
    private static readonly Refusal NoGoblet = new("OBE-314", "the goblet is not there for the player");

    public override bool Exists(Scene scene, int id) => id == Id;

    public override bool IsUsedBy(Scene scene, Player player) => false;

    /// <summary>Always refuses, because players don't get on the course. They simply start to jump.</summary>
    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) => Facilities.NoRide;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid) =>
        new();

    public override void RemovePlayer(Scene scene, Player player) { }

    public override void AddStates(Scene scene, SCFacilityStatePush states) =>
        states.Mazes.Add(Id, new MazeState { Id = Id, State = scene.Get<Goblet>().IsWon ? ChestState.Opened : ChestState.Normal });

    /// <summary>Gives the goblet to a player who has reached the top.</summary>
    public override Refusal? PerformAction(Scene scene, Player player, CSFacilityAction action)
    {
        var goblet = scene.Get<Goblet>();
        if (goblet.IsWon || !IsAtGoblet(scene, player) || !goblet.Winners.Add(player)) return NoGoblet;
        goblet.IsWon = true;
        Server.Clock.RunAfter(ClimbTime, () => RemoveWinnerWhenGone(scene, player));
        PushState(scene);
        Server.Get<GuideBook>().RecordRide(player, Kind);
        if (Server.Tables.Get<TableGlobalConfig>()?.Rows.FirstOrDefault() is { } config
            && Server.Tables.Get<TableProps>()?.Find(config.ParkMazePrizePropsID) is { } cup)
            Server.Get<Goods>().ApplyEffect(player, scene, player, cup.ID, cup.ValidTime);
        Server.Clock.RunAfter(GobletReturnTime, () =>
        {
            goblet.IsWon = false;
            PushState(scene);
        });
        return null;
    }

    private static bool IsAtGoblet(Scene scene, Player player) =>
        player.Scene == scene && Vector3.Distance(player.Position, scene.Map.FindObject("Reward").Transform.Position) <= MaxGobletDistance;

    /// <summary>Lets a player win the goblet again, but only after they have left the top.</summary>
    private void RemoveWinnerWhenGone(Scene scene, Player winner)
    {
        if (IsAtGoblet(scene, winner)) Server.Clock.RunAfter(CheckInterval, () => RemoveWinnerWhenGone(scene, winner));
        else scene.Get<Goblet>().Winners.Remove(winner);
    }

    private sealed class Goblet
    {
        /// <summary>Players who can't win the goblet again yet, because they are still at the top.</summary>
        public HashSet<Player> Winners { get; } = [];

        public bool IsWon { get; set; }
    }
}
