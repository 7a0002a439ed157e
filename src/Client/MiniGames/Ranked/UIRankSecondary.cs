using Phase = DefProto.HouseGame.Types.Phase;

namespace Client;

/// <summary>The player wants to leave while another pair is sought.</summary>
public sealed class UIRankSecondary : UIPopWindow
{
    public void OnClickExit()
    {
        if (FormTeamDataManager.Instance.GetHouseGameData()?.GameData is not { } game) return;
        GameService.Instance.CSHouseGameCancelMatch();
        GameService.Instance.OnCSHouseGameExit(game.Uid);
    }

    protected override void OnStart() => EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, SeeWhetherItGoesOn);

    /// <summary>Another pair was found, or the search was called off.</summary>
    private void SeeWhetherItGoesOn()
    {
        if (FormTeamDataManager.Instance.GetHouseGameData()?.GameData?.Phase != Phase.Matching) Close();
    }
}
