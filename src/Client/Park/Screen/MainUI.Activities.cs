namespace Client;

/// <summary>The strip of buttons that the game which runs brings along.</summary>
public sealed partial class MainUI
{
    public SceneObject activityBtnsPanel;

    /// <summary>What each of them is copied from.</summary>
    public SceneObject activityButton;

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
            var made = activityButton.CopyTo(activityBtnsPanel);
            made.IsActive = true;
            made.Get<Button>()!.Click.Add(info.btnCallback);
            made.GetBelow<Text>()!.Value = info.caption;
            if (ResourceManager.Instance.LoadSprite(info.btnImage) is { } sprite)
            {
                var image = made.Get<Image>()!;
                image.Sprite = sprite;
                image.SetNativeSize();
            }
            activityBtns.Add(made);
        }
    }

    /// <summary>Shows what the host of a singing contest can do.</summary>
    public void UpdateStageActivityBtns()
    {
        ClearActivityBtn();
        AddActivityBtn(StageActivityManager.Instance.GetStageActivityBtnInfos());
    }

    private void OnActivityStateChanged(ActivityState last) => UpdateActivityBtns();

    /// <summary>Only the woods and the stage have hosted contests.</summary>
    public void UpdateActivityBtns()
    {
        ClearActivityBtn();
        if (SceneMan.Instance.GetCurrentSceneType() is SceneType.MainScene or SceneType.StageScene)
            AddActivityBtn(ActivityManager.Instance.GetActivityBtnInfos());
    }
}
