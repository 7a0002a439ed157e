/*
 * Opens the waiting box with an empty give-up action, so closing it does nothing more.
 */
namespace Gallery;

public sealed class WaitingBoxCommonSample : Sample
{
    public void ShowWaitingBox() => WaitingBoxCommon.ShowWaittingBox("等待其他玩家选择", "等待中", () => { });
}
