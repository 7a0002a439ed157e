namespace Client;

/// <summary>Shows the ranking after a match in the fish arena, and lets players choose whether to play again.</summary>
public sealed class UIFishIOSettle : UIPopWindow
{
    public UIFishIOSettleRankItem RankItemPrefab;

    /// <summary>The buttons for players. Spectators can only close the window.</summary>
    public SceneObject[] choices = [];

    private static SubGameFishIO? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>();

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var isSpectator = Game is { IsSpector: true };
        BtnClose?.Object.IsActive = isSpectator;
        foreach (var choice in choices) choice.IsActive = !isSpectator;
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
