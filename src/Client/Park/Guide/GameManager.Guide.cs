namespace Client;

public sealed partial class GameManager
{
    /// <summary>The player has found something to do, and needs no arrow any more.</summary>
    public void EndGuide()
    {
        if (!NeedShowGuide) return;
        NeedShowGuide = false;
        if (selfPlayer.IsAlive()) selfPlayer.DestoryGuideArrow();
    }
}
