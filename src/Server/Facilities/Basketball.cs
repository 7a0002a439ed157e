using DefProto;
using Shot = DefProto.BasketballMachineState.Types.BasketballShot;

namespace Server;

/// <summary>The basketball machines in the park. Each is used by one player at a time, and shows its record on a board.</summary>
public sealed class Basketball(ParkServer server) : Ride(server, FacilityType.TbasketballMachine)
{
    internal const int FirstId = 12001;

    private const int MachineCount = 4;
    private const int CountDown = 3000;
    private const int Duration = 60000;
    private const int MaxPointsPerThrow = 2;
    private const int VelocityChange = 2;
    private const float SpeedUp = 0.1f;

    /// <summary>Milliseconds that a ball is in the air. Players have to wait for it before the next throw.</summary>
    private const double FlightTime = 1500;

    /// <summary>Extra time for the client to end a game. After that, the server ends it.</summary>
    private static readonly TimeSpan Grace = TimeSpan.FromSeconds(8);
    private static readonly TimeSpan ResidentThrowInterval = TimeSpan.FromSeconds(3.4);

    internal override bool IsUsedInTurns => true;

    public override bool Exists(Scene scene, int id) => id >= FirstId && id < FirstId + MachineCount;

    public override bool IsUsedBy(Scene scene, Player player) => FindMachine(scene, player) is not null;

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        riderCount == 1 && GetMachines(scene)[request.Id].CurPlayerUid == 0 ? null : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var machine = GetMachines(scene)[request.Id];
        var deadline = Server.Clock.Milliseconds + CountDown + Duration;
        (machine.CurPlayerUid, machine.CurScore, machine.GameDuration, machine.GameOverDeadline) = (riders[0].Uid, 0, Duration, deadline);
        PushMachine(scene, machine);
        Server.Clock.RunAfter(TimeSpan.FromMilliseconds(CountDown + Duration) + Grace, () =>
        {
            if (machine.GameOverDeadline == deadline && machine.CurPlayerUid == riders[0].Uid) EndGame(scene, machine);
        });
        if (riders[0] is Resident resident)
            Server.Clock.RunAfter(
                TimeSpan.FromMilliseconds(CountDown) + ResidentThrowInterval, () => ThrowForResident(scene, machine, resident));
        return new SCFacilityStart { BasketballSpeedUp = SpeedUp };
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        if (FindMachine(scene, player) is { } machine) EndGame(scene, machine);
    }

    /// <summary>Handles a throw. The client reports the player's new score, which can be at most two points higher than before.</summary>
    public override Refusal? PerformAction(Scene scene, Player player, CSFacilityAction action)
    {
        if (FindMachine(scene, player) is not { } machine || machine.Id != action.Id || action.BasketballShot is not { } shot)
            return Facilities.NoRide;
        var score = action.BasketballResult?.Scores ?? 0;
        if (score < machine.CurScore || score > Math.Min(machine.CurScore + MaxPointsPerThrow, GetHighestPossibleScore(machine)))
            return Full;
        RecordThrow(scene, machine, player, shot, score);
        return null;
    }

    public override void AddStates(Scene scene, SCFacilityStatePush states) => states.Basketballs.Add(GetMachines(scene));

    /// <summary>Residents only use the machine next to the path, so that the others stay free for players.</summary>
    internal override ResidentActivity? FindResidentActivity(Scene scene) =>
        GetMachines(scene)[FirstId].CurPlayerUid == 0
            ? new ResidentActivity(
                new CSFacilityStart { Type = Kind, Id = FirstId },
                scene.Map.FindNumberedObjects("BasketballMachine", "localId")[1].Find("PlayPos")!.Transform.Position)
            : null;

    /// <summary>Returns the highest score that is possible after the time played so far.</summary>
    private double GetHighestPossibleScore(BasketballMachineState machine) =>
        MaxPointsPerThrow
            * (Math.Min(Server.Clock.Milliseconds, machine.GameOverDeadline) - (machine.GameOverDeadline - Duration - CountDown))
            / FlightTime;

    private static BasketballMachineState? FindMachine(Scene scene, Player player) =>
        scene.Get<Hall>().All.Values.FirstOrDefault(machine => machine.CurPlayerUid == player.Uid);

    private static void PushMachine(Scene scene, BasketballMachineState machine) =>
        PushState(scene, new SCFacilityStatePush { Basketballs = { { machine.Id, machine } } });

    /// <summary>Returns a scene's basketball machines by id. If there are none yet, it creates them with their saved records.</summary>
    private Dictionary<int, BasketballMachineState> GetMachines(Scene scene)
    {
        var machines = scene.Get<Hall>().All;
        for (var id = FirstId; machines.Count < MachineCount; id++)
        {
            var machine = new BasketballMachineState { Id = id };
            ShowRecord(machine);
            machines.Add(id, machine);
        }
        return machines;
    }

    /// <summary>Hides the records of players whom the owner has sent away, and shows those of players who have come back.</summary>
    internal void UpdateRecords()
    {
        foreach (var scene in Server.Get<Scenes>().All)
        {
            var machines = scene.Get<Hall>().All;
            foreach (var machine in machines.Values) ShowRecord(machine);
            if (machines.Count > 0) PushState(scene, new SCFacilityStatePush { Basketballs = { machines } });
        }
    }

    /// <summary>Shows the best record of all players at a machine, except those whose names are hidden.</summary>
    private void ShowRecord(BasketballMachineState machine)
    {
        var isShown = Server.Get<Admission>().GetAuthorFilter(AccountStore.ParkUid);
        // Earlier versions only saved the record on the board and a better one that was hidden, and at first not who made it.
        var best = new[] { GetSaveKind(machine), $"hidden {GetSaveKind(machine)}" }.SelectMany(Server.Accounts.FindSaves)
            .Select(save => Server.Accounts.Load<BasketballMachineState>(save.Uid, save.Kind)!)
            .Where(record => record.CurPlayerUid == 0 || isShown([record.CurPlayerUid]))
            .MaxBy(record => record.BestScore);
        (machine.BestScore, machine.BestScoreOwnerName) = (best?.BestScore ?? 0, best?.BestScoreOwnerName ?? "");
    }

    /// <summary>Saves a player's own record, even if the board shows a better one, because that one may have to be hidden later.</summary>
    private void SaveRecord(BasketballMachineState machine, Player player, int score)
    {
        if (score <= (Server.Accounts.Load<BasketballMachineState>(player.Uid, GetSaveKind(machine))?.BestScore ?? 0)) return;
        Server.Accounts.Save(player.Uid, GetSaveKind(machine), new BasketballMachineState
        {
            CurPlayerUid = player.Uid, BestScore = score, BestScoreOwnerName = player.Name,
        });
    }

    private static string GetSaveKind(BasketballMachineState machine) => $"basketball {machine.Id}";

    private void RecordThrow(Scene scene, BasketballMachineState machine, Player player, Shot shot, int score)
    {
        machine.CurScore = score;
        if (score > machine.BestScore) (machine.BestScore, machine.BestScoreOwnerName) = (score, player.Name);
        SaveRecord(machine, player, score);
        // Include the throw in this update only. Otherwise, clients would show it again after every update.
        machine.Shot = shot;
        PushMachine(scene, machine);
        machine.Shot = null;
    }

    private void EndGame(Scene scene, BasketballMachineState machine)
    {
        (machine.CurPlayerUid, machine.CurScore) = (0, 0);
        PushMachine(scene, machine);
    }

    /// <summary>Throws a ball for a resident. On average, two out of three throws score.</summary>
    private void ThrowForResident(Scene scene, BasketballMachineState machine, Resident resident)
    {
        if (machine.CurPlayerUid != resident.Uid) return;
        if (Server.Clock.Milliseconds >= machine.GameOverDeadline)
        {
            EndGame(scene, machine);
            return;
        }
        var points = Server.Random.Next(MaxPointsPerThrow + 1);
        var deviation = points > 0 ? 0 : Server.Random.Next(2) == 0 ? -0.9f : 0.9f;
        var shot = new Shot { Dat = new Vector3(deviation, 4.3f + deviation, 3.3f), ForceMode = VelocityChange };
        RecordThrow(scene, machine, resident, shot, machine.CurScore + points);
        Server.Clock.RunAfter(ResidentThrowInterval, () => ThrowForResident(scene, machine, resident));
    }

    private sealed class Hall
    {
        public Dictionary<int, BasketballMachineState> All { get; } = [];
    }
}
