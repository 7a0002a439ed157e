namespace Client;

/// <summary>Shows a gift in front of a mini-game. A separate camera films the gift on a distant stage.</summary>
public sealed class GiftView : Component
{
    private const string Screen = "Assets/Art_MiniGame/Content/Gifts/Prefabs/GiftScreen.prefab";

    /// <summary>Position of the stage, far away from the mini-game's scene, so that the game's camera doesn't see it.</summary>
    private static readonly Vector3 Stage = new(0, 1800, 0);

    public Camera cam;

    /// <summary>The parent object of the gifts on the stage.</summary>
    public SceneObject pos;

    private CameraPicture? picture;
    private UITopWindow? screen;

    /// <summary>Creates a gift stage from a template, or returns null if the template doesn't exist.</summary>
    public static GiftView? Create(string path) => ResourceManager.Instance.LoadSceneObject(path)?.Get<GiftView>();

    public void ClearGift()
    {
        foreach (var gift in pos.Children.ToArray()) gift.Destroy();
    }

    public void AddGift(SceneObject? gift)
    {
        if (gift is null) return;
        // The stage is far away from the listener, so make the gift's sounds equally loud everywhere.
        foreach (var sound in gift.GetAllBelow<SoundSource>(inactiveToo: true)) sound.Range = 0;
        gift.SetParent(pos);
    }

    protected override void OnCreate() => Transform.Position = Stage;

    protected override void OnEnable()
    {
        var size = World.Surface.Size;
        cam.Target = picture = new CameraPicture((int)size.X, (int)size.Y);
        UIManager.Instance.OpenEffectWindow(Screen, window => screen = window);
        if (screen?.Get<Picture>() is { } shown) shown.Source = picture;
    }

    protected override void OnDisable()
    {
        if (screen.IsAlive()) screen.Release();
        screen = null;
        cam.Target = null;
        picture?.Dispose();
        picture = null;
    }
}
