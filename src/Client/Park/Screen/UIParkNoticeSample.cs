/*
 * Fills the notice window with long sample announcements, to show how they fit.
 */
namespace Gallery;

public sealed class UIParkNoticeSample : Sample
{
    internal const string Opened =
        "乐园已开放！朋友点“传送”，再点“去朋友的乐园”，\n在同一个网络里填 192.168.1.20，\n在别处填路由器的公网地址，或内网穿透给的地址，\n"
            + "也可以试试 [2409:8a55:3c21:7e90:1d5c:9a2f:6b3e:4f10]。\n用公网地址，要先在路由器上转发端口 3250。";

    public void ShowWindow()
    {
        UIManager.Instance.OpenPopWindow(UIDef.UIParkNotice);
        // The text is set after the window has opened, because msg belongs to the window.
        // FindFirst must already find it here, or this line throws.
        World.Current.FindFirst<UIParkNotice>()!.msg.Value = string.Join("\n\n",
            "欢迎来到星屿游苑！",
            Opened,
            "🎁 再逛2个项目，集齐3枚银印章，就能免费挑一套新形象。打开图鉴，点“带我去”。",
            "✈️ 空投宝箱：飞机大约3分钟后飞来，先到先得。",
            "⛵ 海上冒险：全天开放，两个人一起到码头上船。",
            "🌲 森林广场：摘苹果比赛火热进行中，点“传送”就能去。\n\n🎤 星光舞台：正在演出，谁都可以上去唱！",
            "请文明游玩，爱护花草，祝你玩得开心。");
    }
}
