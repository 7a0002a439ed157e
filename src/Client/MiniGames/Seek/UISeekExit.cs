namespace Client;

/// <summary>Asks whether the player really wants to leave the item search.</summary>
public sealed class UISeekExit : UIPopWindow
{
    public void OnClickExit()
    {
        GameService.Instance.OnCSFindSomethingExit(_ =>
        {
            FormTeamDataManager.Instance.TrackPointGameResult(FormTeamDataManager.ResultEnum.Lost, -1);
            App.QuitToGameEntry();
        });
        Close();
    }

    public void OnClickLeave() => Close();
}
