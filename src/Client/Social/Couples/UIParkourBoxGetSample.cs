namespace Gallery;

public sealed class UIParkourBoxGetSample : Sample
{
    public void Usual() =>
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBoxGet, args: new UIParkourBoxGet.UIParkourBoxGetData(() => { }));
}
