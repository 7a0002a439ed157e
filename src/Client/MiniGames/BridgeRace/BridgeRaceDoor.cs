/*
 * Runs a door from loading to disappearance. CreateDoor loads the prefab, and SetData must then
 * place it and choose its model. CanCollect and TryCollect space out requests for the door, and
 * CollectToPlayer hides it, shows the effect and schedules its removal.
 */
namespace Client;

/// <summary>A door in the bridge race. Racers who run through it get bricks or a temporary advantage, such as more speed.</summary>
public sealed class BridgeRaceDoor : AdvanceComponent
{
    private const double RetryTime = 2;
    private const int SmokeTime = 1200;
    /// <summary>
    /// This and the next two values are compared with the effect type from the buff table, not with
    /// the door's template ID.
    /// </summary>
    private const int SpeedUp = 3;
    private const int DoublePickup = 4;
    private const int MoreBricks = 5;

    /// <summary>The models for the different kinds of doors, in the order of their IDs.</summary>
    public SceneObject[] displayTransformsArray;
    public SceneObject nodeDisplayContainer;
    public Particles nodeSmoke;
    public TextInWorld textMesh;

    private DefProto.BridgeRace.Types.Buff? buff;

    [NotASetting]
    public long ID { get; private set; }

    [NotASetting]
    public int levelID { get; private set; }

    [NotASetting]
    public int templateID { get; private set; }

    [NotASetting]
    public bool inCollecting { get; private set; }

    /// <summary>
    /// Starts at -4 seconds, so a new door passes the two-second check even when the clock is at 0.
    /// </summary>
    [NotASetting]
    public double tryCollectTime { get; private set; } = -RetryTime * 2;

    public static BridgeRaceDoor? CreateDoor() =>
        ResourceManager.Instance.LoadSceneObject(SubGameBridgeRace.Folder + "Door")?.Get<BridgeRaceDoor>();

    public void SetData(DefProto.BridgeRace.Types.Props props)
    {
        ID = props.Id;
        levelID = props.LevelId;
        Transform.LocalPosition = props.Position;
        SetTemplateID(props.TemplateId, props.Buff);
        nodeSmoke.Stop();
    }

    public void SetTemplateID(int template, DefProto.BridgeRace.Types.Buff? buff)
    {
        (templateID, this.buff) = (template, buff);
        // Template IDs count from 1, so template 3 shows the model at index 2. An ID outside the
        // array hides all models.
        for (var i = 0; i < displayTransformsArray.Length; i++) displayTransformsArray[i].IsActive = template == i + 1;
        if (template == 1 && buff is not null) textMesh.Text = $"+{buff.AddBricks}";
    }

    public bool CanCollect() => !inCollecting && World.Time.RealNow - tryCollectTime > RetryTime;

    public void TryCollect() => tryCollectTime = World.Time.RealNow;

    /// <summary>Makes the door disappear in smoke after a racer has run through it.</summary>
    public void CollectToPlayer(BridgeRacePlayer player)
    {
        inCollecting = true;
        // Only the model is hidden; the object stays until the smoke has had time to play.
        nodeDisplayContainer.IsActive = false;
        nodeSmoke.Play();
        if (player.isSelf)
        {
            SubGameBridgeRace.PlaySound("Door");
            Util.ShowFlyText(GetCollectNotice());
        }
        Object.DestroyAfter(SmokeTime);
    }

    public string GetCollectNotice()
    {
        // Goes from template to props row to buff row. If either row is missing, or a brick door
        // has no buff data, the notice is empty.
        var row = TableManager.Instance.GetBridgeRace_Props(row => row.ID == templateID);
        var effect = row is null ? null : TableManager.Instance.GetBridgeRace_Buff(effect => effect.Type == row.Buff);
        return effect?.Type switch
        {
            MoreBricks when buff is not null => $"获得{buff.AddBricks}个砖块",
            DoublePickup => $"{effect.Duration}秒内拾取砖块数量翻倍",
            SpeedUp => $"{effect.Duration}秒内速度提升",
            _ => "",
        };
    }
}
