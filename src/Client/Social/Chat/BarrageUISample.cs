/*
 * Opens the comment window together with one flying comment, which it loads and starts itself
 * instead of going through BarrageDataManager.
 */
namespace Gallery;

public sealed class BarrageUISample : Sample
{
    /// <summary>
    /// At 250 units per second, the comment moves 500 units to the left in 2 seconds.
    /// </summary>
    public override double SecondsUntilPicture => 2;

    public void ShowWindow()
    {
        UIManager.Instance.OpenPopWindow(UIDef.UIBarrage);
        var comment = ResourceManager.Instance.LoadSceneObject(UIDef.UIBulletCommentPrefab)!;
        comment.SetParent(UIRoot.Instance.BulletComment);
        comment.Get<BulletCommentItem>()!.SetInfo(new BarrageData { name = "小满", info = "唱得真好听！" }, 250);
    }
}
