namespace Client;

/// <summary>The host hands a singer a bouquet.</summary>
public sealed class StageActivityHandBouquetPanel : StagePlayersPanel
{
    public void OnClickExtraCreditBtn()
    {
        if (!HasChosen()) return;
        Contest.Of(m_RecordPlayerId).Bouquets++;
        SoundManager.Instance.Play("applause");
        Util.ShowFlyText($"为 {ChosenName} 献上了花束", HintTime);
    }
}
