namespace Gallery;

public sealed class UIParkourIntroduceSample : Sample
{
    public void Usual() => UIParkourIntroduce.ShowParkourIntrocue(null);
}
