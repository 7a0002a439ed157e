using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Client;

/// <summary>What the own crew does with its boat: aiming, and going home.</summary>
public sealed partial class DoubleBoatController
{
    private const float UsualRange = 10;
    private const float SnapRange = 50;
    private const float SightRange = 100;

    /// <summary>So far do a boat's crew and balloons rise above its hull.</summary>
    private const float CrewHeight = 1;

    /// <summary>How far the markers reach as they are made.</summary>
    private const float MarkerSize = 5;
    private const float ThrowerMarkerSize = 8;

    private readonly List<Boat> seenBoats = [];
    private readonly List<TargetShip> seenShips = [];
    private SceneObject? currentAttackRangeEffectObj;

    /// <summary>The next tap on the sea is a shot.</summary>
    public bool CurrentInAttackState
    {
        get;
        set
        {
            field = value;
            EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatAttackStateChange, value);
        }
    }

    /// <summary>The own boat sails home by itself.</summary>
    public bool CurrentInGotoBase { get; private set; }

    public List<Vector3> GotoBasePath { get; } = [];

    /// <summary>The corner that the boat makes for.</summary>
    public int CurrentPathIndex { get; set; }

    public bool HasGotoBasePath { get; private set; }

    public static TableBoat_Weapon? GetWeaponConfig(EWeapon weapon) => TableManager.Instance.GetBoat_WeaponByID((int)weapon);

    /// <summary>Where a look through a point of the screen meets a level; false when it looks at the sky.</summary>
    public static bool GetAttackPos(Vector3 screenPoint, float planeHeight, out Vector3 hitPoint)
    {
        hitPoint = default;
        if (World.Current.Visuals.Main is not { } camera) return false;
        var (origin, direction) = camera.RayThrough(new Vector2(screenPoint.X, screenPoint.Y));
        if (direction.Y >= 0) return false;
        hitPoint = origin + direction * ((planeHeight - origin.Y) / direction.Y);
        return true;
    }

    /// <summary>Fires at a point of the screen. Everybody sees the shot when the server tells of it.</summary>
    public void RequestAttack(Vector3 screenPoint)
    {
        if (SelfBoat is not { CanAttack: true } boat
            || !(FindBoat(boat, screenPoint, out var target) || GetAttackPos(screenPoint, boat.Transform.Position.Y, out target)))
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

    public void FindGotoBasePath(Vector3 from, Vector3 to)
    {
        var navigation = World.Current.Navigation;
        var sea = navigation.AreasFrom("SeaLevel");
        if (navigation.FindNearest(to, SnapRange, out var end, sea)) to = end;
        if (navigation.FindNearest(from, SnapRange, out var start, sea)) from = start;
        navigation.FindPath(from, to, GotoBasePath, sea);
        CurrentPathIndex = 0;
        HasGotoBasePath = true;
    }

    /// <summary>Who clicks on a boat means it, and not the water far behind it.</summary>
    private bool FindBoat(Boat own, Vector3 screenPoint, out Vector3 place)
    {
        place = default;
        if (World.Current.Visuals.Main is not { } camera) return false;
        var (origin, direction) = camera.RayThrough(new Vector2(screenPoint.X, screenPoint.Y));
        // What has come between the camera and the own boat is looked through.
        origin += direction * Vector3.Distance(origin, own.Transform.Position);
        foreach (var height in (ReadOnlySpan<float>)[0, CrewHeight])
        {
            own.GetAllHitBoat_Fan(origin - new Vector3(0, height, 0), direction, 0, SightRange, seenBoats, seenShips, 1);
            var places = seenBoats.Select(boat => boat.Transform.Position)
                .Concat(seenShips.Select(ship => ship.Transform.Position)).ToList();
            if (places.Count == 0) continue;
            place = places.MinBy(seen => Vector3.Distance(seen, origin)) with { Y = own.Transform.Position.Y };
            return true;
        }
        return false;
    }

    private void OnWeaponChange(EWeapon weapon) => CurrentInAttackState = false;

    private void OnAttackStateUpdate(bool enter)
    {
        RemoveAttackRangeEffect();
        if (enter) ShowAttackRangeEffect();
    }

    private void ShowAttackRangeEffect()
    {
        if (SelfBoat is not { } boat || GetWeaponConfig(boat.boatData.weapon) is not { AttackRangeEffect: { } path } row) return;
        if (ResourceManager.Instance.LoadSceneObject(path) is not { } marker) return;
        marker.SetParent(boat.Object);
        // The thrower reaches out from where it is mounted.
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

    private void OnGotoBaseStageUpdate(bool enter)
    {
        CurrentInGotoBase = enter;
        if (!enter) ClearGotoBasePath();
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
