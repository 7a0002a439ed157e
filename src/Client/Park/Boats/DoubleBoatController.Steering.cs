using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Client;

/// <summary>What the players in a boat can do besides steering: aim, fire, and sail home automatically.</summary>
public sealed partial class DoubleBoatController
{
    private const float UsualRange = 10;
    private const float SnapRange = 50;
    private const float SightRange = 100;

    /// <summary>Height of a boat's crew and balloons above its hull, in units. Clicks on them count as clicks on the boat.</summary>
    private const float CrewHeight = 1;

    /// <summary>Radius of the range marker's model, in units. The marker is scaled to show the weapon's range.</summary>
    private const float MarkerSize = 5;
    private const float ThrowerMarkerSize = 8;

    private readonly List<Boat> seenBoats = [];
    private readonly List<TargetShip> seenShips = [];
    private SceneObject? currentAttackRangeEffectObj;

    /// <summary>Whether the next tap on the sea fires the boat's weapon.</summary>
    public bool CurrentInAttackState
    {
        get;
        set
        {
            field = value;
            EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatAttackStateChange, value);
        }
    }

    /// <summary>Whether the player's boat is sailing home automatically.</summary>
    public bool CurrentInGotoBase { get; private set; }

    public List<Vector3> GotoBasePath { get; } = [];

    /// <summary>The index of the corner in <see cref="GotoBasePath"/> that the boat is heading for.</summary>
    public int CurrentPathIndex { get; set; }

    public bool HasGotoBasePath { get; private set; }

    public static TableBoat_Weapon? GetWeaponConfig(EWeapon weapon) => TableManager.Instance.GetBoat_WeaponByID((int)weapon);

    /// <summary>Converts a point on the screen to a point on a horizontal plane. Returns false for points above the horizon.</summary>
    public static bool GetAttackPos(Vector3 screenPoint, float planeHeight, out Vector3 hitPoint)
    {
        hitPoint = default;
        if (World.Current.Visuals.MainCamera is not { } camera) return false;
        var (origin, direction) = camera.GetRayThrough(new Vector2(screenPoint.X, screenPoint.Y));
        if (direction.Y >= 0) return false;
        hitPoint = origin + direction * ((planeHeight - origin.Y) / direction.Y);
        return true;
    }

    /// <summary>Asks the server to fire the boat's weapon at a point on the screen. The shot appears when the server confirms it.</summary>
    public void RequestAttack(Vector3 screenPoint)
    {
        if (SelfBoat is not { CanAttack: true } boat
            || !(TryFindTargetAt(boat, screenPoint, out var target) || GetAttackPos(screenPoint, boat.Transform.Position.Y, out target)))
            return;
        switch (boat.boatData.weapon)
        {
            case EWeapon.Mine or EWeapon.Cannon:
                if (Vector3.Distance(target, boat.Transform.Position) > (GetWeaponConfig(boat.boatData.weapon)?.AttackRange ?? UsualRange))
                    Util.ShowFlyText("超出攻击范围", 2);
                else GameService.Instance.BoatAttack(target, 0);
                break;
            case EWeapon.Thrower:
                GameService.Instance.BoatAttack(boat.WeaponTrans.Position, boat.Transform.Angles.Y);
                break;
        }
    }

    public void FindGotoBasePath(Vector3 boatPosition, Vector3 mooringPosition)
    {
        var navigation = World.Current.Navigation;
        var sea = navigation.GetAreaMaskFrom("SeaLevel");
        if (navigation.FindNearest(mooringPosition, SnapRange, out var end, sea)) mooringPosition = end;
        if (navigation.FindNearest(boatPosition, SnapRange, out var start, sea)) boatPosition = start;
        navigation.FindPath(boatPosition, mooringPosition, GotoBasePath, sea);
        CurrentPathIndex = 0;
        HasGotoBasePath = true;
    }

    /// <summary>Finds the boat or ship that the player clicked. Otherwise, the shot would go to the water behind it.</summary>
    private bool TryFindTargetAt(Boat ownBoat, Vector3 screenPoint, out Vector3 position)
    {
        position = default;
        if (World.Current.Visuals.MainCamera is not { } camera) return false;
        var (origin, direction) = camera.GetRayThrough(new Vector2(screenPoint.X, screenPoint.Y));
        // Ignore boats that are closer to the camera than the player's own boat.
        origin += direction * Vector3.Distance(origin, ownBoat.Transform.Position);
        foreach (var height in (ReadOnlySpan<float>)[0, CrewHeight])
        {
            ownBoat.GetAllHitBoat_Fan(origin - new Vector3(0, height, 0), direction, 0, SightRange, seenBoats, seenShips, 1);
            var places = seenBoats.Select(boat => boat.Transform.Position)
                .Concat(seenShips.Select(ship => ship.Transform.Position)).ToList();
            if (places.Count == 0) continue;
            position = places.MinBy(seen => Vector3.Distance(seen, origin)) with { Y = ownBoat.Transform.Position.Y };
            return true;
        }
        return false;
    }

    private void OnWeaponChange(EWeapon weapon) => CurrentInAttackState = false;

    private void OnAttackStateUpdate(bool isAiming)
    {
        RemoveAttackRangeEffect();
        if (isAiming) ShowAttackRangeEffect();
    }

    private void ShowAttackRangeEffect()
    {
        if (SelfBoat is not { } boat || GetWeaponConfig(boat.boatData.weapon) is not { AttackRangeEffect: { } path } row) return;
        if (ResourceManager.Instance.LoadSceneObject(path) is not { } marker) return;
        marker.SetParent(boat.Object);
        // The flamethrower's range starts where it is mounted, not at the centre of the boat.
        var isThrower = boat.boatData.weapon == EWeapon.Thrower;
        marker.Transform.LocalPosition = isThrower ? boat.WeaponTrans.LocalPosition with { Y = 0 } : default;
        marker.Transform.LocalScale = new Vector3(row.AttackRange / (isThrower ? ThrowerMarkerSize : MarkerSize));
        currentAttackRangeEffectObj = marker;
    }

    private void RemoveAttackRangeEffect()
    {
        Util.DestroySceneObject(currentAttackRangeEffectObj);
        currentAttackRangeEffectObj = null;
    }

    private void OnGotoBaseStageUpdate(bool isGoingHome)
    {
        CurrentInGotoBase = isGoingHome;
        if (!isGoingHome) ClearGotoBasePath();
        else if (SelfBoat is { IsSelfController: true } boat) FindGotoBasePath(boat.Transform.Position, boat.OriginPos);
    }

    private void ClearGotoBasePath()
    {
        GotoBasePath.Clear();
        CurrentPathIndex = 0;
        HasGotoBasePath = false;
    }

    private void OnSelfQuitBoating()
    {
        CurrentInGotoBase = false;
        CurrentInAttackState = false;
        ClearGotoBasePath();
    }
}
