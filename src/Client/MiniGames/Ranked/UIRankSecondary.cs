using Phase = DefProto.HouseGame.Types.Phase;

namespace Client;

/// <summary>Asks for confirmation when the player wants to leave the lobby during the search for opponents.</summary>
public sealed class UIRankSecondary : UIPopWindow
{
    public void OnClickExit()
    {
        if (FormTeamDataManager.Instance.GetHouseGameData()?.GameData is not { } game) return;
        GameService.Instance.CSHouseGameCancelMatch();
        GameService.Instance.OnCSHouseGameExit(game.Uid);
    }

    protected override void OnStart() => EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, CloseWhenSearchEnds);

    private void CloseWhenSearchEnds()
    {
        if (FormTeamDataManager.Instance.GetHouseGameData()?.GameData?.Phase != Phase.Matching) Close();
    }
}
