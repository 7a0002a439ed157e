using DefProto;
using Google.Protobuf.WellKnownTypes;
using DataType = DefProto.MachineData.Types.Type;

namespace Server;

/// <summary>
/// How a resident runs. With a player as mate they keep together; as opponents they are quick when they are behind and take
/// their time when they are far ahead.
/// </summary>
internal sealed class RunnerAI(Race race, RaceTeam team, Runner runner, ParkServer server)
{
    private const float TopSpeed = 3.9f;
    private const float JumpHeight = 1.1f;
    private const float HopTime = 0.7f;
    private const float LeadAtStart = 6;
    private const float SwitchReach = 0.9f;
    private const int HelpSwitch = 2;

    /// <summary>Closer than this two residents look like one.</summary>
    private const float Room = 1.2f;

    /// <summary>Arms go round in this time, all in step since the scene began.</summary>
    private const float ArmRound = 4.8f;
    private const float ArmLength = 2.9f;
    private static readonly TimeSpan LongestHelp = TimeSpan.FromSeconds(10);

    private readonly List<CourseStep> way = race.Course!.FindWay(team.Track, runner.IsBlue);
    private readonly List<Vector3> arms = [.. race.Course!.FindArms(team.Track)];
    private readonly float skill = 0.82f + server.Random.NextSingle() * 0.1f;

    /// <summary>How far behind a player who keeps going they come to the finish; some days they are the first.</summary>
    private readonly float gapAtEnd = server.Random.NextSingle() * 14 - 9;
    private int next;
    private Vector3 place;
    private Vector3 jumpedFrom;
    private float inTheAir;

    /// <summary>Jumping over an arm on the way, from 1 on down.</summary>
    private float hop;
    private DateTimeOffset? helpsUntil;
    private Vector3? otherSwitch;

    private Resident Self => (Resident)runner.Player;

    private Runner? Mate => team.Runners.FirstOrDefault(other => other != runner && !other.IsAway);

    private bool HasPlayerMate => Mate is { Player: not Resident };

    /// <summary>Two residents know the same way: one runs it behind the other.</summary>
    private RunnerAI? MateRightAhead =>
        Mate is { Pace: { } ahead }
            && Vector3.Distance(place, ahead.place) < Room
            && (place.Z < ahead.place.Z || (place.Z == ahead.place.Z && runner.IsBlue))
                ? ahead
                : null;

    /// <summary>On a cushion or a stone, which may vanish under whoever waits there.</summary>
    private bool IsBetweenJumps =>
        next > 0 && next + 1 < way.Count && way[next - 1].Kind == CourseStepKind.Jump && way[next + 1].Kind == CourseStepKind.Jump;

    public void Place(Vector3 at)
    {
        place = at;
        Show(0, 0);
    }

    public void Step(float time)
    {
        GoBackForMate();
        if (next >= way.Count) return;
        var step = way[next];
        switch (step.Kind)
        {
            case CourseStepKind.Jump: Jump(step, time); break;
            case CourseStepKind.Help when !HasPlayerMate: next++; break;
            case CourseStepKind.Help: Help(step, time); break;
            case CourseStepKind.Gate: HoldGate(step, time); break;
            default:
                if (Run(step.Place, time)) Pass();
                break;
        }
    }

    private void Pass()
    {
        next++;
        if (next < way.Count) return;
        runner.HasArrived = true;
        Show(0, 0);
    }

    /// <returns>True when the place is reached.</returns>
    private bool Run(Vector3 goal, float time)
    {
        var speed = TopSpeed * (MateRightAhead is { } ahead ? ahead.Haste() / 2 : Haste());
        var left = goal - place;
        var arrives = left.Length() <= speed * time;
        place = arrives ? goal : place + left / left.Length() * speed * time;
        hop = MathF.Max(0, hop - time / HopTime);
        if (hop == 0 && IsArmNear()) hop = 1;
        Show(speed < 0.1f ? 0 : speed, Angle.YawOf(left));
        return arrives;
    }

    private void Jump(CourseStep step, float time)
    {
        if (inTheAir == 0) jumpedFrom = place;
        var length = MathF.Max(Vector3.Distance(step.Place, jumpedFrom) / TopSpeed, 0.5f);
        inTheAir = MathF.Min(inTheAir + time / length, 1);
        place = Vector3.Lerp(jumpedFrom, step.Place, inTheAir);
        hop = 0;
        Show(TopSpeed, Angle.YawOf(step.Place - jumpedFrom), inTheAir);
        if (inTheAir < 1) return;
        inTheAir = 0;
        Pass();
    }

    /// <summary>Stands on the switch until the mate is across, or doesn't come.</summary>
    private void Help(CourseStep step, float time)
    {
        if (helpsUntil is null)
        {
            if (!Run(step.Place, time)) return;
            Show(0, 0);
            helpsUntil = server.Clock.Now + LongestHelp;
            Press(step, isOn: true);
            return;
        }
        if (Mate is { } mate && mate.Position.Z < step.Place.Z + 8 && server.Clock.Now < helpsUntil) return;
        helpsUntil = null;
        Press(step, isOn: false);
        Pass();
    }

    private void Press(CourseStep step, bool isOn)
    {
        var piece = unchecked(team.Track * 1000000000 + race.Course!.Parts[step.Part] * 10000 + HelpSwitch);
        race.Sync(
            new MachineData
            {
                Type = (int)DataType.EplayerEnter,
                Data = Any.Pack(new MachinePlayerEnter { Uid = Self.Uid, MachineId = piece, IsEntered = isOn })
            });
    }

    /// <summary>Takes whichever switch the mate leaves free, and holds it until they are through.</summary>
    private void HoldGate(CourseStep step, float time)
    {
        var own = otherSwitch ?? step.Place;
        if (Mate is not { } mate)
        {
            if (Run(own, time)) Pass();
            return;
        }
        if (mate.Player is not Resident && Vector3.Distance(mate.Position, own) < SwitchReach)
            own = (otherSwitch = own == step.Place ? step.Mirrored : step.Place).Value;
        if (!Run(own, time)) return;
        Show(0, 0);
        var isThrough = mate.Player is Resident ? mate.Pace?.IsAt(next) == true : mate.Position.Z > step.Place.Z + 4.2f;
        if (!isThrough) return;
        otherSwitch = null;
        Pass();
    }

    /// <summary>Two residents go on together.</summary>
    private bool IsAt(int step) => next > step || (next == step && Vector3.Distance(place, way[step].Place) < 0.1f);

    /// <summary>Alone nobody comes through a wall: a mate who has fallen back behind it is helped once more.</summary>
    private void GoBackForMate()
    {
        if (!HasPlayerMate || Mate is not { HasArrived: false } mate) return;
        for (var i = 0; i < next; i++)
        {
            if (way[i].Kind != CourseStepKind.Gate || mate.Position.Z > way[i].Place.Z + 3) continue;
            (next, inTheAir, hop, otherSwitch) = (i, 0, 0, null);
            place = way[i].Place - new Vector3(0, 0, 2);
            return;
        }
    }

    private float Haste()
    {
        if (Mate is { } mate && HasPlayerMate)
        {
            if (mate.HasArrived) return 1.8f;
            return (place.Z - mate.Position.Z) switch
            {
                > 9 when !IsBetweenJumps => 0,
                > 4 => 0.5f,
                < -12 => 1.7f,
                < -3 => 1.25f,
                _ => 1,
            };
        }
        var players = race.Teams.Where(other => other != team)
            .SelectMany(other => other.Runners)
            .Where(other => other is { Player: not Resident, IsAway: false })
            .ToList();
        if (players.Count == 0) return skill;
        // They begin well and tire towards the end.
        var planned = LeadAtStart - (LeadAtStart + gapAtEnd) * place.Z / race.Course!.Finish.Z;
        return skill * (place.Z - players.Max(other => other.Position.Z) - planned) switch
        {
            > 12 => 0.2f,
            > 6 => 0.45f,
            > 2 => 0.65f,
            > -4 => 0.85f,
            _ => 1,
        };
    }

    /// <summary>An arm is about to come by.</summary>
    private bool IsArmNear()
    {
        foreach (var arm in arms)
        {
            var way = place - arm;
            if (way.Length() > ArmLength) continue;
            var passed = (server.Clock.Milliseconds - race.Scene.Info.CreateTimestamp) / 1000f % ArmRound;
            // There are two of them, so one comes every half round.
            var ahead = ((Angle.YawOf(way) - passed / ArmRound * 360) % 180 + 180) % 180;
            if (ahead / 360 * ArmRound < 0.42f) return true;
        }
        return false;
    }

    private void Show(float speed, float yaw, float jump = 0)
    {
        var share = jump > 0 ? jump : hop;
        var up = JumpHeight * 4 * share * (1 - share);
        // Others see them fall and land as their own character does.
        var rise = share is > 0 and < 1 ? JumpHeight * 4 * (1 - 2 * share) / HopTime * (jump > 0 ? 1 : -1) : -4;
        Self.Transform = Course.Stand(place + new Vector3(0, up, 0), yaw, speed, rise);
        race.Scene.Move(Self);
    }
}
