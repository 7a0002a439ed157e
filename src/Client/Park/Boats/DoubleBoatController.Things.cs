/*
 * Keeps the floating items and target ships in the scene in step with the server. OnSCBoatPush
 * passes its lists to UpdateSceneProps and UpdateSceneShip, which load a prefab for each uid they
 * don't know yet; a known ship gets new data, while a known item is left alone. OnPickupProp and
 * OnTargetShipDeath take things out again, and the two private lists decide what counts as known.
 */
using DefProto;

namespace Client;

/// <summary>Manages what floats on the sea besides the boats: items to pick up, and ships to shoot at.</summary>
public sealed partial class DoubleBoatController
{
    private readonly List<PickableProp> pickableProps = [];
    private readonly List<TargetShip> targetShips = [];

    /// <summary>The pickups announced by the server, keyed by item uid. Each names the boat that took the item.</summary>
    public Dictionary<long, BoatEvent.Types.PickupParam> AllPickupParams { get; } = [];

    public bool HasDealPickupPropEvent(long propUid) => AllPickupParams.ContainsKey(propUid);

    public void RemovePickableFromList(PickableProp prop) => pickableProps.Remove(prop);

    public bool IsPropExistInScene(long propUid) => pickableProps.Exists(prop => prop.Uid == propUid);

    public TargetShip? GetSceneTargetShip(long shipUid) => targetShips.Find(ship => ship.Uid == shipUid);

    /// <summary>
    /// The pickup is recorded even if the item isn't in the scene, so HasDealPickupPropEvent tells
    /// whether the event was handled, not whether an item vanished.
    /// </summary>
    public void OnPickupProp(BoatEvent.Types.PickupParam pickup)
    {
        AllPickupParams[pickup.PropsUid] = pickup;
        if (SelfBoat?.ID == pickup.FromBoatId) SoundManager.Instance.PlayEffectMusic(Sounds + "Boat/Sound/PickProps.mp3");
        // FindAll returns a new list, so DestroyProp can remove the item from pickableProps during
        // the loop.
        foreach (var prop in pickableProps.FindAll(prop => prop.Uid == pickup.PropsUid))
        {
            // The mine has to go off before DestroyProp, because the boat is handed the prop
            // itself.
            if (prop.Id == MineTrapID) GetBoatByID(pickup.FromBoatId)?.TriggerMineTrap(prop, pickup);
            prop.DestroyProp();
        }
    }

    public void OnTargetShipDeath(long shipUid)
    {
        if (GetSceneTargetShip(shipUid) is not { } ship) return;
        // The ship leaves the list first, so lookups no longer find it while it is still sinking.
        targetShips.Remove(ship);
        ship.Death();
    }

    /// <summary>Debug command that picks up a floating item of the given type.</summary>
    public void DebugPickupProp(long propTypeId)
    {
        if (pickableProps.Find(prop => prop.Id == propTypeId) is { } prop) GameService.Instance.BoatPickupProp(prop.Uid);
        else Util.ShowFlyText("当前场景没有此道具");
    }

    /// <summary>Adds the floating items that aren't in the scene yet.</summary>
    private void UpdateSceneProps(IEnumerable<BoatProps> propDatas)
    {
        foreach (var data in propDatas)
        {
            if (IsPropExistInScene(data.Uid)) continue;
            // An item without a table row or prefab is skipped and not listed, so the next push
            // that names it tries again.
            if (TableManager.Instance.GetBoat_PropsByID(data.Id)?.Prefab is not { } path
                || ResourceManager.Instance.LoadSceneObject(path) is not { } thing)
                continue;
            thing.SetParent(PropsRoot);
            var prop = thing.Add<PickableProp>();
            prop.SetupProp(data);
            pickableProps.Add(prop);
        }
    }

    private void UpdateSceneShip(IEnumerable<DefProto.TargetShip> shipDatas)
    {
        foreach (var data in shipDatas)
        {
            if (GetSceneTargetShip(data.Uid) is { } known)
            {
                known.UpdateShip(data);
                continue;
            }
            // A type missing from the table is shown as the default ship.
            var row = TableManager.Instance.GetBoat_TargetShipByID(data.Id)
                ?? TableManager.Instance.GetBoat_TargetShipByID(DefaultTargetShipID);
            if (row?.ResourcePath is not { } path || ResourceManager.Instance.LoadSceneObject(path) is not { } thing) continue;
            if (thing.Get<TargetShip>() is not { } ship)
            {
                // A prefab without a TargetShip component can't be steered or listed, so the
                // loaded object is removed again.
                thing.Destroy();
                continue;
            }
            thing.SetParent(TargetShipRoot);
            ship.Setup(data);
            targetShips.Add(ship);
        }
    }
}
