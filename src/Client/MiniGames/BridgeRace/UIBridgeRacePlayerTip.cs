namespace Client;

/// <summary>The name over a racer.</summary>
public sealed class UIBridgeRacePlayerTip : Component
{
    private const float Height = 2;

    public Text? NameText;
    public Text? TestText;

    private BridgeRacePlayer? player;
    private float extraOffsetY;

    public void InitData(BridgeRacePlayer player)
    {
        this.player = player;
        NameText?.Value = player.playerData.nick_name;
        Get<NameTag>()!.IsOwn = player is BridgeRaceSelfPlayer;
    }

    public void SetExtraOffsetY(float y) => extraOffsetY = y;

    public void SetTestText(string text) => TestText?.Value = text;

    /// <summary>Puts the name where the camera now sees the racer's head.</summary>
    public void UpdateTip()
    {
        if (!player.IsAlive()) return;
        var anchor = player.Transform.Position + new Vector3(0, Height, 0);
        if (World.Visuals.Main is { } camera)
            Get<NameTag>()!.Follow(camera, anchor, Util.IsWorldPosInScreen(anchor, camera), extraOffsetY);
    }
}
