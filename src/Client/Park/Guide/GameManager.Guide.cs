namespace Client;

public sealed partial class GameManager
{
    /// <summary>Removes the arrow that leads new players to the game house, because they have found something to do.</summary>
    public void RemoveGuideArrow()
    {
        if (!NeedShowGuide) return;
        NeedShowGuide = false;
        if (selfPlayer.IsAlive()) selfPlayer.DestoryGuideArrow();
    }
}
