/*
 * Turns two airdrop events into scene objects. A new plane creates a JewelPlane and its JewelBox
 * objects, and a later opening event reaches the right box through the dictionary, by id. A box
 * takes itself out through DestroyBox when it is destroyed.
 */
using DefProto;

namespace Client;

/// <summary>Creates the planes and treasure boxes of airdrops when the server announces them.</summary>
public sealed class AirDropController
{
    private const string Plane = "Assets/Art_Demo/Environment/RomanticPark/Prefabs/Aircraft.prefab";
    private const string Box = "Assets/Art_Demo/Environment/RomanticPark/Prefabs/Treasure.prefab";

    private readonly Dictionary<long, JewelBox> jewelBoxs = [];

    public AirDropController()
    {
        EventDispatcher.Instance.AddListener<AirdropState.Types.Plane>(EventType.AirDropNewPlane, OnNewPlaneData);
        EventDispatcher.Instance.AddListener<AirdropState.Types.Box>(EventType.AirDropOpenBox, OnOpenBoxData);
    }

    public void Clear()
    {
        EventDispatcher.RemoveListenersOf(this);
        jewelBoxs.Clear();
    }

    public void DestroyBox(JewelBox box) => jewelBoxs.Remove(box.info.Id);

    private void OnNewPlaneData(AirdropState.Types.Plane plane)
    {
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        // A plane announced late may already have crossed the park. At a speed of 50 units per
        // second it reaches 1500 after 30 seconds and is no longer created, but its boxes still
        // are.
        if (JewelPlane.GetFlownDistance(plane, now) < JewelPlane.MaxDistance)
            ResourceManager.Instance.LoadSceneObject(Plane)?.Get<JewelPlane>()?.InitData(plane);
        foreach (var info in plane.Boxes)
        {
            // Claimed and expired boxes are ruled out first, so no prefab is loaded for them.
            if (info.Claimed
                || info.DisappearTimestamp <= now
                || ResourceManager.Instance.LoadSceneObject(Box)?.Get<JewelBox>() is not { } box)
                continue;
            box.InitData(plane, info, this);
            jewelBoxs[info.Id] = box;
        }
    }

    private void OnOpenBoxData(AirdropState.Types.Box info)
    {
        // An id without an entry is ignored, for example that of a box already removed.
        if (jewelBoxs.TryGetValue(info.Id, out var box)) box.OpenBox(info);
    }
}
