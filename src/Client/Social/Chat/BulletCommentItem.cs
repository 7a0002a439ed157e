namespace Client;

/// <summary>A comment that flies over the stage from right to left.</summary>
public sealed class BulletCommentItem : AdvanceComponent
{
    public Image icon;
    public Text text;

    private float speed;

    /// <param name="speed">The speed in units per second.</param>
    public void SetInfo(BarrageData data, float speed)
    {
        this.speed = speed;
        text.Value = $"{data.name}:{data.info}";
        Util.ShowHeadPic(icon, data.avatarId);
        Object.IsActive = true;
        var screen = World.Surface.Size;
        RectTrans!.Offset = new Vector2(0, -Math.Min(screen.X, screen.Y) * (0.2f + 0.3f * World.Random.NextSingle()));
    }

    protected override void OnFrame()
    {
        var rect = RectTrans!;
        rect.Offset -= new Vector2(speed * World.Time.Delta, 0);
        // Remove the comment when the player leaves the stage scene.
        var isStageScene = SceneMan.Instance.GetActiveSceneType() == SceneType.StageScene;
        if (isStageScene && rect.Offset.X >= -(World.Surface.Width + rect.Width)) return;
        Object.IsActive = false;
        BarrageDataManager.Instance.AddStack(this);
    }
}
