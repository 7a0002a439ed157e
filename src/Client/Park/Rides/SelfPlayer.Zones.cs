namespace Client;

public sealed partial class SelfPlayer : ITriggerListener
{
    /// <summary>Zones around the player that weren't triggered, because the player was busy or only passing through.</summary>
    private readonly List<Collider> ignoredZones = [];

    public void OnTriggerEnter(Collider other)
    {
        if (!other.IsTrigger) return;
        if (IsFrozen || IsCarried || gloveBeatBackRoutine is { IsDone: false } || IsPassingThrough(other)) ignoredZones.Add(other);
        else TriggerZone(other);
    }

    public void OnTriggerExit(Collider other)
    {
        if (ignoredZones.Remove(other)) SceneMan.Instance.GetCurrentSceneController<SceneStageController>()?.OnLeftIgnoredZone(this, other);
    }

    /// <summary>Moves the player a step back from an entrance, to a free place.</summary>
    public void StepBackFromEntrance(Vector3 entrance)
    {
        var direction = Maths.Normalize((Transform.Position - entrance) with { Y = 0 });
        if (direction == default) direction = -Transform.Forward;
        var place = Transform.Position + direction;
        ForceSetPosition(FindStandingPlace(place, direction));
    }

    /// <summary>
    /// Moves the player out of a round attraction to the ground beside it, unless they are busy. Returns whether the player was moved.
    /// </summary>
    public bool TryMoveOutOfAttraction(Vector3 middle, float distance)
    {
        var direction = (Transform.Position - middle) with { Y = 0 };
        if (manager.IsBusy || direction.Length() > distance) return false;
        StandBesideAttraction(middle, distance, direction);
        return true;
    }

    /// <summary>Places the player on free ground, at a given distance from the centre of an attraction.</summary>
    /// <param name="direction">The direction from the centre to the player.</param>
    public void StandBesideAttraction(Vector3 middle, float distance, Vector3 direction)
    {
        direction = Maths.Normalize(direction with { Y = 0 });
        GetNearestPosition(middle + (direction == default ? Vector3.UnitZ : direction) * distance, out var ground);
        ForceSetPosition(FindStandingPlace(ground));
    }

    /// <summary>Moves the player backwards without turning them.</summary>
    /// <param name="distance">The distance in units.</param>
    public void BackForward(float distance) => _controller.Teleport(Transform.Position - Transform.Forward * distance);

    internal override bool IsRideEntrance(Vector3 place)
    {
        if (SceneMan.Instance.GetCurrentSceneController() is not { } controller) return false;
        var zones = new List<Collider>();
        World.Physics.FindInSphere(place + Vector3.UnitY, radius, zones, includeTriggers: true);
        return zones.Exists(zone => zone.IsTrigger && Zones.FindHandler(controller, zone) is not null);
    }

    private void TriggerZone(Collider zone)
    {
        var isLed = IsFollowing();
        Zones.RunHandler(SceneMan.Instance.GetCurrentSceneController(), this, zone);
        // Players who walk to a clicked place may be looking elsewhere, so turn the camera to the entrance.
        if (isLed && IsFrozen)
            CameraController.Instance?.TurnSlowly((zone.Transform.Position - Transform.Position) with { Y = 0 }, pitch: 10);
    }

    /// <summary>Triggers an ignored zone if the player has now clicked on something in it.</summary>
    private void TriggerChosenZone()
    {
        // Remove disabled zones, because they don't report when the player leaves.
        ignoredZones.RemoveAll(zone => !zone.IsRunning);
        if (IsFrozen || !IsFollowing()) return;
        if (ignoredZones.Find(zone => !IsPassingThrough(zone)) is not { } chosen) return;
        ignoredZones.Remove(chosen);
        TriggerZone(chosen);
    }

    /// <summary>Returns whether the player is only crossing a zone on the way to somewhere else.</summary>
    private bool IsPassingThrough(Collider zone) =>
        FindTargetPoint() is { } goal
            && SceneMan.Instance.GetCurrentSceneController<SceneStageController>()?.MustCrossStageEdge(zone, goal) != true
            && (targetPlayer is { IsCarried: false, playerData.speed: > 0 } or { IsInCpFlow: true }
                || Vector3.Distance(zone.GetClosestPoint(goal), goal) > walk!.StopDistance);
}
