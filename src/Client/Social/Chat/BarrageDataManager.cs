namespace Client;

/// <summary>Shows the comments that fly over the stage.</summary>
public sealed class BarrageDataManager : Singleton<BarrageDataManager>, IOnClear
{
    private readonly Stack<BulletCommentItem> pool = [];

    /// <summary>Whether the player wants to see the comments.</summary>
    public bool IsShow { get; set; } = true;

    /// <summary>Shows comments if the player is in the stage scene.</summary>
    public void AddBarrageInfo(List<BarrageData> comments)
    {
        if (SceneMan.Instance.GetActiveSceneType() != SceneType.StageScene) return;
        foreach (var comment in comments) ShowBulletComment(comment);
    }

    public void AddStack(BulletCommentItem finishedComment) => pool.Push(finishedComment);

    public void OnClear() { }

    private void ShowBulletComment(BarrageData data)
    {
        if (!pool.TryPop(out var item) || !item.IsAlive)
            item = ResourceManager.Instance.LoadSceneObject(UIDef.UIBulletCommentPrefab)?.Get<BulletCommentItem>();
        if (item is null) return;
        item.Object.SetParent(UIRoot.Instance.BulletComment);
        item.SetInfo(data, World.Current.Random.Next(150, 300));
    }
}
