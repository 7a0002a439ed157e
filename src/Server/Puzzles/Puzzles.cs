using DefProto;
using Tables;
using EAction = DefProto.EliminateDef.Types.EAction;
using EStartType = DefProto.EliminateDef.Types.EStartType;
using EState = DefProto.EliminateDef.Types.EState;

namespace Server;

/// <summary>The matching puzzle for two players. Players choose a level in the park, and are then sent to a scene of their own.</summary>
public sealed partial class Puzzles : Ride
{
    private const int RideId = 11001;
    private const string LevelKey = "puzzle";
    private static readonly string[] HallSceneTypes = ["eliminate", "eliminate_2"];
    private static readonly Refusal NoPuzzle = new("OBE-630", "the player solves no puzzle");

    private readonly List<Puzzle> puzzles = [];

    /// <summary>The places in the park to which players return after a puzzle.</summary>
    private readonly Dictionary<Player, PlayerTransform> placesInPark = [];
    private long lastId;

    public Puzzles(ParkServer server) : base(server, FacilityType.Tpuzzle)
    {
        server.Clock.RunEvery(Residents.StepTime, () => puzzles, PlayAsResidents);
        server.Get<Residents>().LetResidentsWaitAtRide(PickPlaceAtTent, "方方", "圆圆");
    }

    private List<TableEliminateLevel> Levels => Server.Tables.Get<TableEliminateLevel>()!.Rows;

    public override bool RewardsCoupleOnBoarding => false;

    public override bool Exists(Scene scene, int id) => id == RideId;

    /// <summary>Returns whether a player is still choosing a level. The puzzle itself takes place in another scene.</summary>
    public override bool IsUsedBy(Scene scene, Player player) => FindPuzzle(player) is { Hall: null };

    internal override bool KeepsBusy(Resident resident) => FindPuzzle(resident) is not null;

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) => riderCount == 2 ? null : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        // A player may have started another puzzle without going there. Its other player must not wait for ever.
        foreach (var rider in riders) EndPuzzleOfPlayer(rider);
        var owner = new PuzzleSide(riders[0], GetHighestLevel(riders[0]));
        // A resident gets at least the player's level, because the puzzle starts at the lower of the two levels.
        var teammate = new PuzzleSide(
            riders[1], riders[1] is Resident ? Math.Max(owner.HighestLevel, GetHighestLevel(riders[1])) : GetHighestLevel(riders[1]));
        var puzzle = new Puzzle(++lastId, owner, teammate, voiceRoomUid);
        puzzles.Add(puzzle);
        PushToBothPlayers(puzzle, "room.eliminate.level_push", new SCEliminateLevelPush
        {
            MateLevel = { puzzle.Sides.ToDictionary(side => side.Player.Uid, side => side.HighestLevel) },
            InviterUid = owner.Player.Uid,
            GameId = puzzle.Id,
            MaxLevel = Levels.Count,
            ChannelUid = voiceRoomUid,
        });
        return new SCFacilityStart { ChannelUid = voiceRoomUid };
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        if (FindPuzzle(player) is { Hall: null } puzzle) CancelPuzzle(puzzle);
    }

    public override void AddStates(Scene scene, SCFacilityStatePush states) { }

    internal override bool CanJoinVoiceRoom(Player player, string room) => FindPuzzle(player)?.Channel == room;

    internal override IEnumerable<Player> GetFellowPlayers(Player player) => FindPuzzle(player)?.Sides.Select(side => side.Player) ?? [];

    public override void AddDetails(Player player, DefProto.Player record) => record.EliminateLevel = GetHighestLevel(player);

    [Route("room.eliminate.start")]
    public Answer<SCEliminateStart> StartOrCancelPuzzle(Player player, CSEliminateStart request)
    {
        if (FindPuzzle(player) is not { Hall: null } puzzle) return NoPuzzle;
        if (request.StartType == EStartType.Stcancel) CancelPuzzle(puzzle);
        else if (puzzle.Owner.Player != player) return NoPuzzle;
        else OpenHall(puzzle, request.StartType == EStartType.Stcontinue ? puzzle.Sides.Min(side => side.HighestLevel) : 1);
        return new SCEliminateStart();
    }

    /// <summary>Starts the next level, or repeats a lost one. Only the inviter can do this.</summary>
    [Route("room.eliminate.continue")]
    public Answer<SCEliminateContinue> ContinuePuzzle(Player player, Scene scene, CSEliminateContinue request)
    {
        if (FindPuzzle(player) is not { State: EState.Ssuccess or EState.Sfailed } puzzle || puzzle.Owner.Player != player) return NoPuzzle;
        SetUpLevel(puzzle, puzzle.State == EState.Ssuccess ? Math.Min(puzzle.Level + 1, Levels.Count) : puzzle.Level);
        PlaceResidentAtStart(puzzle);
        PushState(puzzle);
        return new SCEliminateContinue();
    }

    // The reply has the same type as the request, because clients expect it.
    [Route("room.eliminate.exit")]
    public CSEliminateExit ExitPuzzle(Player player, Scene scene, CSEliminateExit request)
    {
        EndPuzzleOfPlayer(player);
        return new CSEliminateExit();
    }

    public override void OnJoined(Scene scene, Player player)
    {
        var puzzle = FindPuzzle(player);
        if (puzzle?.Hall == scene)
        {
            player.Transform = GetStartTransform(puzzle, player);
            player.Push("room.eliminate.info_push", puzzle.CreateInfoPush(Levels.Count));
        }
        else if (puzzle is { Hall: not null })
        {
            // The player has gone to another scene instead of the puzzle's.
            EndPuzzleOfPlayer(player);
        }
        else if (HallSceneTypes.Contains(scene.Type))
        {
            // The other player left before this player arrived.
            PushExit(player, 0);
        }
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (!HallSceneTypes.Contains(scene.Type)) return;
        EndPuzzleOfPlayer(player);
        if (placesInPark.Remove(player, out var home)) (player.Transform, player.PositionSceneType) = (home, "park");
    }

    public override void OnLogout(Player player)
    {
        EndPuzzleOfPlayer(player);
        placesInPark.Remove(player);
    }

    private static bool IsOnLeftSide(Puzzle puzzle, Player player) => player.Uid == puzzle.Sides.Min(side => side.Player.Uid);

    private static void PushExit(Player remainingPlayer, long leaverUid) =>
        remainingPlayer.Push("room.eliminate.action_push", new SCEliminateActionPush { PlayerId = leaverUid, Action = EAction.Aexit });

    private static void PushToBothPlayers(Puzzle puzzle, string route, Google.Protobuf.IMessage message)
    {
        foreach (var side in puzzle.Sides) side.Player.Push(route, message);
    }

    private Puzzle? FindPuzzle(Player player) => puzzles.Find(puzzle => puzzle.FindSide(player) is not null);

    private int GetHighestLevel(Player player) =>
        player is Resident
            ? 1 + (int)(player.Uid % 5)
            : (Server.Accounts.Load<LevelProgress>(player.Uid, LevelKey) ?? new LevelProgress()).Level;

    private void CancelPuzzle(Puzzle puzzle)
    {
        puzzles.Remove(puzzle);
        PushToBothPlayers(puzzle, "room.eliminate.scene_push", new SCEliminateScenePush { Cancel = true });
    }

    private void OpenHall(Puzzle puzzle, int level)
    {
        SetUpLevel(puzzle, level);
        var hall = puzzle.Hall = Server.Get<Scenes>().OpenScene(HallSceneTypes[Server.Random.Next(HallSceneTypes.Length)]);
        foreach (var side in puzzle.Sides) placesInPark[side.Player] = side.Player.Transform;
        PushToBothPlayers(puzzle, "room.eliminate.scene_push", new SCEliminateScenePush { SceneType = hall.Type, SceneId = hall.Uid });
        foreach (var side in puzzle.Sides)
            if (side.Player is Resident resident) Server.Get<Scenes>().Enter(hall, resident);
        PlaceResidentAtStart(puzzle);
    }

    /// <summary>Ends the puzzle when one of the players leaves, and tells the other one.</summary>
    private void EndPuzzleOfPlayer(Player player)
    {
        if (FindPuzzle(player) is not { } puzzle) return;
        if (puzzle.Hall is null)
        {
            CancelPuzzle(puzzle);
            return;
        }
        puzzles.Remove(puzzle);
        var other = puzzle.GetOtherSide(puzzle.FindSide(player)!).Player;
        // A player who is still on the way to the puzzle's scene gets this message on arrival.
        if (other.Scene == puzzle.Hall) PushExit(other, player.Uid);
        if (other is Resident resident) Server.Get<Residents>().SendHome(resident);
    }
}
