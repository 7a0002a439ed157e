/*
 * Takes the photo as soon as the window opens, by drawing the main camera into an off-screen
 * picture. CaptureScreen gets the file path and a callback that sets photoOk, and OnFrame then
 * shows the save button.
 */
using SkiaSharp;

namespace Client;

/// <summary>Takes a photo of the dog, and lets the player save it.</summary>
public sealed class UIDogPhotograph : UIPopWindow
{
    private const string Shutter = "Assets/Art_Demo/Environment/PetHome/Sound/camera.mp3";

    public Image m_RawImage;

    /// <summary>The save button, which appears when the photo file is ready.</summary>
    public SceneObject photoObj;

    private string photoFile = "";
    /// <summary>
    /// Volatile, so that OnFrame sees the change even if the callback runs on another thread.
    /// </summary>
    private volatile bool photoOk;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        SoundManager.Instance.PlayEffectMusic(Shutter);
        photoObj.IsActive = false;
        photoFile = Util.GetNewPhotoPath();
        EventDispatcher.Instance.DispatchEvent(EventType.PetInteractiveHandState, false);
        if (World.Visuals.MainCamera is { } camera) TakePhoto(camera);
        EventDispatcher.Instance.DispatchEvent(EventType.PetInteractiveHandState, true);
    }

    public void OnClickClose() => Close();

    public void OnClickSave() => Util.SavePhoto(photoFile, this);

    protected override void OnFrame()
    {
        if (photoOk) photoObj.SmartSetActive(true);
    }

    private void TakePhoto(Camera camera)
    {
        var (width, height) = ((int)World.Surface.Width, (int)World.Surface.Height);
        using var target = new CameraPicture(width, height);
        camera.Target = target;
        camera.Draw();
        // Detaches the picture before it is disposed at the end of the method. Otherwise, the
        // camera would go on drawing into a disposed target.
        camera.Target = null;
        if (Util.CaptureScreen(target, new SKRectI(0, 0, width, height), photoFile, () => photoOk = true) is { } picture)
            m_RawImage.Sprite = picture;
    }
}
