/*
 * Shows a prop on the field and makes it flicker shortly before its time is up. CreateProp loads
 * the template that the prop table names for the type, attaches this component and calls
 * SetupProp, which copies the data and looks up the animator. After that, OnFrame compares the
 * server clock with Timestamp.
 */
using DefProto;

namespace Client;

/// <summary>A prop that players can pick up in a tank battle. It flickers before it disappears.</summary>
public sealed class SubGameTankProp : Component
{
    private const int FlickerTime = 5000;

    private Animator? _anim;
    private bool _hasShowDisappearAnim;

    [NotASetting]
    public long Uid { get; private set; }

    [NotASetting]
    public int PropType { get; private set; }

    /// <summary>The server time at which the prop disappears, in milliseconds.</summary>
    [NotASetting]
    public long Timestamp { get; private set; }

    public static SubGameTankProp? CreateProp(TankBattle.Types.Props? propData, SceneObject? parent)
    {
        // Missing data, an unknown type or a row without a path gives null, so callers must expect
        // to get no prop.
        if (propData is null || TableManager.Instance.GetTankBattlePropsByID(propData.Type)?.TemplatePath is not { } path) return null;
        if (ResourceManager.Instance.LoadSceneObject(path) is not { } view) return null;
        view.SetParent(parent);
        var prop = view.Add<SubGameTankProp>();
        prop.SetupProp(propData);
        return prop;
    }

    public void SetupProp(TankBattle.Types.Props propData)
    {
        (Uid, PropType, Timestamp) = (propData.Id, propData.Type, propData.DisppearTime);
        Transform.Position = SubGameTankBattle.ToVector3(propData.Position);
        _anim = Object.GetBelow<Animator>();
        _hasShowDisappearAnim = false;
    }

    protected override void OnFrame()
    {
        // With a Timestamp of 60000, the flicker starts in the first frame at server time 55000 or
        // later. The flag limits it to one start per SetupProp.
        if (_hasShowDisappearAnim || Timestamp - TimeUtil.GetServerTimeStampToMilliseconds_FromCache() > FlickerTime) return;
        _anim?.SetBool("Flicker", true);
        _hasShowDisappearAnim = true;
    }
}
