using System.Numerics;

namespace Client;

public sealed partial class UIParkMap
{
    private const float DropHeight = 10;

    /// <summary>Debug command that moves the player to the place that they clicked on the map.</summary>
    public void OnClickMap()
    {
        if (PlatformCompatManager.Instance.GetServiceType() != GameServer.ServerType.Debug) return;
        var point = map.Transform.ToLocal(World.Ui.ToWorld(World.Input.PointerPosition));
        var (x, z) = (
            (point.X - Middle.X) / ((map.Size.X - Margin) * AcrossPerSize), (point.Y - Middle.Y) / ((map.Size.Y - Margin) * UpPerSize));
        GameManager.Instance.selfPlayer?.ForceSetPosition(new Vector3(x, DropHeight, z));
        Util.ShowFlyText($"点击场景坐标：({x:0.0}, 0, {z:0.0})");
    }
}
