namespace Gallery;

public sealed class UIParkourIntroduceSample : Sample
{
    public void Usual() => UIParkourIntroduce.ShowParkourIntrocue(null);

    public void Second()
    {
        Usual();
        World.Current.FindFirst<UIParkourIntroduce>()!.OnClickNext();
    }
}
