namespace Client;

/// <summary>Everything that can be played in the tents.</summary>
public sealed class UISubGameSelect : UIPopWindow
{
    public RowList list;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        List<SubGameType> games = [SubGameType.Parkour, .. SubGames.All, SubGameType.Qualifying];
        // In a lobby one looks for another game.
        if (GameManager.CheckNull()) games.Remove((SubGameType)HostAppInfo.Instance.GameId);
        list.Show(games.Count, (row, index) => row.Get<SubGameSelectItem>()!.SetData(games[index]));
    }
}
