namespace Client;

/// <summary>The buttons on the main screen that belong to the current contest.</summary>
public sealed partial class MainUI
{
    public SceneObject activityBtnsPanel;
    public SceneObject activityBtn;

    private readonly List<SceneObject> activityBtns = [];

    public void ClearActivityBtn()
    {
        foreach (var button in activityBtns) Util.DestroySceneObject(button);
        activityBtns.Clear();
    }

    public void AddActivityBtn(List<ActivityManager.ActivityBtnInfo>? infos)
    {
        foreach (var info in infos ?? [])
        {
            var button = activityBtn.CopyTo(activityBtnsPanel);
            button.Get<Image>()!.Sprite = ResourceManager.Instance.LoadSprite(info.btnImage);
            button.Get<Button>()!.Click.Add(info.btnCallback);
            button.Find("caption/text")!.Get<Text>()!.Value = info.caption;
            button.IsActive = true;
            activityBtns.Add(button);
        }
    }

    /// <summary>Shows the buttons for the host of a singing contest.</summary>
    public void UpdateStageActivityBtns()
    {
        ClearActivityBtn();
        AddActivityBtn(StageActivityManager.Instance.GetStageActivityBtnInfos());
    }

    private void OnActivityStateChanged(ActivityState previousState) => UpdateActivityBtns();

    /// <summary>Shows the buttons for the current contest. Contests take place only in the woods and on the stage.</summary>
    public void UpdateActivityBtns()
    {
        ClearActivityBtn();
        if (SceneMan.Instance.GetCurrentSceneType() is SceneType.MainScene or SceneType.StageScene)
            AddActivityBtn(ActivityManager.Instance.GetActivityBtnInfos());
    }
}
