/*
 * Opens the blessing window with example data: 900 seconds appear as 15 minutes, and the price as
 * X30.
 */
namespace Gallery;

public sealed class UIParkourBlessingSample : Sample
{
    public void ShowOffer() =>
        UIManager.Instance.OpenPopWindow(
            UIDef.UIParkourBlessing, args: new UIParkourBlessing.Arg { pName = "爱唱歌的小鲸鱼", gifName = "女神祝福", time = 900, price = 30 });
}
