namespace Client;

public sealed partial class SelfPlayer
{
    /// <summary>Starts the punishment after a contest. The losers go to prison, and everyone else has to stand still and watch.</summary>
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
