namespace Client;

/// <summary>The scores that are always visible during a contest.</summary>
public abstract class ContestScoreInfoController : Component
{
    protected override void OnStart()
    {
        EventDispatcher.Instance.AddListener<int>(EventType.ActivityTeamInfoChanged, UpdateScoreInfo);
        UpdateScoreInfo(DataManager.Instance.selfTeamID);
    }

    private protected abstract void UpdateScoreInfo(int teamID);
}
