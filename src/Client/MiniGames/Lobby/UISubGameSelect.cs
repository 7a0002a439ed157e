namespace Client;

/// <summary>A window in which the player chooses a mini-game.</summary>
public sealed class UISubGameSelect : UIPopWindow
{
    public RowList list;

    /// <summary>Invitations can appear over this window, so that the player can join a friend who has already chosen a game.</summary>
    public override bool AllowsQuestions => true;

    public override bool AllowsSceneInvitations => true;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        List<SubGameType> games = [SubGameType.Parkour, .. SubGames.All, SubGameType.Qualifying];
        // Leave out the game of the lobby that the player is already in.
        if (FormTeamDataManager.Instance.GetHouseGameData()?.GameData is { } lobby) games.Remove((SubGameType)lobby.Type);
        list.Show(games, (row, game) => row.Get<SubGameSelectItem>()!.SetData(game));
    }
}
