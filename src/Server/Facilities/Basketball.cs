using DefProto;
using Shot = DefProto.BasketballMachineState.Types.BasketballShot;

namespace Server;

/// <summary>The basketball machines: who throws there, until when, and whose name stands on the board.</summary>
public sealed class Basketball(ParkServer server) : Ride(server, FacilityType.TbasketballMachine)
{
    internal const int FirstId = 12001;

    private const int Machines = 4;
    private const int CountDown = 3000;
    private const int Duration = 60000;
    private const int MostPoints = 2;
    private const int VelocityChange = 2;
    private const float SpeedUp = 0.1f;

    /// <summary>A ball flies so long before the next one can be thrown.</summary>
    private const double Flight = 1500;

    /// <summary>The clients end their games by themselves. This is for one that doesn't: its last ball is down by then.</summary>
    private static readonly TimeSpan Grace = TimeSpan.FromSeconds(8);
    private static readonly TimeSpan ShotPause = TimeSpan.FromSeconds(3.4);

    public override bool Has(Scene scene, int id) => id >= FirstId && id < FirstId + Machines;

    public override bool Holds(Scene scene, Player player) => Find(scene, player) is not null;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        riders == 1 && Open(scene)[request.Id].CurPlayerUid == 0 ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var machine = Open(scene)[request.Id];
        var deadline = Server.Clock.Milliseconds + CountDown + Duration;
        (machine.CurPlayerUid, machine.CurScore, machine.GameDuration, machine.GameOverDeadline) = (riders[0].Uid, 0, Duration, deadline);
        Push(scene, machine);
        Server.Clock.After(TimeSpan.FromMilliseconds(CountDown + Duration) + Grace, () =>
        {
            if (machine.GameOverDeadline == deadline && machine.CurPlayerUid == riders[0].Uid) End(scene, machine);
        });
        if (riders[0] is Resident resident)
            Server.Clock.After(TimeSpan.FromMilliseconds(CountDown) + ShotPause, () => Throw(scene, machine, resident));
        return new SCFacilityStart { BasketballSpeedUp = SpeedUp };
    }

    public override void Leave(Scene scene, Player player)
    {
        if (Find(scene, player) is { } machine) End(scene, machine);
    }

    /// <summary>A throw, with all the points that the player has by then: no throw brings more than two.</summary>
    public override Refusal? Act(Scene scene, Player player, CSFacilityAction action)
    {
        if (Find(scene, player) is not { } machine || machine.Id != action.Id || action.BasketballShot is not { } shot)
            return Facilities.NoRide;
        var score = action.BasketballResult?.Scores ?? 0;
        if (score < machine.CurScore || score > Math.Min(machine.CurScore + MostPoints, MostBy(machine))) return Full;
        Score(scene, machine, player, shot, score);
        return null;
    }

    public override void Describe(Scene scene, SCFacilityStatePush states) => states.Basketballs.Add(Open(scene));

    /// <summary>At the machine next to the path; the others are the players'.</summary>
    internal override ResidentActivity? FindPastime(Scene scene) =>
        Open(scene)[FirstId].CurPlayerUid == 0
            ? new ResidentActivity(
                new CSFacilityStart { Type = Kind, Id = FirstId },
                scene.Map.FindAll("BasketballMachine", "localId")[1].Find("PlayPos")!.Transform.Position)
            : null;

    /// <summary>What can be reached by now, also when the line has held up some throws. The best score stands there for good.</summary>
    private double MostBy(BasketballMachineState machine) =>
        MostPoints * (Server.Clock.Milliseconds - (machine.GameOverDeadline - Duration - CountDown)) / Flight;

    private static BasketballMachineState? Find(Scene scene, Player player) =>
        scene.Get<Hall>().All.Values.FirstOrDefault(machine => machine.CurPlayerUid == player.Uid);

    private static void Push(Scene scene, BasketballMachineState machine) =>
        Push(scene, new SCFacilityStatePush { Basketballs = { { machine.Id, machine } } });

    /// <summary>The machines of a scene. Their records outlast it.</summary>
    private Dictionary<int, BasketballMachineState> Open(Scene scene)
    {
        var all = scene.Get<Hall>().All;
        for (var id = FirstId; all.Count < Machines; id++)
        {
            var kept = Server.Accounts.Load<BasketballMachineState>(AccountStore.Park, $"basketball {id}");
            all.Add(
                id,
                new BasketballMachineState
                {
                    Id = id, BestScore = kept?.BestScore ?? 0, BestScoreOwnerName = kept?.BestScoreOwnerName ?? ""
                });
        }
        return all;
    }

    private void Score(Scene scene, BasketballMachineState machine, Player player, Shot shot, int score)
    {
        machine.CurScore = score;
        if (score > machine.BestScore)
        {
            (machine.BestScore, machine.BestScoreOwnerName) = (score, player.Name);
            Server.Accounts.Save(
                AccountStore.Park, $"basketball {machine.Id}",
                new BasketballMachineState { BestScore = score, BestScoreOwnerName = machine.BestScoreOwnerName });
        }
        // Told again, the throw would be seen again.
        machine.Shot = shot;
        Push(scene, machine);
        machine.Shot = null;
    }

    private void End(Scene scene, BasketballMachineState machine)
    {
        (machine.CurPlayerUid, machine.CurScore) = (0, 0);
        Push(scene, machine);
    }

    /// <summary>Residents hit two times in three.</summary>
    private void Throw(Scene scene, BasketballMachineState machine, Resident resident)
    {
        if (machine.CurPlayerUid != resident.Uid) return;
        if (Server.Clock.Milliseconds >= machine.GameOverDeadline)
        {
            End(scene, machine);
            return;
        }
        var points = Server.Random.Next(MostPoints + 1);
        var stray = points > 0 ? 0 : Server.Random.Next(2) == 0 ? -0.9f : 0.9f;
        var shot = new Shot { Dat = new Vector3(stray, 4.3f + stray, 3.3f), ForceMode = VelocityChange };
        Score(scene, machine, resident, shot, machine.CurScore + points);
        Server.Clock.After(ShotPause, () => Throw(scene, machine, resident));
    }

    private sealed class Hall
    {
        public Dictionary<int, BasketballMachineState> All { get; } = [];
    }
}
