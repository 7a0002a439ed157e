using System.Numerics;

namespace Client;

public sealed partial class UIParkMap
{
    private const float DropHeight = 10;

    /// <summary>For those who build the game, a click on the map leads there at once.</summary>
    private static bool DebugGo(Vector2 place)
    {
        if (PlatformCompatManager.Instance.GetServiceType() != GameServer.ServerType.Debug) return false;
        GameManager.Instance.selfPlayer?.ForceSetPosition(new Vector3(place.X, DropHeight, place.Y));
        Util.ShowFlyText($"点击场景坐标：({place.X:0.0}, 0, {place.Y:0.0})");
        return true;
    }
}
