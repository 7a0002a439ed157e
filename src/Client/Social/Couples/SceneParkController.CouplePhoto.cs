using SkiaSharp;

namespace Client;

/// <summary>Takes a photo of the player and their partner during their ceremony.</summary>
public sealed partial class SceneParkController
{
    private const string CoupleMask = "UI/Park/Prefabs/CP_photo_mask";

    public Sprite? cpPhoto { get; private set; }

    /// <summary>The path of the photo's PNG file, or an empty string if there is no photo.</summary>
    public string cpPhotoFile { get; private set; } = "";

    private Camera? cpCamera => WishingTreeGO?.Find("Camera")?.Get<Camera>();

    public void TakeCpPhoto()
    {
        if (cpCamera is not { } camera) return;
        ClearCpPhoto();
        if (ResourceManager.Instance.LoadSceneObject(CoupleMask)?.Get<CpPhotoMask>() is not { } mask) return;
        // Write each name on the side where that partner stands.
        var names = new[] { DataManager.Instance.nickName, DataManager.Instance.CPName };
        if (GameManager.Instance.selfPlayer is { } self && camera.ToScreen(self.Transform.Position).X > camera.ScreenSize.X / 2)
            Array.Reverse(names);
        mask.ShowNames(names[0], names[1], "&");
        var screen = World.Current.Surface.Size;
        using var picture = new CameraPicture((int)screen.X, (int)screen.Y);
        camera.Target = mask.uiCamera.Target = picture;
        // Hide the spectators, because they may stand in front of the couple.
        var spectators = GameManager.Instance.OtherPlayers.Values.Where(player => ceremony?.Includes(player) == false)
            .Select(player => player.avatarObject)
            .OfType<SceneObject>()
            .Where(figure => figure.IsActive)
            .ToList();
        foreach (var figure in spectators) figure.IsActive = false;
        camera.Draw();
        foreach (var figure in spectators) figure.IsActive = true;
        mask.uiCamera.Draw();
        cpPhotoFile = Util.GetNewPhotoPath();
        cpPhoto = Util.CaptureScreen(picture, new SKRectI(0, 0, picture.Width, picture.Height), cpPhotoFile);
        camera.Target = mask.uiCamera.Target = null;
        mask.Object.Destroy();
    }

    public void ClearCpPhoto()
    {
        cpPhoto = null;
        if (cpPhotoFile.Length == 0) return;
        Util.RemovePhoto(cpPhotoFile);
        cpPhotoFile = "";
    }
}
