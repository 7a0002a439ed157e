namespace Client;

/// <summary>Small operations that everybody uses.</summary>
public static partial class Util
{
    private const float SignsPerSecond = 5;

    /// <summary>Whoever has just pressed something looks there, and not at the notice yet.</summary>
    private const float NoticingTime = 1;
    private const string HintTemplate = UIDef.UIHintText;

    /// <summary>
    /// Shows a short notice that floats up and is gone, but not before it can have been read. It takes the place of one with the
    /// same words: who presses a button again and again would pile them up over the game.
    /// </summary>
    public static HintText? ShowFlyText(string? text, float duration = 0.5f)
    {
        if (string.IsNullOrEmpty(text) || ResourceManager.Instance.LoadSceneObject(HintTemplate) is not { } loaded) return null;
        if (UIRoot.Instance.m_Notices is not { } layer || loaded.Get<HintText>() is not { } hint)
        {
            loaded.Destroy();
            return null;
        }
        HideFlyText(text);
        loaded.SetParent(layer);
        hint.ShowText(text);
        hint.SetDuration(MathF.Max(duration, NoticingTime + text.Length / SignsPerSecond));
        return hint;
    }

    /// <summary>Takes a notice away at once whose words are about to be read elsewhere.</summary>
    public static void HideFlyText(string text)
    {
        foreach (var same in UIRoot.Instance.m_Notices?.GetAllBelow<HintText>().Where(shown => shown.m_Text?.Value == text) ?? [])
            same.Object.Destroy();
    }

    public static void LoadAndSetImageSprite(Image image, string? assetPath)
    {
        if (assetPath is not null && ResourceManager.Instance.LoadSprite(assetPath) is { } sprite) image.Sprite = sprite;
    }

    /// <summary>An avatar's id, also for its number from 0.</summary>
    public static int FixAvatarID(int avatar) => avatar < Global.AvatarMinID ? Global.AvatarMinID + avatar : avatar;

    /// <summary>Shows somebody's face: at once, or a sign in its place until their look has come.</summary>
    public static void ShowHeadPic(Image image, int avatar, bool laughs = false)
    {
        if (GetHeadPic(avatar, laughs) is { } sprite) image.Sprite = sprite;
        var shown = image.Sprite;
        AvatarDownloadController.Instance.Await(avatar, () =>
        {
            // By then it may be somebody else's picture.
            if (image.IsAlive && image.Sprite == shown && GetHeadPic(avatar, laughs) is { } face) image.Sprite = face;
        });
    }

    public static Sprite? GetHeadPic(int avatar, bool laughs = false) =>
        Portraits.Instance.GetHead(avatar, laughs) ??
        (TableManager.Instance.GetAvatarByID(FixAvatarID(avatar)) is { HeadIcon: { } icon }
            ? ResourceManager.Instance.LoadSprite(icon)
            : null);

    /// <summary>Whether the first touch lies on a window, or is the second half of a double click on one that has gone.</summary>
    public static bool IsPointerOverUiElement() =>
        World.Current.Input is { Touches: [var touch, ..] } input && (input.IsOverUi || touch.BeganOverUi);

    public static bool IsWorldPosInScreen(Vector3 position, Camera? camera = null) =>
        (camera ?? World.Current.Visuals.Main)?.Sees(position) == true;

    public static ScreenOrientation GetScreenOrientation() => PlatformCompatManager.Instance.Orientation;

    /// <summary>The ground above, at or below a position; people don't count.</summary>
    /// <param name="above">How far above the position it may lie.</param>
    public static Vector3 GetUnderFootingGround(Vector3 position, float above = 10)
    {
        var hits = new List<Hit>();
        World.Current.Physics.RaycastAll(position + new Vector3(0, above, 0), -Vector3.UnitY, hits, above + 10);
        foreach (var hit in hits)
            if (hit.Object.Tag != Global.TAG_PLAYER) return hit.Point;
        return position;
    }

    public static void DestroySceneObject(Component? component) => DestroySceneObject(component.IsAlive() ? component.Object : null);

    public static void DestroySceneObject(SceneObject? thing)
    {
        if (thing.IsAlive()) thing.Destroy();
    }

    /// <summary>Asks the server for its clock.</summary>
    /// <param name="succ">Gets how long the answer took, in milliseconds.</param>
    public static void PingAndSyncTime(Action<int>? succ = null, Action? error = null)
    {
        var begin = TimeUtil.GetLocalTimeStampToMilliseconds();
        GameService.Instance.Ping(() => succ?.Invoke((int)(TimeUtil.GetLocalTimeStampToMilliseconds() - begin)), error);
    }
}
