namespace Client;

public sealed partial class GameManager
{
    /// <summary>Removes the arrow to the game house when a new player has found something to do.</summary>
    public void RemoveGuideArrow()
    {
        if (!NeedShowGuide) return;
        NeedShowGuide = false;
        if (selfPlayer.IsAlive()) selfPlayer.DestoryGuideArrow();
    }
}
