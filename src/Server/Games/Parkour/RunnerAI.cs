using DefProto;
using Google.Protobuf.WellKnownTypes;
using DataType = DefProto.MachineData.Types.Type;

namespace Server;

/// <summary>
/// Controls a resident in a parkour race. The resident adapts their speed to a human teammate, or else to human opponents.
/// </summary>
internal sealed class RunnerAI(Race race, RaceTeam team, Runner runner, ParkServer server)
{
    private const float TopSpeed = 3.9f;
    private const float JumpHeight = 1.1f;
    private const float HopTime = 0.7f;
    private const float LeadAtStart = 6;
    private const float SwitchReach = 0.9f;
    private const int HelpSwitch = 2;

    /// <summary>Minimum distance between two residents, in units, so that they don't overlap.</summary>
    private const float MinDistance = 1.2f;

    /// <summary>Seconds that a rotating arm takes for a full turn.</summary>
    private const float ArmTurnTime = 4.8f;
    private const float ArmLength = 2.9f;
    private static readonly TimeSpan MaxHelpTime = TimeSpan.FromSeconds(10);

    private readonly List<CourseStep> steps = race.Course!.CreateResidentPath(team.Track, runner.IsBlue);
    private readonly List<Vector3> arms = [.. race.Course!.FindRotatingArms(team.Track)];
    private readonly float skill = 0.82f + server.Random.NextSingle() * 0.1f;

    /// <summary>
    /// How far behind the leading opponent the resident plans to finish, in units. A negative number means that they plan to win.
    /// </summary>
    private readonly float gapAtEnd = server.Random.NextSingle() * 14 - 9;
    private int nextStep;
    private Vector3 position;
    private Vector3 jumpStart;
    private float jumpProgress;

    /// <summary>How much of a jump over a rotating arm is left, from 1 at the start to 0 at the end.</summary>
    private float hopRemainder;
    private DateTimeOffset? helpsUntil;
    private Vector3? otherSwitch;

    private Resident Self => (Resident)runner.Player;

    private Runner? Mate => team.Runners.FirstOrDefault(other => other != runner && !other.IsAway);

    private bool HasHumanMate => Mate is { Player: not Resident };

    /// <summary>The AI of a resident teammate just ahead, or null. The resident behind slows down, so that the two don't overlap.</summary>
    private RunnerAI? MateRightAhead =>
        Mate is { AI: { } ahead }
            && Vector3.Distance(position, ahead.position) < MinDistance
            && (position.Z < ahead.position.Z || (position.Z == ahead.position.Z && runner.IsBlue))
                ? ahead
                : null;

    /// <summary>Whether the resident is on a platform between two jumps. They don't wait on it, because it may disappear.</summary>
    private bool IsBetweenJumps =>
        nextStep > 0 && nextStep + 1 < steps.Count && steps[nextStep - 1].Kind == CourseStepKind.Jump
            && steps[nextStep + 1].Kind == CourseStepKind.Jump;

    public void SetPosition(Vector3 newPosition)
    {
        position = newPosition;
        UpdateTransform(0, 0);
    }

    public void Update(float deltaSeconds)
    {
        ReturnToWallForMate();
        if (nextStep >= steps.Count) return;
        var step = steps[nextStep];
        switch (step.Kind)
        {
            case CourseStepKind.Jump: ContinueJump(step, deltaSeconds); break;
            case CourseStepKind.HoldSwitch when !HasHumanMate: nextStep++; break;
            case CourseStepKind.HoldSwitch: HoldSwitchForMate(step, deltaSeconds); break;
            case CourseStepKind.HoldWallSwitch: HoldWallSwitch(step, deltaSeconds); break;
            default:
                if (TryReach(step.Position, deltaSeconds)) CompleteStep();
                break;
        }
    }

    private void CompleteStep()
    {
        nextStep++;
        if (nextStep < steps.Count) return;
        runner.HasArrived = true;
        UpdateTransform(0, 0);
    }

    /// <summary>Runs one step towards a position. Returns whether the resident has reached it.</summary>
    private bool TryReach(Vector3 goal, float deltaSeconds)
    {
        var speed = TopSpeed * (MateRightAhead is { } ahead ? ahead.GetSpeedFactor() / 2 : GetSpeedFactor());
        var offset = goal - position;
        var arrives = offset.Length() <= speed * deltaSeconds;
        position = arrives ? goal : position + offset / offset.Length() * speed * deltaSeconds;
        hopRemainder = MathF.Max(0, hopRemainder - deltaSeconds / HopTime);
        if (hopRemainder == 0 && IsRotatingArmNear()) hopRemainder = 1;
        UpdateTransform(speed < 0.1f ? 0 : speed, Angle.GetYaw(offset));
        return arrives;
    }

    private void ContinueJump(CourseStep step, float deltaSeconds)
    {
        if (jumpProgress == 0) jumpStart = position;
        var length = MathF.Max(Vector3.Distance(step.Position, jumpStart) / TopSpeed, 0.5f);
        jumpProgress = MathF.Min(jumpProgress + deltaSeconds / length, 1);
        position = Vector3.Lerp(jumpStart, step.Position, jumpProgress);
        hopRemainder = 0;
        UpdateTransform(TopSpeed, Angle.GetYaw(step.Position - jumpStart), jumpProgress);
        if (jumpProgress < 1) return;
        jumpProgress = 0;
        CompleteStep();
    }

    /// <summary>Holds down a switch until the teammate has passed the obstacle, but not for more than ten seconds.</summary>
    private void HoldSwitchForMate(CourseStep step, float deltaSeconds)
    {
        if (helpsUntil is null)
        {
            if (!TryReach(step.Position, deltaSeconds)) return;
            UpdateTransform(0, 0);
            helpsUntil = server.Clock.Now + MaxHelpTime;
            PushSwitchState(step, isOn: true);
            return;
        }
        if (Mate is { } mate && mate.Position.Z < step.Position.Z + 8 && server.Clock.Now < helpsUntil) return;
        helpsUntil = null;
        PushSwitchState(step, isOn: false);
        CompleteStep();
    }

    private void PushSwitchState(CourseStep step, bool isOn)
    {
        var switchId = unchecked(team.Track * 1000000000 + race.Course!.Parts[step.PartIndex] * 10000 + HelpSwitch);
        race.PushCourseChange(
            new MachineData
            {
                Type = (int)DataType.EplayerEnter,
                Data = Any.Pack(new MachinePlayerEnter { Uid = Self.Uid, MachineId = switchId, IsEntered = isOn })
            });
    }

    /// <summary>Holds one of a wall's two switches until the teammate is through. The resident takes the switch that is free.</summary>
    private void HoldWallSwitch(CourseStep step, float deltaSeconds)
    {
        var ownSwitch = otherSwitch ?? step.Position;
        if (Mate is not { } mate)
        {
            if (TryReach(ownSwitch, deltaSeconds)) CompleteStep();
            return;
        }
        if (mate.Player is not Resident && Vector3.Distance(mate.Position, ownSwitch) < SwitchReach)
            ownSwitch = (otherSwitch = ownSwitch == step.Position ? step.Mirrored : step.Position).Value;
        if (!TryReach(ownSwitch, deltaSeconds)) return;
        UpdateTransform(0, 0);
        var isThrough = mate.Player is Resident ? mate.AI?.HasReachedStep(nextStep) == true : mate.Position.Z > step.Position.Z + 4.2f;
        if (!isThrough) return;
        otherSwitch = null;
        CompleteStep();
    }

    /// <summary>Returns whether the resident has reached a step of their path.</summary>
    private bool HasReachedStep(int stepIndex) =>
        nextStep > stepIndex || (nextStep == stepIndex && Vector3.Distance(position, steps[stepIndex].Position) < 0.1f);

    /// <summary>Takes the resident back to a wall if their human teammate must pass it again. It takes two runners to open it.</summary>
    private void ReturnToWallForMate()
    {
        if (!HasHumanMate || Mate is not { HasArrived: false } mate) return;
        for (var i = 0; i < nextStep; i++)
        {
            if (steps[i].Kind != CourseStepKind.HoldWallSwitch || mate.Position.Z > steps[i].Position.Z + 3) continue;
            (nextStep, jumpProgress, hopRemainder, otherSwitch) = (i, 0, 0, null);
            position = steps[i].Position - new Vector3(0, 0, 2);
            return;
        }
    }

    private float GetSpeedFactor()
    {
        if (Mate is { } mate && HasHumanMate)
        {
            if (mate.HasArrived) return 1.8f;
            return (position.Z - mate.Position.Z) switch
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
        // The planned lead usually shrinks along the course, so that residents start fast and seem to get tired.
        var plannedLead = LeadAtStart - (LeadAtStart + gapAtEnd) * position.Z / race.Course!.Finish.Z;
        return skill * (position.Z - players.Max(other => other.Position.Z) - plannedLead) switch
        {
            > 12 => 0.2f,
            > 6 => 0.45f,
            > 2 => 0.65f,
            > -4 => 0.85f,
            _ => 1,
        };
    }

    /// <summary>Returns whether a rotating arm is about to reach the resident.</summary>
    private bool IsRotatingArmNear()
    {
        foreach (var arm in arms)
        {
            var offset = position - arm;
            if (offset.Length() > ArmLength) continue;
            var turnTime = (server.Clock.Milliseconds - race.Scene.Info.CreateTimestamp) / 1000f % ArmTurnTime;
            // The arms are arranged in opposite pairs, so one of them passes every half turn.
            var angleToArm = ((Angle.GetYaw(offset) - turnTime / ArmTurnTime * 360) % 180 + 180) % 180;
            if (angleToArm / 360 * ArmTurnTime < 0.42f) return true;
        }
        return false;
    }

    private void UpdateTransform(float speed, float yaw, float jumpShare = 0)
    {
        var share = jumpShare > 0 ? jumpShare : hopRemainder;
        var height = JumpHeight * 4 * share * (1 - share);
        // Report the same vertical speed as a human player's client. Other clients need it to show jumps and landings correctly.
        var verticalSpeed = share is > 0 and < 1 ? JumpHeight * 4 * (1 - 2 * share) / HopTime * (jumpShare > 0 ? 1 : -1) : -4;
        Self.Transform = Course.CreateTransform(position + new Vector3(0, height, 0), yaw, speed, verticalSpeed);
        race.Scene.MarkMoved(Self);
    }
}
