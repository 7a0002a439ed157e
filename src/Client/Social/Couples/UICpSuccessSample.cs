/*
 * Opens the success window with two invented partners, one with short texts and one with a long
 * name and a vow repeated seven times, to show how the layout copes with both.
 */
namespace Gallery;

public sealed class UICpSuccessSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers(2);
        UIManager.Instance.OpenPopWindow(UIDef.UICpSuccess, args: new UICpSuccess.Arg(
        [
            new UICpSuccess.ItemInfo("星星", "往后的每一趟摩天轮，都想和你一起坐。", 300001),
            new UICpSuccess.ItemInfo("爱看日落的猫咪船长和他的小伙伴们", string.Concat(Enumerable.Repeat("你负责发光，我负责给你撑伞。", 7)), 300002),
        ], 1, 1314));
    }
}
