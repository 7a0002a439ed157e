/*
 * Builds the texts that explain lucky bags and opens the window that shows them. OnIntroduceClick
 * joins the section on filling a bag with one on the gain, whose highest value comes from
 * m_IntroduceInfo. DescribeHowToFill is static, so it can be used without an open lucky bag
 * window.
 */
using Section = Client.UIParkourBoxIntroduceC.IntroduceCData;

namespace Client;

/// <summary>The explanation of lucky bags in the lucky bag window.</summary>
public sealed partial class UIParkourSendBox
{
    private const int DefaultMaxPrice = 13140;

    public void OnIntroduceClick()
    {
        var howToFill = DescribeHowToFill();
        // Takes the upper end of the range: "108-13140" gives 13140. Text that doesn't split into
        // exactly two pieces, such as "108", gives DefaultMaxPrice, and an upper end that isn't a
        // number gives 0.
        var maxPrice = m_IntroduceInfo.Split('-') is [_, var last] ? int.TryParse(last, out var number) ? number : 0 : DefaultMaxPrice;
        var gain = new Section("如何获得收益？", $"收到CP陪伴福袋后根据礼物价格获得不同积分，最高可获得价值{maxPrice}金币礼物所对应的积分");
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBoxIntroduce, args: new UIParkourBoxIntroduce.ParkourBoxIntroduceData(
            "CP陪伴福袋介绍", m_IsClientB, new UIParkourBoxIntroduceB.IntroduceBData([howToFill, gain]), howToFill));
    }

    /// <summary>Returns the section that explains how couples fill their lucky bags.</summary>
    public static Section DescribeHowToFill() => new("如何获得CP陪伴福袋？", $"""
        1，唯一CP之间在星屿游苑的同一语音频道里说话时，每分钟可获得4点活跃值，当活跃值到达100点时可分别获得1个CP陪伴福袋。
        2，唯一CP之间在星屿游苑中参与某些游乐设施可直接获得一定活跃值：
        爱情小火车-{GetRidePoints(FacilityType.TtrainStation, 10)}点活跃值
        摩天轮-{GetRidePoints(FacilityType.TferrisWheel, 10)}点活跃值
        默契对决到达终点-{GetRidePoints(FacilityType.Tparkour, 10)}点活跃值
        海上冒险-{GetRidePoints(FacilityType.Tboat, 2)}点活跃值
        立体消消乐每关-{GetRidePoints(FacilityType.Tpuzzle, 3)}点活跃值
        3，唯一CP之间活跃值到达100点但未打开CP陪伴福袋时，双方将无法继续获得活跃值，打开后可继续获得。
        """);

    /// <summary>
    /// The default applies only when the table has no value for the ride. A configured 0 is shown
    /// as 0.
    /// </summary>
    private static int GetRidePoints(FacilityType ride, int defaultPoints) =>
        TableManager.Instance.GetFacilityByID((int)ride)?.BlindboxPoint ?? defaultPoints;
}
