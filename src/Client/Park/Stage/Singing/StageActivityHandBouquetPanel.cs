namespace Client;

/// <summary>A window where the contest host gives a singer a bouquet.</summary>
public sealed class StageActivityHandBouquetPanel : StagePlayersPanel
{
    private const int Bouquet = 100005;

    public void OnClickExtraCreditBtn()
    {
        if (!HasChosen()) return;
        Contest.Of(m_RecordPlayerId).Bouquets++;
        SoundManager.Instance.Play("applause");
        Celebrate(Bouquet, $"💐 为 {ChosenName} 献上了花束！");
    }
}
