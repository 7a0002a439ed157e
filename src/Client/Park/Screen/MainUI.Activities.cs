namespace Client;

/// <summary>The strip of buttons that the game which runs brings along.</summary>
public sealed partial class MainUI
{
    public SceneObject activityBtnsPanel;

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
            if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/UI/Common/Prefabs/activity_button.prefab") is not { } made) continue;
            var image = made.Get<Image>()!;
            made.Get<Button>()!.Click.Add(info.btnCallback);
            made.Find("plate")!.IsActive = info.words.Length > 0;
            made.Find("plate/words")!.Get<Text>()!.Value = info.words;
            if (ResourceManager.Instance.LoadSprite(info.btnImage) is { } sprite)
            {
                image.Sprite = sprite;
                image.SetNativeSize();
            }
            made.SetParent(activityBtnsPanel);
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
