namespace Client;

/// <summary>The player wants to leave while another pair is sought.</summary>
public sealed class UIRankSecondary : UIPopWindow
{
    public void OnClickExit()
    {
        if (FormTeamDataManager.Instance.GetHouseGameData()?.GameData is not { } game) return;
        GameService.Instance.CSHouseGameCancelMatch();
        GameService.Instance.OnCSHouseGameExit(game.Uid, () =>
        {
            if (IsAlive) Close();
        });
    }
}
