namespace Client;

/// <summary>Buttons for those who build the game.</summary>
public sealed partial class SubGameEliminate
{
    protected override void OnInitDebugPanel()
    {
        base.OnInitDebugPanel();
        RegisterDebugAction("下麦", () => GameService.Instance.OnCSMatchThreeExit(_ => App.QuitToGameEntry()));
    }
}
