namespace Gallery;

public sealed class FindPlayerControllerSample : Sample
{
    public void Usual()
    {
        Crowd.AddPlayers();
        UIManager.Instance.OpenPopWindow(UIDef.UIFindPlayer);
    }

    public void Nobody() => UIManager.Instance.OpenPopWindow(UIDef.UIFindPlayer);
}
