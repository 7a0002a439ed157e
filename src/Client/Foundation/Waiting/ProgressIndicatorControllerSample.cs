namespace Gallery;

public sealed class ProgressIndicatorControllerSample : Sample
{
    public override double Time => 1.5;

    public void Usual() => UIManager.Instance.ShowIndicator();
}
