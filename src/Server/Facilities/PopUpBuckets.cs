using DefProto;
using Hint = DefProto.PopUpBucketState.Types.MessageType;
using Result = DefProto.PopUpBucketState.Types.Result;

namespace Server;

/// <summary>The sword barrels, a game for two. Players push swords into the holes of a barrel, and lose if they hit the trap.</summary>
public sealed class PopUpBuckets(ParkServer server) : Ride(server, FacilityType.TpopUpBucket)
{
    private const int SeatCount = 2;
    private const int HoleCount = 12;
    private const int SwordsToSave = 8;

    /// <summary>How long players have to choose a hole before the server chooses one.</summary>
    private static readonly TimeSpan MaxTurnTime = TimeSpan.FromSeconds(14);

    /// <summary>How long the result is shown before the seated players can start another game.</summary>
    private static readonly TimeSpan ResultTime = TimeSpan.FromSeconds(1.6);

    /// <summary>Prevents players from getting up right after a game starts, in case they haven't noticed the start.</summary>
    private static readonly TimeSpan MinGameTime = TimeSpan.FromSeconds(2);

    public override bool StartsFromSeats => true;

    public override bool Exists(Scene scene, int id) => GetBarrelObjects(scene).ContainsKey(id);

    public override bool IsUsedBy(Scene scene, Player player) => FindBarrel(scene, player) is not null;

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        GetBarrel(scene, request.Id) is { IsRunning: false, State.PlayerId.Count: SeatCount }
            && request.ModelType is ModelType.MtpopUpBucket1 or ModelType.MtpopUpBucket2
            ? null
            : Full;

    /// <summary>Only players who sit at the barrel can start a game there.</summary>
    public override bool CanUse(Scene scene, Player player, CSFacilityStart request) =>
        FindBarrel(scene, player)?.State.Id == request.Id;

    public override Refusal? TakeSeat(Scene scene, Player player, int id)
    {
        if (Server.Get<Facilities>().FindRide(scene, player) is not null) return Facilities.PlayerBusy;
        var barrel = GetBarrel(scene, id);
        if (barrel.IsRunning || Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player).Overlaps(barrel.State.PlayerId.Values))
            return Full;
        if (barrel.State.PlayerId.Count >= SeatCount)
        {
            // If both seats are taken, a resident makes room for a human player.
            if (player is Resident
                || barrel.State.PlayerId.Values.Select(scene.Find).OfType<Resident>().FirstOrDefault() is not { } company)
                return Full;
            RemovePlayer(scene, company);
        }
        barrel.State.PlayerId.Add(barrel.State.PlayerId.ContainsKey(0) ? 1 : 0, player.Uid);
        if (player is Resident resident) resident.Occupation = this;
        else SendResidentToEmptySeat(scene, barrel);
        PushBarrel(scene, barrel);
        return null;
    }

    /// <summary>Starts a game at a barrel where two players are sitting.</summary>
    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var barrel = GetBarrel(scene, request.Id);
        var state = barrel.State;
        (state.ModelType, state.NextPlayerId, state.LastHoleMessage) = (request.ModelType, riders[0].Uid, Hint.Safe);
        state.ChannelUid = Guid.NewGuid().ToString("N");
        (barrel.Trap, barrel.StartTime) = (Server.Random.Next(HoleCount), Server.Clock.Now);
        PushBarrel(scene, barrel);
        StartTurnTimer(scene, barrel);
        return new SCFacilityStart { ChannelUid = state.ChannelUid };
    }

    public override Refusal? PerformAction(Scene scene, Player player, CSFacilityAction action)
    {
        // Refuse further swords once the game has been decided.
        if (FindBarrel(scene, player) is not { IsRunning: true, State.Result: null } barrel
            || barrel.State.Id != action.Id
            || action.KnifeStabbing is not { } stab)
            return Facilities.NoRide;
        if (barrel.State.NextPlayerId != player.Uid || stab.Hole is < 0 or >= HoleCount || barrel.State.KnifeInHole.Contains(stab.Hole))
            return Full;
        InsertSword(scene, barrel, stab.Hole);
        return null;
    }

    public override void RemovePlayer(Scene scene, Player player) => FreeSeat(scene, player, uidIfLeftOnPurpose: 0);

    /// <summary>Lets a player get up. If a game is in progress, the other player is told who has left.</summary>
    public override Refusal? RequestExit(Scene scene, Player player, int id)
    {
        if (FindBarrel(scene, player) is { IsRunning: true } barrel)
        {
            // Players who ask again can get up. Otherwise, the other one could keep them there by starting one short game after the other.
            if (Server.Clock.Now - barrel.StartTime < MinGameTime && barrel.WarnedUids.Add(player.Uid))
            {
                Notices.ShowToast(player, "新的一局刚刚开始");
                return null;
            }
            Notices.ShowWhoLeft(player, GetFellowPlayers(player));
        }
        FreeSeat(scene, player, uidIfLeftOnPurpose: player.Uid);
        return null;
    }

    internal override IEnumerable<Player> GetFellowPlayers(Player player) =>
        player.Scene is { } scene ? FindBarrel(scene, player)?.State.PlayerId.Values.Select(scene.Find).OfType<Player>() ?? [] : [];

    public override void AddStates(Scene scene, SCFacilityStatePush states)
    {
        foreach (var barrel in scene.Get<Barrels>().All.Values) states.PopUpBuckets.Add(barrel.State.Id, barrel.State);
    }

    internal override bool CanJoinVoiceRoom(Player player, string room) =>
        player.Scene is { } scene && FindBarrel(scene, player)?.State.ChannelUid == room;

    /// <summary>Frees a player's seat. If a game is in progress, it ends for both players.</summary>
    /// <param name="uidIfLeftOnPurpose">The uid of a player who has left on purpose, or 0.</param>
    private void FreeSeat(Scene scene, Player leavingPlayer, long uidIfLeftOnPurpose)
    {
        if (FindBarrel(scene, leavingPlayer) is not { } barrel) return;
        barrel.WarnedUids.Clear();
        var players = barrel.State.PlayerId;
        if (barrel.IsRunning)
        {
            barrel.State.Result = new Result { Offline = true, TriggerPlayerId = uidIfLeftOnPurpose };
            PushBarrel(scene, barrel);
            foreach (var uid in players.Values) MoveResidentToBarrelExit(scene, uid, barrel);
            players.Clear();
            ResetGame(barrel);
        }
        else
        {
            players.Remove(players.First(seat => seat.Value == leavingPlayer.Uid).Key);
            MoveResidentToBarrelExit(scene, leavingPlayer.Uid, barrel);
            // Residents get up as soon as no human player is left at the barrel.
            if (players.Values.All(uid => scene.Find(uid) is Resident))
            {
                foreach (var uid in players.Values) MoveResidentToBarrelExit(scene, uid, barrel);
                players.Clear();
            }
            else if (leavingPlayer is not Resident) SendResidentToEmptySeat(scene, barrel);
        }
        PushBarrel(scene, barrel);
    }

    private static Barrel? FindBarrel(Scene scene, Player player) =>
        scene.Get<Barrels>().All.Values.FirstOrDefault(barrel => barrel.State.PlayerId.Values.Contains(player.Uid));

    private static Barrel GetBarrel(Scene scene, int id)
    {
        var all = scene.Get<Barrels>().All;
        if (!all.TryGetValue(id, out var barrel)) all.Add(id, barrel = new Barrel(id));
        return barrel;
    }

    private static void PushBarrel(Scene scene, Barrel barrel)
    {
        barrel.Version++;
        PushState(scene, new SCFacilityStatePush { PopUpBuckets = { { barrel.State.Id, barrel.State } } });
    }

    private static void ResetGame(Barrel barrel)
    {
        barrel.State.KnifeInHole.Clear();
        (barrel.State.ModelType, barrel.State.NextPlayerId, barrel.State.Result, barrel.State.ChannelUid) = (ModelType.Mtidle, 0, null, "");
    }

    /// <summary>Returns a hint on how close a hole is to the trap.</summary>
    private static Hint GetHint(int holeNumber, int trapHoleNumber)
    {
        var distance = Math.Abs(holeNumber - trapHoleNumber);
        return Math.Min(distance, HoleCount - distance) switch
        {
            <= 1 => Hint.Dangerous,
            2 => Hint.NotSafe,
            _ => Hint.Safe,
        };
    }

    private void MoveResidentToBarrelExit(Scene scene, long uid, Barrel barrel)
    {
        if (scene.Find(uid) is { } player) MoveResidentToExit(player, GetExitPosition(scene, barrel));
    }

    private static IReadOnlyDictionary<int, SceneObject> GetBarrelObjects(Scene scene) =>
        scene.Map.FindNumberedObjects("PopUpBucketItem", "m_BuildingId");

    private static Vector3 GetExitPosition(Scene scene, Barrel barrel) =>
        GetBarrelObjects(scene)[barrel.State.Id].Find("Exit")!.Transform.Position;

    /// <summary>Sends a resident to a player who is sitting alone at a barrel.</summary>
    private void SendResidentToEmptySeat(Scene scene, Barrel barrel) => Server.Get<Residents>().SendResidentToLonelyPlayer(
        scene, GetExitPosition(scene, barrel),
        () => barrel is { IsRunning: false, State.PlayerId.Count: 1 }
            ? barrel.State.PlayerId.Values.Select(scene.Find).FirstOrDefault(player => player is not Resident)
            : null,
        resident => TakeSeat(scene, resident, barrel.State.Id));

    private void StartTurnTimer(Scene scene, Barrel barrel)
    {
        var turn = barrel.Version;
        var isResident = scene.Find(barrel.State.NextPlayerId) is Resident;
        Server.Clock.RunAfter(isResident ? TimeSpan.FromSeconds(2 + Server.Random.NextDouble() * 2) : MaxTurnTime, () =>
        {
            if (barrel.Version != turn || !barrel.IsRunning) return;
            var free = Enumerable.Range(0, HoleCount).Except(barrel.State.KnifeInHole).ToList();
            InsertSword(scene, barrel, free[Server.Random.Next(free.Count)]);
        });
    }

    private void InsertSword(Scene scene, Barrel barrel, int hole)
    {
        var state = barrel.State;
        state.KnifeInHole.Add(hole);
        state.LastHoleMessage = GetHint(hole, barrel.Trap);
        var isTogether = state.ModelType == ModelType.MtpopUpBucket2;
        if (hole == barrel.Trap) state.Result = new Result { TriggerPlayerId = state.NextPlayerId };
        else if (isTogether && state.KnifeInHole.Count >= SwordsToSave) state.Result = new Result();
        else if (!isTogether) state.NextPlayerId = state.PlayerId.Values.First(uid => uid != state.NextPlayerId);
        PushBarrel(scene, barrel);
        if (state.Result is null)
        {
            if (isTogether) SayHintAsResident(scene, state);
            StartTurnTimer(scene, barrel);
            return;
        }
        Server.Clock.RunAfter(ResultTime, () =>
        {
            if (state.Result is null) return;
            ResetGame(barrel);
            PushBarrel(scene, barrel);
        });
    }

    /// <summary>Lets a resident in the barrel comment on the other player's last move. Only that player sees the comment.</summary>
    private void SayHintAsResident(Scene scene, PopUpBucketState state)
    {
        if (scene.Find(state.NextPlayerId) is not { } player
            || state.PlayerId.Values.Select(scene.Find).OfType<Resident>().FirstOrDefault(resident => resident != player) is not { } inside)
            return;
        Server.Get<Chat>().SayPrivately(inside, state.LastHoleMessage switch
        {
            Hint.Dangerous => "哇！好险，就差一点点！",
            Hint.NotSafe => "嗯…危险好像有点近了",
            _ => "这边很安全，继续～",
        }, player);
    }

    private sealed class Barrels
    {
        public Dictionary<int, Barrel> All { get; } = [];
    }

    private sealed class Barrel(int id)
    {
        public PopUpBucketState State { get; } = new() { Id = id };

        public int Trap { get; set; }

        public DateTimeOffset StartTime { get; set; }

        /// <summary>Uids of the players who have tried to get up right after a game had started.</summary>
        public HashSet<long> WarnedUids { get; } = [];

        /// <summary>Increases with each change. A timer does nothing if this number has changed since it was started.</summary>
        public int Version { get; set; }

        public bool IsRunning => State.ModelType != ModelType.Mtidle;
    }
}
