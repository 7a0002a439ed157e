namespace Client;

/// <summary>A window where the contest host gives a singer a bouquet.</summary>
public sealed class StageActivityHandBouquetPanel : StagePlayersPanel
{
    private const int Bouquet = 100005;

    public void OnClickExtraCreditBtn()
    {
        if (!HasSelectedSinger()) return;
        Contest.GetResults(SelectedUid).Bouquets++;
        SoundManager.Instance.Play("applause");
        HonourSinger(Bouquet, $"💐 为 {SelectedName} 献上了花束！");
    }
}
