/*
 * Queues the stamp tip for three seconds, with either both stamps or the silver one alone.
 */
namespace Gallery;

public sealed class UIParkGuideConcludeTipSample : Sample
{
    /// <summary>
    /// The tip waits 1.2 seconds before it appears and stamps 1 second later, so at 2.5 seconds the
    /// stamps are visible.
    /// </summary>
    public override double SecondsUntilPicture => 2.5;

    public void ShowBothStamps() => Show(true, true);

    public void ShowSilverStamp() => Show(true, false);

    private static void Show(bool silver, bool golden)
    {
        // OnOpenParkGuideTip destroys the tip if UIRoot.Existing is null, so the root is requested
        // first.
        _ = UIRoot.Instance;
        UIParkGuideConcludeTip.OnOpenParkGuideTip(
            new UIParkGuideConcludeTip.UIParkGuideTipData { Titile = "爱情小火车", IsSilverStamp = silver, IsGoldenStamp = golden }, 3000);
    }
}
