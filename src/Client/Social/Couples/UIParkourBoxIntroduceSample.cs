/*
 * Opens the lucky bag explanation in the gallery, either with the single section or with a second
 * one about rewards.
 */
using Section = Client.UIParkourBoxIntroduceC.IntroduceCData;

namespace Gallery;

public sealed class UIParkourBoxIntroduceSample : Sample
{
    public void ShowWindow() => Open(false);

    public void ShowWithRewards() => Open(true);

    private static void Open(bool showsRewards)
    {
        // Must come before DescribeHowToFill, which looks up the points of each ride in the
        // tables.
        TableManager.Instance.LoadTables();
        var howToFill = UIParkourSendBox.DescribeHowToFill();
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBoxIntroduce, args: new UIParkourBoxIntroduce.ParkourBoxIntroduceData(
            "CP陪伴福袋介绍", showsRewards,
            new UIParkourBoxIntroduceB.IntroduceBData([howToFill, new Section("如何获得收益？", "收到CP陪伴福袋后根据礼物价格获得不同积分")]),
            howToFill));
    }
}
