namespace Gallery;

public sealed class SendEmojiControllerSample : Sample
{
    public void Usual()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.UISendEmoji);
    }
}
