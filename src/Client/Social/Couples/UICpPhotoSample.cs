namespace Gallery;

public sealed class UICpPhotoSample : Sample
{
    public void Usual()
    {
        new UICpSuccessSample().Usual();
        UIManager.Instance.ShowSubPopWindow(UIDef.UICpPhoto);
    }
}
