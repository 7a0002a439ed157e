namespace Gallery;

public sealed class UISubGameSelectSample : Sample
{
    public void Usual()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.UISubGameSelect);
    }
}
