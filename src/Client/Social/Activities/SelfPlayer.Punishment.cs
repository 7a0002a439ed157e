namespace Client;

public sealed partial class SelfPlayer
{
    /// <summary>The losers of a contest go to prison; everybody else stands and watches.</summary>
    public void BeginPunish()
    {
        ClearTarget();
        var data = DataManager.Instance;
        if (data.selfTeamID == data.gameResultData?.DefeatId) StandAmongOthers(ActivityManager.Instance.prisonPosition);
        else Freeze();
    }

    public void EndPunish()
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.MainScene) FixedMove();
        UnFreeze();
    }
}
