namespace Client;

/// <summary>Small functions that are needed in many parts of the game.</summary>
public static partial class Util
{
    private const float CharactersPerSecond = 5;

    /// <summary>Extra seconds for which messages stay on the screen, because players need a moment to notice them.</summary>
    private const float NoticingTime = 1;
    private const string HintTemplate = UIDef.UIHintText;

    /// <summary>The maximum number of messages at once. More would cover the windows below them.</summary>
    private const int MaxFlyTexts = 4;

    /// <summary>Shows a message that floats up and stays for long enough to be read. Replaces an older one with the same text.</summary>
    public static HintText? ShowFlyText(string? text, float duration = 0.5f)
    {
        if (string.IsNullOrEmpty(text) || ResourceManager.Instance.LoadSceneObject(HintTemplate) is not { } loaded) return null;
        if (UIRoot.Instance.m_Notices is not { } layer || loaded.Get<HintText>() is not { } hint)
        {
            loaded.Destroy();
            return null;
        }
        HideFlyText(text);
        var others = layer.GetAllBelow<HintText>().Where(other => !other.Object.IsDying).ToList();
        foreach (var oldest in others.SkipLast(MaxFlyTexts - 1)) oldest.Object.Destroy();
        loaded.SetParent(layer);
        hint.ShowText(text);
        hint.SetDuration(MathF.Max(duration, NoticingTime + text.Length / CharactersPerSecond));
        return hint;
    }

    /// <summary>Removes a message at once, because the same text is about to appear in another place.</summary>
    public static void HideFlyText(string text)
    {
        foreach (var same in UIRoot.Instance.m_Notices?.GetAllBelow<HintText>().Where(shown => shown.m_Text?.Value == text) ?? [])
            same.Object.Destroy();
    }

    public static void LoadAndSetImageSprite(Image image, string? assetPath)
    {
        if (assetPath is not null && ResourceManager.Instance.LoadSprite(assetPath) is { } sprite) image.Sprite = sprite;
    }

    /// <summary>Returns an avatar's ID. The argument can be the ID itself, or an index that starts at 0.</summary>
    public static int FixAvatarID(int avatar) => avatar < Global.AvatarMinID ? Global.AvatarMinID + avatar : avatar;

    /// <summary>Shows an avatar's face in an image, or a placeholder until the avatar has been downloaded.</summary>
    public static void ShowHeadPic(Image image, int avatar, bool laughs = false)
    {
        if (GetHeadPic(avatar, laughs) is { } sprite) image.Sprite = sprite;
        var shown = image.Sprite;
        AvatarDownloadController.Instance.DownloadIfMissing(avatar, () =>
        {
            // Do nothing if the image shows another avatar by now.
            if (image.IsAlive && image.Sprite == shown && GetHeadPic(avatar, laughs) is { } face) image.Sprite = face;
        });
    }

    public static Sprite? GetHeadPic(int avatar, bool laughs = false) =>
        Portraits.Instance.GetHeadPicture(avatar, laughs) ??
        (TableManager.Instance.GetAvatarByID(FixAvatarID(avatar)) is { HeadIcon: { } icon }
            ? ResourceManager.Instance.LoadSprite(icon)
            : null);

    /// <summary>Returns whether the player is clicking on a window, button or other UI element, or started the click there.</summary>
    public static bool IsPointerOverUiElement() =>
        World.Current.Input is { Touches: [var touch, ..] } input && (input.IsOverUi || touch.BeganOverUi);

    public static bool IsWorldPosInScreen(Vector3 position, Camera? camera = null) =>
        (camera ?? World.Current.Visuals.MainCamera)?.IsInView(position) == true;

    public static ScreenOrientation GetScreenOrientation() => PlatformCompatManager.Instance.Orientation;

    /// <summary>Returns the point on the ground above or below a position. Players are ignored.</summary>
    /// <param name="above">How far above the position the search begins, in units.</param>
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

    /// <summary>Measures the network delay, and synchronises with the server's clock.</summary>
    /// <param name="succ">Receives the delay in milliseconds.</param>
    public static void PingAndSyncTime(Action<int>? succ = null, Action? error = null)
    {
        var begin = TimeUtil.GetLocalTimeStampToMilliseconds();
        GameService.Instance.Ping(() => succ?.Invoke((int)(TimeUtil.GetLocalTimeStampToMilliseconds() - begin)), error);
    }
}
