using DefProto;
using SkiaSharp;

namespace Client;

/// <summary>Takes a photo of the player and their teammate at the finish of a parkour race.</summary>
public sealed class UIParkourPhotograph : UIPopWindow<UIParkourPhotograph.InfoData>
{
    private const string Shutter = "Assets/Art_Demo/Environment/PetHome/Sound/camera.mp3";
    private const string Mask = "UI/Common/Prefabs/photo_mask_parkour";
    private const long QuickTime = 600_000;
    private const int ManyDeaths = 50;

    public Image m_RawImage;

    /// <summary>Visible once the photo has been saved to a file.</summary>
    public SceneObject photoObj;

    private string photoFile = "";
    private volatile bool photoOk;

    protected override void OnOpened(InfoData? arg)
    {
        var info = arg;
        EventDispatcher.Instance.AddListener<SCMatchEnterPush>(EventType.ParkourGameStart, _ => Close());
        SoundManager.Instance.PlayEffectMusic(Shutter);
        photoObj.IsActive = false;
        photoFile = Util.GetNewPhotoPath();
        EventDispatcher.Instance.DispatchEvent(EventType.PetInteractiveHandState, false);
        if (World.Visuals.MainCamera is { } camera) TakePhoto(camera, info);
        EventDispatcher.Instance.DispatchEvent(EventType.PetInteractiveHandState, true);
    }

    public void OnClickClose() => Close();

    public void OnClickSave() => Util.SavePhoto(photoFile, this);

    /// <summary>Returns the photo's title, which tells how well the two players did.</summary>
    public static string ChooseTitle(InfoData? info) => info switch
    {
        { parkourTime: > 0 and < QuickTime } => "迅捷如风",
        null or { selfOffLined: true } or { cpOffLined: true } => "通关成功",
        _ when info.selfDeadCount + info.cpfDeadCount > ManyDeaths => "默契为0",
        { selfDeadCount: 0, cpfDeadCount: 0 } => "默契满分",
        _ => "通关成功",
    };

    protected override void OnFrame()
    {
        if (photoOk) photoObj.SmartSetActive(true);
    }

    private void TakePhoto(Camera camera, InfoData? info)
    {
        if (ResourceManager.Instance.LoadSceneObject(Mask)?.Get<UIParkourPhotoMask>() is not { } mask) return;
        // Write each name below the player it belongs to.
        var (first, second) = (DataManager.Instance.nickName, info?.cpName ?? "");
        if (GetPhotographedPlayers() is [var self, var mate] && GetScreenX(self) > GetScreenX(mate)) (first, second) = (second, first);
        mask.UpdateName(first, second, "&", info?.Time ?? "", ChooseTitle(info));
        var (width, height) = ((int)World.Surface.Width, (int)World.Surface.Height);
        using var target = new CameraPicture(width, height);
        camera.Target = mask.uiCamera.Target = target;
        DrawTeamFacingCamera(camera);
        mask.uiCamera.Draw();
        camera.Target = mask.uiCamera.Target = null;
        if (Util.CaptureScreen(target, new SKRectI(0, 0, width, height), photoFile, () => photoOk = true) is { } picture)
            m_RawImage.Sprite = picture;
        mask.Object.Destroy();

        float GetScreenX(Player player) => camera.ToScreen(player.Transform.Position).X;
    }

    /// <summary>Returns the player and, if still in the scene, their teammate.</summary>
    private static List<Player> GetPhotographedPlayers() =>
        [.. new[] { GameManager.Instance.selfPlayer, MatchGroupController.Instance.FindTeammate() }.OfType<Player>()];

    /// <summary>Draws the photo while both players face the camera, and then turns them back.</summary>
    private static void DrawTeamFacingCamera(Camera camera)
    {
        var poses = GetPhotographedPlayers().ConvertAll(player => (player.Transform, player.Transform.Rotation));
        foreach (var (transform, _) in poses)
            transform.Rotation = Angle.YawToRotation(Angle.GetYaw(camera.Transform.Position - transform.Position));
        camera.Draw();
        foreach (var (transform, rotation) in poses) transform.Rotation = rotation;
    }

    public sealed class InfoData
    {
        /// <summary>The name of the player's teammate.</summary>
        public string cpName = "";
        public string Time = "";

        /// <summary>The team's race time in milliseconds.</summary>
        public long parkourTime;
        public int selfDeadCount;
        public int cpfDeadCount;

        /// <summary>Whether the player lost the connection during the race.</summary>
        public bool selfOffLined;
        public bool cpOffLined;
        public bool win;
    }
}
