namespace Client;

/// <summary>How the boat moves: by its engines where its leader is, and after what is heard of it everywhere else.</summary>
public sealed partial class Boat
{
    private const float SyncInterval = 0.1f;
    private const float Noticeable = 0.01f;

    /// <summary>Who steers and gets nowhere is heard of so often; else their mate would take over.</summary>
    private const float LongestUnsaid = 1;
    private const float Blocked = 0.1f;
    private const float MooringRange = 15;
    private const float CornerRange = 2;
    private const float DriveAngle = 45;

    /// <summary>Whoever doesn't get on by a metre within so many seconds is blocked.</summary>
    private const float LongestStop = 2;

    private float leftAcceleration;
    private float rightAcceleration;
    private float currentSpeed;
    private float syncDelta;
    private float unsaid;
    private readonly RemoteMotion pursuit = new();
    private Vector3 stepPlace;
    private Vector3 lastPlace;
    private float stopTime;
    private Animator[] leftEngineAnim = [];
    private Animator[] rightEngineAnim = [];

    /// <summary>How much faster everything goes at present.</summary>
    public float UpShiftFactor { get; private set; } = 1;

    public float CurrentSpeed => currentSpeed;

    public float ForwardSpeedMax => ByLevel(boatConfig?.ForwardSpeedMax, 4);

    public float ForwardAcceleration => ByLevel(boatConfig?.ForwardAcceleration, 3.5f);

    public float BackwardSpeedMax => ByLevel(boatConfig?.BackwardSpeedMax, 4);

    public float BackwardAcceleration => ByLevel(boatConfig?.BackwardAcceleration, 3.5f);

    public float RotateSpeed => (boatConfig?.Rotation ?? 10) * UpShiftFactor;

    public float GearDown => (boatConfig?.GearDownAcceleration ?? 1) * UpShiftFactor;

    /// <summary>Somebody in it works an engine.</summary>
    public bool IsSteered => leftAcceleration != 0 || rightAcceleration != 0;

    private bool IsOnWayHome => IsSelfBoat && Sea is { CurrentInGotoBase: true };

    /// <summary>Each seat works its own engine; forward wins when both buttons are held.</summary>
    private void DealInput()
    {
        leftAcceleration = Accelerate(leftPlayerForward, leftPlayerBack);
        rightAcceleration = Accelerate(rightPlayerForward, rightPlayerBack);

        float Accelerate(bool forward, bool back) => forward ? ForwardAcceleration : back ? -BackwardAcceleration : 0;
    }

    private void ShowMoving()
    {
        if (BoatMovePs is { } wake)
        {
            if (currentSpeed == 0 && wake.IsPlaying) wake.Stop();
            else if (currentSpeed != 0 && !wake.IsPlaying) wake.Play();
        }
        ShowEngine(leftEngineAnim, Drive(leftAcceleration));
        ShowEngine(rightEngineAnim, Drive(rightAcceleration));

        float Drive(float own) => !IsSelfBoat ? currentSpeed : IsOnWayHome ? ForwardAcceleration : own;
    }

    private static void ShowEngine(Animator[] engine, float drive)
    {
        foreach (var part in engine)
        {
            part.SetBool("forward", drive > 0);
            part.SetBool("back", drive < 0);
        }
    }

    private void MoveUpdate()
    {
        if (!IsBoating || IsDeath || CurrentInHitRotateState) return;
        if (!IsSelfController)
        {
            MoveByNet();
            return;
        }
        if (IsOnWayHome)
        {
            MoveGotoBase();
        }
        else
        {
            stopTime = 0;
            MoveByLocal();
        }
        SyncControllerTransformUpdate();
    }

    private void MoveByLocal()
    {
        var delta = World.Time.Step;
        body.IsKinematic = false;
        var turn = (Math.Sign(leftAcceleration) - Math.Sign(rightAcceleration)) * RotateSpeed;
        Transform.Rotation = Angle.Yaw(Transform.Angles.Y + turn * delta);
        body.Spin = default;
        currentSpeed = Math.Clamp(currentSpeed + (leftAcceleration + rightAcceleration) * delta, -BackwardSpeedMax, ForwardSpeedMax);
        if (leftAcceleration == 0 && rightAcceleration == 0) currentSpeed = Maths.MoveTowards(currentSpeed, 0, GearDown * delta);
        // Whoever is pushed against something has no speed any more.
        if (body.Velocity.Length() < Blocked
            && ((currentSpeed > 0 && leftAcceleration <= 0 && rightAcceleration <= 0)
                || (currentSpeed < 0 && leftAcceleration >= 0 && rightAcceleration >= 0)))
            currentSpeed = 0;
        body.Velocity = Transform.Forward * currentSpeed;
    }

    private void SyncControllerTransformUpdate()
    {
        var (place, yaw) = (Transform.Position, Transform.Angles.Y);
        // Others would see a boat that is held up, or only turns, sail on.
        var most = MathF.Abs(currentSpeed);
        var speed = Math.Clamp(Vector3.Dot(place - stepPlace, Transform.Forward) / World.Time.Step, -most, most);
        stepPlace = place;
        syncDelta += World.Time.Step;
        if (syncDelta < SyncInterval) return;
        syncDelta -= SyncInterval;
        unsaid += SyncInterval;
        var way = Vector3.Abs(place - boatData.Pos);
        if ((unsaid < LongestUnsaid || !(IsSteered || IsOnWayHome))
            && MathF.Max(way.X, MathF.Max(way.Y, way.Z)) < Noticeable
            && MathF.Abs(Angle.Difference(yaw, Angle.Of(boatData.Rot).Y)) < Noticeable
            && MathF.Abs(speed - boatData.Speed) < Noticeable) return;
        unsaid = 0;
        GameService.Instance.SyncBoatPosition(place, yaw, speed);
        (boatData.Pos, boatData.Rot, boatData.Speed) = (place, Transform.Rotation, speed);
    }

    /// <summary>Its driver has found a way past everything: nothing holds it up here.</summary>
    private void MoveByNet()
    {
        body.IsKinematic = true;
        if (!boatData.HasPlace) return;
        currentSpeed = pursuit.IsMoving ? boatData.Speed : 0;
        Transform.Rotation = pursuit.Turn(Transform.Rotation, World.Time.Step);
        Transform.Position = pursuit.Move(Transform.Position, World.Time.Step);
    }

    /// <summary>Sails home by itself, round whatever stands in the way.</summary>
    private void MoveGotoBase()
    {
        if (Sea is not { } sea) return;
        if (!sea.HasGotoBasePath) sea.FindGotoBasePath(Transform.Position, originPos);
        body.IsKinematic = false;
        if (Vector3.Distance(Transform.Position, lastPlace) > 1) (lastPlace, stopTime) = (Transform.Position, 0);
        // The last stretch leads past the pier and other boats, which may not let it through.
        if (Vector3.Distance(Transform.Position, originPos) < MooringRange || stopTime > LongestStop) AskToExit();
        var corner = sea.CurrentPathIndex < sea.GotoBasePath.Count ? sea.GotoBasePath[sea.CurrentPathIndex] : originPos;
        // The ways lie on the bottom of the sea.
        corner.Y = Transform.Position.Y;
        var delta = World.Time.Step;
        var way = corner - Transform.Position;
        body.Spin = body.Velocity = default;
        if (way.LengthSquared() > 1e-6f)
        {
            var heading = Angle.Look(way);
            Transform.Rotation = Angle.TurnTowards(Transform.Rotation, heading, 2 * RotateSpeed * delta);
            if (Angle.Between(Transform.Rotation, heading) <= DriveAngle)
            {
                stopTime += delta;
                currentSpeed = Math.Clamp(currentSpeed + 2 * ForwardAcceleration * delta, -BackwardSpeedMax, ForwardSpeedMax);
                // Pushed, not put there: moored boats hold it up.
                body.Velocity = Maths.MoveTowards(default, way, currentSpeed * delta) / delta;
            }
        }
        if (Vector3.Distance(Transform.Position, corner) < CornerRange) sea.CurrentPathIndex++;
    }

    private float ByLevel(float[]? values, float usual) =>
        (values is { Length: > 0 } ? values[Math.Clamp(boatData.Level - 1, 0, values.Length - 1)] : usual) * UpShiftFactor;
}
