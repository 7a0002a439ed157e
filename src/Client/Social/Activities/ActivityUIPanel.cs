namespace Client;

/// <summary>A window where the contest host chooses the next contest.</summary>
public sealed class ActivityUIPanel : UIPopWindow
{
    public SceneObject? m_SingerBtnObj;

    /// <summary>Offers a singing contest only in the stage scene, because there is no stage in the woods.</summary>
    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        SetSingerBtnObjState(SceneMan.Instance.GetCurrentSceneType() == SceneType.StageScene);
    }

    public void OnClickApple() => Open(ActivityType.AppleContest);

    public void OnClickGhost() => Open(ActivityType.GhostChase);

    public void OnClickStar() => Open(ActivityType.ShiningLight);

    public void OnClickSinger()
    {
        GameManager.Instance.mainUI?.UpdateStageActivityBtns();
        GameService.Instance.StartOrEndSingingContest(isStart: true);
        Close();
    }

    public void SetSingerBtnObjState(bool isVisible) => m_SingerBtnObj?.IsActive = isVisible;

    private void Open(ActivityType contestType)
    {
        if (DataManager.Instance is { activityRole: ActivityRole.Host, activityState: ActivityState.None or ActivityState.Unknown })
            GameService.Instance.GameControl(ActivityState.Ready, contestType);
        Close();
    }
}
