namespace Client;

/// <summary>A window where the contest host lets off fireworks for a singer.</summary>
public sealed class StageActivityFireworksPanel : StagePlayersPanel
{
    private const int Fireworks = 100021;

    public void OnClickOneVote()
    {
        if (!HasSelectedSinger()) return;
        Contest.GetResults(SelectedUid).CurrentFirework++;
        HonourSinger(Fireworks, $"🎆 为 {SelectedName} 点燃了烟花！");
    }
}
