/*
 * Shows a box that closes after five seconds, without a timeout callback.
 */
namespace Gallery;

public sealed class WaittingBoxSample : Sample
{
    public override double SecondsUntilPicture => 1;

    public void ShowWaitingBox() => WaittingBox.ShowBox("语音分析中", 5);
}
