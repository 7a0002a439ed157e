namespace Client;

/// <summary>A window in which the player chooses a mini-game.</summary>
public sealed class UISubGameSelect : UIPopWindow
{
    public RowList list;

    /// <summary>
    /// Friends who want to play together may both open this window. Invitations can appear over it, so that one friend can invite the
    /// other.
    /// </summary>
    public override bool AllowsQuestions => true;

    public override bool AllowsSceneInvitations => true;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        List<SubGameType> games = [SubGameType.Parkour, .. SubGames.All, SubGameType.Qualifying];
        // In a lobby, leave out the game that the player is already going to play.
        if (FormTeamDataManager.Instance.GetHouseGameData()?.GameData is { } lobby) games.Remove((SubGameType)lobby.Type);
        list.Show(games, (row, game) => row.Get<SubGameSelectItem>()!.SetData(game));
    }
}
