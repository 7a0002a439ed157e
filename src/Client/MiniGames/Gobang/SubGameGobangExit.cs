namespace Client;

/// <summary>The other player has gone; nobody plays alone.</summary>
public sealed class SubGameGobangExit : UIPopWindow
{
    public void OnClickQuit() => App.QuitToGameEntry();
}
