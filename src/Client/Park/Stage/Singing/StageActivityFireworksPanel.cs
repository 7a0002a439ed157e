namespace Client;

/// <summary>The host lets off fireworks for a singer.</summary>
public sealed class StageActivityFireworksPanel : StagePlayersPanel
{
    public void OnClickOneVote()
    {
        if (!HasChosen()) return;
        Contest.Of(m_RecordPlayerId).CurrentFirework++;
        SoundManager.Instance.Play("firework");
        Util.ShowFlyText($"为 {ChosenName} 点燃了烟花", HintTime);
    }
}
