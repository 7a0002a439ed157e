/*
 * Opens the received lucky bag window in the gallery with a close action that does nothing.
 */
namespace Gallery;

public sealed class UIParkourBoxGetSample : Sample
{
    public void ShowWindow() =>
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBoxGet, args: new UIParkourBoxGet.UIParkourBoxGetData(() => { }));
}
