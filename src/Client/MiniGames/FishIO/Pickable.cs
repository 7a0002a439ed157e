using Props = DefProto.FishIO.Types.Props;

namespace Client;

/// <summary>An object that floats in the fish arena. Fish can pick up some of these objects.</summary>
public sealed class Pickable : Component
{
    [NotASetting]
    public long Id { get; private set; }

    [NotASetting]
    public int PropType { get; private set; }

    /// <summary>Server time in milliseconds at which the object disappears, or 0 if it never does.</summary>
    [NotASetting]
    public long DisppearTime { get; private set; }

    [NotASetting]
    public bool CanPickup { get; private set; }

    public void Init(Props propData)
    {
        (Id, PropType, DisppearTime) = (propData.Id, propData.Type, propData.DisppearTime);
        Transform.Position = new Vector3(propData.Position?.X ?? 0, propData.Position?.Y ?? 0, 0);
        if (TableManager.Instance.GetFishIO_PropsByID(PropType) is not { } row) return;
        CanPickup = row.CanPickup;
        if (ResourceManager.Instance.LoadWithAssetPath<Template>(row.PrefabPath ?? "")?.CreateObject(Object) is { } shown)
            shown.Transform.LocalRotation = Angle.ToRotation(0, 0, propData.Rotation);
    }

    protected override void OnFrame()
    {
        if (DisppearTime != 0 && TimeUtil.GetServerTimeStampToMilliseconds_FromCache() >= DisppearTime)
            SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()?.DestroyProp(this);
    }
}
