namespace Client;

/// <summary>The name above a racer's head in the bridge race.</summary>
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

    public void SetExtraOffsetY(float offsetY) => extraOffsetY = offsetY;

    public void SetTestText(string text) => TestText?.Value = text;

    /// <summary>Moves the name to where the racer's head is on the screen.</summary>
    public void UpdateTip()
    {
        if (!player.IsAlive()) return;
        var anchor = player.Transform.Position + new Vector3(0, Height, 0);
        if (World.Visuals.MainCamera is { } camera)
            Get<NameTag>()!.MoveAboveHead(camera, anchor, Util.IsWorldPosInScreen(anchor, camera), extraOffsetY);
    }
}
