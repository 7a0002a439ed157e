namespace Client;

/// <summary>A window where the contest host lets off fireworks for a singer.</summary>
public sealed class StageActivityFireworksPanel : StagePlayersPanel
{
    private const int Fireworks = 100021;

    public void OnClickOneVote()
    {
        if (!HasChosen()) return;
        Contest.Of(m_RecordPlayerId).CurrentFirework++;
        Celebrate(Fireworks, $"🎆 为 {ChosenName} 点燃了烟花！");
    }
}
