namespace Gallery;

public sealed class UIPlayerInfoSample : Sample
{
    public void Usual()
    {
        Crowd.Join();
        UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: 2L);
    }
}
