namespace Client;

/// <summary>Shows a large photo of a new couple, and lets the player save it.</summary>
public sealed class UICpPhoto : UISubPopWindow
{
    public Image CpPhoto;

    private SceneParkController? sceneParkController;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        sceneParkController = SceneMan.Instance.GetCurrentSceneController<SceneParkController>();
        if (sceneParkController is { } park) CpPhoto.Sprite = park.cpPhoto;
    }

    public void OnClickSave()
    {
        if (sceneParkController is { } park) Util.SavePhoto(park.cpPhotoFile, this);
    }
}
