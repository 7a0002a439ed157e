/*
 * Represents one floating thing from the moment UpdateSceneProps calls SetupProp until
 * DestroyProp. It goes away when a pickup is announced, when its time runs out in OnFrame, or when
 * the boat it came from is quit. All three ways end in DestroyProp, which keeps the controller's
 * list in step with the scene.
 */
namespace Client;

/// <summary>An item or mine that floats on the sea until a boat touches it.</summary>
public sealed class PickableProp : AdvanceComponent
{
    /// <summary>
    /// Tints a mine whose boat can't be found.
    /// </summary>
    private static readonly Color UnknownBoat = new(0, 1, 1);

    /// <summary>
    /// Limits error reports to one per item, however often the pickup fails.
    /// </summary>
    private bool hasReportInfo;

    public long Uid { get; private set; }

    /// <summary>The type of the item, as an ID in the table of floating items.</summary>
    public long Id { get; private set; }

    public long FromBoatID { get; private set; }

    /// <summary>When the item disappears, in milliseconds of server time. 0 means never.</summary>
    public long DeathTime { get; private set; }

    /// <summary>
    /// Looked up on each use, and null when the current scene isn't the park.
    /// </summary>
    private static DoubleBoatController? Sea => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController;

    public void SetupProp(DefProto.BoatProps propData)
    {
        (Uid, Id, DeathTime, FromBoatID) = (propData.Uid, propData.Id, propData.DisappearanceTime, propData.FromBoatId);
        if (propData.Transform is { } pose)
        {
            // Only X and Z come from the server; the height is fixed at sea level. Missing
            // coordinates count as 0.
            Transform.Position = new Vector3(pose.Position?.X ?? 0, SceneParkController.SeaLevelYAxis, pose.Position?.Z ?? 0);
            Transform.Rotation = Angle.YawToRotation(pose.Rotation);
        }
        // Only mines show whose they are, by taking on the colour of the boat that laid them.
        if (Id != DoubleBoatController.MineTrapID) return;
        var color = Sea?.GetBoatByID(propData.FromBoatId)?.BoatMainColor ?? UnknownBoat;
        Boat.Tint(Object.Find("Arrow_AC"), color);
        if (Object.Find("ShieldGreen")?.Get<Particles>() is { } shine) (shine.StartColor, shine.OtherColor) = (color, color);
    }

    public void DestroyProp()
    {
        // Must accompany the destruction, or the list would keep a dead item and
        // IsPropExistInScene would still report it.
        Sea?.RemovePickableFromList(this);
        Object.Destroy();
    }

    /// <summary>Reports a failed pickup for error analysis, at most once per item.</summary>
    public void ReportInfoMsg(string code, string msg, long pickTime)
    {
        if (hasReportInfo) return;
        hasReportInfo = true;
        // Comparing this with HasDealPickupPropEvent shows whether the pickup was never announced
        // or was announced but not handled by the scene.
        var pickup = GameService.Instance.GetPickupParam(Uid);
        TrackPointManager.ReportInfoMsg("BoatPickPropError", $"""
            code:{code},msg:{msg},propsType:{Id},propsUid:{Uid},DeathTime:{DeathTime};
            pickTime:{pickTime},reportTime:{TimeUtil.GetServerTimeStampToMilliseconds()};
            hasReceivePickupPush:{pickup is not null},param:{pickup};
            currentParkScene:{Sea is not null},hasDealPickupEvent:{Sea?.HasDealPickupPropEvent(Uid) ?? false};
            """);
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<int>(EventType.OnQuitBoat, RelationBoatQuit);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        // Without the check for 0, an item with no time limit would vanish in its first frame.
        if (DeathTime != 0 && DeathTime < TimeUtil.GetServerTimeStampToMilliseconds_FromCache()) DestroyProp();
    }

    private void RelationBoatQuit(int quittingBoatId)
    {
        // Applies to any item that came from the boat, not just to mines.
        if (quittingBoatId == FromBoatID) DestroyProp();
    }
}
