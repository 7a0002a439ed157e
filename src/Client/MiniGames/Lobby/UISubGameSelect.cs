namespace Client;

/// <summary>Everything that can be played in the tents.</summary>
public sealed class UISubGameSelect : UIPopWindow
{
    public RowList list;

    /// <summary>Friends who want to play together both look for the game, and one of them is quicker to ask.</summary>
    public override bool LetsOthersAsk => true;

    public override bool LetsOthersCall => true;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        List<SubGameType> games = [SubGameType.Parkour, .. SubGames.All, SubGameType.Qualifying];
        // In a lobby one looks for another game.
        if (FormTeamDataManager.Instance.GetHouseGameData()?.GameData is { } lobby) games.Remove((SubGameType)lobby.Type);
        list.Show(games, (row, game) => row.Get<SubGameSelectItem>()!.SetData(game));
    }
}
