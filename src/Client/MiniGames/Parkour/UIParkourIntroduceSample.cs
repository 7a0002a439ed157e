/*
 * Opens the explanation with its standard content. The second page is reached through the window's
 * own click handler, so the window must exist once ShowFirstPage returns.
 */
namespace Gallery;

public sealed class UIParkourIntroduceSample : Sample
{
    public void ShowFirstPage() => UIParkourIntroduce.ShowParkourIntrocue(null);

    public void ShowSecondPage()
    {
        ShowFirstPage();
        World.Current.FindFirst<UIParkourIntroduce>()!.OnClickNext();
    }
}
