namespace Client;

public sealed partial class SelfPlayer
{
    /// <summary>Sends the player to prison if their team has lost the contest. Otherwise, they have to stand still and watch.</summary>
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
