namespace Client;

public sealed partial class SelfPlayer : ITriggerListener
{
    /// <summary>
    /// Where the player is, but not asked: they were on the way to somewhere else, have been knocked there, ride, or have a question before
    /// them already. Who hops leaves many a zone and comes back while they are asked.
    /// </summary>
    private readonly List<Collider> passed = [];

    public void OnTriggerEnter(Collider other)
    {
        if (!other.IsTrigger) return;
        if (IsFrozen || IsCarried || gloveBeatBackRoutine is { IsDone: false } || PassesThrough(other)) passed.Add(other);
        else Enter(other);
    }

    public void OnTriggerExit(Collider other)
    {
        if (passed.Remove(other)) SceneMan.Instance.GetCurrentSceneController<SceneStageController>()?.OnPassed(this, other);
    }

    /// <summary>
    /// A step back on the ground from what the player has walked into, before they are asked about it. Friends who have come the same way
    /// stand side by side.
    /// </summary>
    public void StepAwayFrom(Vector3 point)
    {
        var away = Maths.Normalize((Transform.Position - point) with { Y = 0 });
        if (away == default) away = -Transform.Forward;
        var place = Transform.Position + away;
        ForceSetPosition(FindStandingPlace(place, away));
    }

    /// <summary>
    /// Out of something round that the player doesn't ride after all, onto the ground beside it. Who has gone on meanwhile, or does ride,
    /// stays where they are.
    /// </summary>
    /// <returns>Whether they do stand beside it.</returns>
    public bool StepOutOf(Vector3 middle, float distance)
    {
        var side = (Transform.Position - middle) with { Y = 0 };
        if (manager.IsBusy || side.Length() > distance) return false;
        StandBeside(middle, distance, side);
        return true;
    }

    /// <summary>On the ground at one side of something, and not on a bench or tree there.</summary>
    public void StandBeside(Vector3 middle, float distance, Vector3 side)
    {
        side = Maths.Normalize(side with { Y = 0 });
        GetNearestPosition(middle + (side == default ? Vector3.UnitZ : side) * distance, out var ground);
        ForceSetPosition(FindStandingPlace(ground));
    }

    /// <summary>Steps back, against the way that the character faces.</summary>
    public void BackForward(float length) => _controller.Teleport(Transform.Position - Transform.Forward * length);

    internal override bool IsEntrance(Vector3 place)
    {
        if (SceneMan.Instance.GetCurrentSceneController() is not { } controller) return false;
        var zones = new List<Collider>();
        World.Physics.OverlapSphere(place + Vector3.UnitY, radius, zones, triggers: true);
        return zones.Exists(zone => zone.IsTrigger && Zones.Find(controller, zone) is not null);
    }

    private void Enter(Collider other)
    {
        var isLed = IsFollowing();
        Zones.Enter(SceneMan.Instance.GetCurrentSceneController(), this, other);
        // Who has not steered may look anywhere; they shall see what they are asked about.
        if (isLed && IsFrozen)
            CameraController.Instance?.TurnSlowly((other.Transform.Position - Transform.Position) with { Y = 0 }, pitch: 10);
    }

    /// <summary>Who has been passing by may choose to go there after all.</summary>
    private void EnterWherePassed()
    {
        // Nobody is told that they have left what is closed by now.
        passed.RemoveAll(zone => !zone.IsRunning);
        if (IsFrozen || !IsFollowing()) return;
        if (passed.Find(zone => !PassesThrough(zone)) is not { } chosen) return;
        passed.Remove(chosen);
        Enter(chosen);
    }

    /// <summary>
    /// Who is on the way to somewhere else is not asked about what lies there,
    /// nor who follows a friend that walks on or has their ceremony.
    /// </summary>
    private bool PassesThrough(Collider zone) =>
        FindTargetPoint() is { } goal
            && SceneMan.Instance.GetCurrentSceneController<SceneStageController>()?.IsBetween(zone, goal) != true
            && (targetPlayer is { IsCarried: false, playerData.speed: > 0 } or { IsInCpFlow: true }
                || Vector3.Distance(zone.ClosestPoint(goal), goal) > walk!.StopDistance);
}
