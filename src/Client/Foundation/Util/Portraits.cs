using SkiaSharp;

namespace Client;

/// <summary>Pictures of the avatars. Each is rendered from its 3D model when it is first needed, and then kept.</summary>
public sealed class Portraits : Singleton<Portraits>, IOnClear
{
    private const int HeadSize = 256;
    private const int FigureHeight = 640;
    private const float FieldOfView = 24;
    private const float TurnAngle = 18;
    private static readonly Vector3 Studio = new(0, 900, 0);

    private readonly Dictionary<(int, Kind), Sprite> pictures = [];

    private enum Kind
    {
        Head,
        LaughingHead,
        Figure,
    }

    /// <summary>Returns a picture of an avatar's head and shoulders, or null if it can't be rendered.</summary>
    public Sprite? GetHeadPicture(int avatar, bool laughs = false) => GetPicture(avatar, laughs ? Kind.LaughingHead : Kind.Head);

    public Sprite? GetFullBodyPicture(int avatar) => GetPicture(avatar, Kind.Figure);

    public void OnClear() => pictures.Clear();

    private Sprite? GetPicture(int avatar, Kind kind)
    {
        if (World.Current.Visuals.DrawCamera is null) return null;
        if (pictures.TryGetValue((avatar, kind), out var known)) return known;
        if (RenderPicture(avatar, kind) is not { } picture) return null;
        return pictures[(avatar, kind)] = picture;
    }

    private static Sprite? RenderPicture(int avatar, Kind kind)
    {
        if (TableManager.Instance.GetAvatarByID(Util.FixAvatarID(avatar))?.Prefab is not { } path
            || ResourceManager.Instance.LoadSceneObject(path) is not { } model)
            return null;
        if (kind == Kind.LaughingHead) model.GetBelow<Face>()?.Laugh(1);
        var layer = Layer.GetOrCreate("Portrait");
        model.SetLayerRecursively(layer);
        model.Transform.LocalPosition = Studio;
        // Use daylight for all portraits. Otherwise, an avatar that is first seen at night would keep a grey face.
        var sun = new SceneObject("portrait sun").Add<Sun>();
        sun.Transform.LocalRotation = Angle.ToRotation(46, -38, 0);
        // Light the avatar from the front, and turn it slightly away from the camera.
        var front = Angle.GetYaw(-sun.Transform.Forward);
        model.Transform.LocalRotation = Angle.YawToRotation(front + TurnAngle);

        var isHead = kind != Kind.Figure;
        var top = (model.Find("head")?.Transform.LocalPosition.Y ?? 1.6f) * model.Transform.LocalScale.Y;
        var (middle, seen) = isHead ? (top - 0.4f, 1.05f) : (top / 2, top + 0.25f);
        var camera = new SceneObject("portrait camera").Add<Camera>();
        camera.IsMain = false;
        camera.HasSky = false;
        camera.Layers = layer;
        camera.FieldOfView = FieldOfView;
        camera.Transform.LocalRotation = Angle.YawToRotation(front + 180);
        camera.Transform.LocalPosition = Studio + new Vector3(0, middle + 0.1f, 0) - camera.Transform.Forward
            * (seen / 2 / MathF.Tan(FieldOfView / 2 * Angle.ToRadians));

        using var target = isHead ? new CameraPicture(HeadSize, HeadSize) : new CameraPicture(FigureHeight * 3 / 4, FigureHeight);
        camera.Target = target;
        camera.Draw();
        using var picture = target.ReadPixels?.Invoke();
        camera.Object.DestroyNow();
        sun.Object.DestroyNow();
        model.DestroyNow();
        return picture is null ? null : new Sprite(SKImage.FromBitmap(picture));
    }
}
