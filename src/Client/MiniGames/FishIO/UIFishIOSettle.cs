namespace Client;

/// <summary>Shows the ranking after a match in the fish arena, and lets players choose whether to play again.</summary>
public sealed class UIFishIOSettle : UIPopWindow
{
    public UIFishIOSettleRankItem RankItemPrefab;

    private static SubGameFishIO? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>();

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        BtnClose?.Object.IsActive = Game is { IsSpector: true };
        var template = RankItemPrefab.Object;
        template.IsActive = false;
        foreach (var (rank, info) in (Game?.GameData?.Ranks ?? []).Index())
        {
            var row = template.CopyTo(template.Parent);
            row.IsActive = true;
            row.Get<UIFishIOSettleRankItem>()!.SetRankItem(rank, info);
        }
    }

    public void OnClickAgain() => GameService.Instance.FishIOAgain(true);

    public void OnClickBack() => GameService.Instance.FishIOAgain(false);
}
