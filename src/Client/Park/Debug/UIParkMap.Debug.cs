using System.Numerics;

namespace Client;

public sealed partial class UIParkMap
{
    private const float DropHeight = 10;

    /// <summary>For those who build the game, a click on the map leads there.</summary>
    private void DebugShow()
    {
        if (PlatformCompatManager.Instance.GetServiceType() != GameServer.ServerType.Debug || map.Object.Find("picture") is not { } picture) return;
        picture.Get<Image>()!.TakesPointer = true;
        picture.Add<Button>().Click.Add(DebugUpdate);
    }

    private void DebugUpdate()
    {
        var point = map.Transform.ToLocal(World.Ui.ToWorld(World.Input.Position));
        var x = (point.X - Middle.X) / ((map.Size.X - Margin) * AcrossPerSize);
        var z = (point.Y - Middle.Y) / ((map.Size.Y - Margin) * UpPerSize);
        GameManager.Instance.selfPlayer?.ForceSetPosition(new Vector3(x, DropHeight, z));
        Util.ShowFlyText($"点击场景坐标：({x:0.0}, 0, {z:0.0})");
    }
}
