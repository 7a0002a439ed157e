/*
 * Shows one fixed hint through Util.ShowFlyText.
 */
namespace Gallery;

public sealed class HintTextSample : Sample
{
    public void ShowHint() => Util.ShowFlyText("金币不足，快去钓鱼赚一点吧", 2);
}
