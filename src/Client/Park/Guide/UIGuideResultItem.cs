using DefProto;

namespace Client;

/// <summary>A task in the guide book, with the player's progress and the prize.</summary>
public sealed class UIGuideResultItem : Component
{
    public Text m_NameTxt;
    public SceneObject m_GetRewardObj;
    public Text m_StateTxt;
    public Image m_IconImage;

    private ParkGuideTask? m_ParkGuideTaskData;

    public void SetData(ParkGuideTask? task)
    {
        m_ParkGuideTaskData = task;
        if (task is null) return;
        var progress = $"{task.Progress}/{task.Complete}";
        m_NameTxt.Value = task.Describe.Contains("{0}") ? task.Describe.Replace("{0}", progress) : $"{task.Describe}({progress})";
        m_StateTxt.Value = task.Claimed ? "已领取" : task.Progress < task.Complete ? "进行中" : "";
        m_GetRewardObj.IsActive = !task.Claimed && task.Progress >= task.Complete;
        ShowIcon(task);
    }

    public void OnClickReward() => OpenPrizeWindow(isPreview: true);

    public void OnClickGetReward() => OpenPrizeWindow(isPreview: false);

    private void OpenPrizeWindow(bool isPreview) => UIManager.Instance.ShowSubPopWindow(
        UIDef.UIParkGuidePrizes,
        args: new GuidePrizesChooseController.ArgsObject { taskId = m_ParkGuideTaskData?.TaskId ?? 0, isPreview = isPreview });

    private void ShowIcon(ParkGuideTask task) => ParkDataManager.Instance.GetLocalGuideClauseSprite(task.IconRes, (kept, url) =>
    {
        // Some icons are part of the game, and needn't be downloaded.
        if ((kept ?? ResourceManager.Instance.LoadSprite(url)) is { } icon) Show(icon);
        else AsyncTaskManager.Instance.LoadWebImage(url, Show);

        void Show(Sprite? icon)
        {
            // By the time the icon is loaded, this row may show another task.
            if (icon is not null && IsAlive && m_ParkGuideTaskData?.IconRes == url) m_IconImage.Sprite = icon;
        }
    }, false);
}
