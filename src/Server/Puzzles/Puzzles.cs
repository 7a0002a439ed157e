using DefProto;
using Tables;
using EAction = DefProto.EliminateDef.Types.EAction;
using EStartType = DefProto.EliminateDef.Types.EStartType;
using EState = DefProto.EliminateDef.Types.EState;

namespace Server;

/// <summary>The matching puzzle for two: inviting, choosing a level, and the ways into the hall and out of it.</summary>
public sealed partial class Puzzles : Ride
{
    private const int Id = 11001;
    private const string Progress = "puzzle";
    private static readonly string[] Halls = ["eliminate", "eliminate_2"];
    private static readonly Refusal NoPuzzle = new("OBE-630", "the player solves no puzzle");

    private readonly List<Puzzle> puzzles = [];

    /// <summary>Where those who are in a hall stood in the park.</summary>
    private readonly Dictionary<Player, PlayerTransform> homes = [];
    private long lastId;

    public Puzzles(ParkServer server) : base(server, FacilityType.Tpuzzle)
    {
        server.Clock.Every(Residents.StepTime, () => puzzles, HelpPlayers);
        server.Get<Residents>().Post(AtTent, "方方", "圆圆");
    }

    private List<TableEliminateLevel> Levels => Server.Tables.Get<TableEliminateLevel>()!.Rows;

    public override bool RewardsCoupleOnBoarding => false;

    public override bool Has(Scene scene, int id) => id == Id;

    /// <summary>Whoever has gone on to a hall is not in the park any more.</summary>
    public override bool Holds(Scene scene, Player player) => Find(player) is { Hall: null };

    internal override bool Keeps(Resident resident) => Find(resident) is not null;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) => riders == 2 ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var owner = new PuzzleSide(riders[0], LevelOf(riders[0]));
        // A resident keeps up with whoever asks them.
        var mate = new PuzzleSide(riders[1], riders[1] is Resident ? Math.Max(owner.Reached, LevelOf(riders[1])) : LevelOf(riders[1]));
        var puzzle = new Puzzle(++lastId, owner, mate, channel);
        puzzles.Add(puzzle);
        Tell(puzzle, "room.eliminate.level_push", new SCEliminateLevelPush
        {
            MateLevel = { puzzle.Sides.ToDictionary(side => side.Player.Uid, side => side.Reached) },
            InviterUid = owner.Player.Uid,
            GameId = puzzle.Id,
            MaxLevel = Levels.Count,
            ChannelUid = channel,
        });
        return new SCFacilityStart { ChannelUid = channel };
    }

    public override void Leave(Scene scene, Player player)
    {
        if (Find(player) is { Hall: null } puzzle) CallOff(puzzle);
    }

    public override void Describe(Scene scene, SCFacilityStatePush states) { }

    internal override bool MayHear(Player player, string room) => Find(player)?.Channel == room;

    internal override IEnumerable<Player> MatesOf(Player player) => Find(player)?.Sides.Select(side => side.Player) ?? [];

    public override void Describe(Player player, DefProto.Player record) => record.EliminateLevel = LevelOf(player);

    [Route("room.eliminate.start")]
    public Answer<SCEliminateStart> Start(Player player, CSEliminateStart request)
    {
        if (Find(player) is not { Hall: null } puzzle) return NoPuzzle;
        if (request.StartType == EStartType.Stcancel) CallOff(puzzle);
        else if (puzzle.Owner.Player != player) return NoPuzzle;
        else Open(puzzle, request.StartType == EStartType.Stcontinue ? puzzle.Sides.Min(side => side.Reached) : 1);
        return new SCEliminateStart();
    }

    /// <summary>Who has invited the other goes on: to the next level, or to the same one again.</summary>
    [Route("room.eliminate.continue")]
    public Answer<SCEliminateContinue> Continue(Player player, Scene scene, CSEliminateContinue request)
    {
        if (Find(player) is not { State: EState.Ssuccess or EState.Sfailed } puzzle || puzzle.Owner.Player != player) return NoPuzzle;
        Deal(puzzle, puzzle.State == EState.Ssuccess ? Math.Min(puzzle.Level + 1, Levels.Count) : puzzle.Level);
        PutResident(puzzle);
        Push(puzzle);
        return new SCEliminateContinue();
    }

    // The client reads the answer as this message.
    [Route("room.eliminate.exit")]
    public CSEliminateExit Exit(Player player, Scene scene, CSEliminateExit request)
    {
        Quit(player);
        return new CSEliminateExit();
    }

    public override void OnJoined(Scene scene, Player player)
    {
        var puzzle = Find(player);
        if (puzzle?.Hall == scene)
        {
            player.Transform = StartOf(puzzle, player);
            player.Push("room.eliminate.info_push", puzzle.Describe(Levels.Count));
        }
        else if (puzzle is { Hall: not null })
        {
            // They have changed their mind on the way to the hall.
            Quit(player);
        }
        else if (Halls.Contains(scene.Type))
        {
            // The other one has gone while this one was on the way.
            TellOfExit(player, 0);
        }
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (!Halls.Contains(scene.Type)) return;
        Quit(player);
        if (homes.Remove(player, out var home)) (player.Transform, player.Ground) = (home, "park");
    }

    public override void OnLogout(Player player)
    {
        Quit(player);
        homes.Remove(player);
    }

    private static bool IsLeft(Puzzle puzzle, Player player) => player.Uid == puzzle.Sides.Min(side => side.Player.Uid);

    private static void TellOfExit(Player player, long who) =>
        player.Push("room.eliminate.action_push", new SCEliminateActionPush { PlayerId = who, Action = EAction.Aexit });

    private static void Tell(Puzzle puzzle, string route, Google.Protobuf.IMessage message)
    {
        foreach (var side in puzzle.Sides) side.Player.Push(route, message);
    }

    private Puzzle? Find(Player player) => puzzles.Find(puzzle => puzzle.Find(player) is not null);

    private int LevelOf(Player player) =>
        player is Resident
            ? 1 + (int)(player.Uid % 5)
            : (Server.Accounts.Load<LevelProgress>(player.Uid, Progress) ?? new LevelProgress()).Level;

    private void CallOff(Puzzle puzzle)
    {
        puzzles.Remove(puzzle);
        Tell(puzzle, "room.eliminate.scene_push", new SCEliminateScenePush { Cancel = true });
    }

    private void Open(Puzzle puzzle, int level)
    {
        Deal(puzzle, level);
        var hall = puzzle.Hall = Server.Get<Scenes>().Open(Halls[Server.Random.Next(Halls.Length)]);
        foreach (var side in puzzle.Sides) homes[side.Player] = side.Player.Transform;
        Tell(puzzle, "room.eliminate.scene_push", new SCEliminateScenePush { SceneType = hall.Type, SceneId = hall.Uid });
        foreach (var side in puzzle.Sides)
            if (side.Player is Resident resident) Server.Get<Scenes>().Enter(hall, resident);
        PutResident(puzzle);
    }

    /// <summary>Ends the puzzle that somebody goes away from. The other one is told, a resident goes home.</summary>
    private void Quit(Player player)
    {
        if (Find(player) is not { } puzzle) return;
        if (puzzle.Hall is null)
        {
            CallOff(puzzle);
            return;
        }
        puzzles.Remove(puzzle);
        var other = puzzle.Other(puzzle.Find(player)!).Player;
        // Who is still on the way reads it there.
        if (other.Scene == puzzle.Hall) TellOfExit(other, player.Uid);
        if (other is Resident resident) Server.Get<Residents>().SendHome(resident);
    }
}
