using System.Numerics;

namespace Client;

public static partial class Util
{
    /// <summary>Shows a short notice that floats over everything else of the game.</summary>
    /// <param name="duration">Seconds to read it.</param>
    public static void ShowFlyText(string? text, float duration)
    {
        if (string.IsNullOrEmpty(text) || UIRoot.Instance.m_Effect is not { } layer) return;
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UIHintText) is not { } loaded) return;
        loaded.SetParent(layer);
        if (loaded.Get<HintText>() is not { } hint) return;
        hint.ShowText(text);
        hint.SetDuration(duration);
    }

    /// <summary>Puts a picture on an image; one that is missing leaves the image as it was.</summary>
    public static void LoadAndSetImageSprite(Image image, string? path)
    {
        if (!string.IsNullOrEmpty(path) && ResourceManager.Instance.LoadSprite(path) is { } sprite) image.Sprite = sprite;
    }

    /// <summary>The id of an avatar that is given by its id or by its number from 0.</summary>
    public static int FixAvatarID(int avatar) => avatar < Global.AvatarMinID ? Global.AvatarMinID + avatar : avatar;

    public static void ShowHeadPic(Image image, int avatar) => LoadAndSetImageSprite(image, HeadIcon(avatar));

    public static Sprite? GetHeadPic(int avatar) => HeadIcon(avatar) is { } path ? ResourceManager.Instance.LoadSprite(path) : null;

    /// <summary>Whether a finger is on a window: such taps are not meant for the world behind.</summary>
    public static bool IsPointerOverUiElement() => World.Current.Input is { Touches.Count: > 0, IsOverUi: true };

    /// <param name="camera">None for the main camera.</param>
    public static bool IsWorldPosInScreen(Vector3 position, Camera? camera = null) => (camera ?? World.Current.Visuals.Main)?.Sees(position) == true;

    public static ScreenOrientation GetScreenOrientation() =>
        World.Current.Surface.IsPortrait ? ScreenOrientation.Portrait : ScreenOrientation.LandscapeLeft;

    private static string? HeadIcon(int avatar) => TableManager.Instance.GetAvatarByID(FixAvatarID(avatar))?.HeadIcon;
}
