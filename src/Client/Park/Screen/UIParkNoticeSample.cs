namespace Gallery;

public sealed class UIParkNoticeSample : Sample
{
    public void Usual()
    {
        UIManager.Instance.OpenPopWindow(UIDef.UIParkNotice);
        World.Current.FindFirst<UIParkNotice>()!.msg.Value = string.Join("\n\n",
            "欢迎来到星屿游苑！",
            "乐园已开放。把地址发给朋友：\n192.168.1.20\n朋友点“传送”，再点“去朋友的乐园”，\n填上地址就能进来。\n如果进不来，请在防火墙和路由器里\n放行端口 3250 和 3251，\n或者用内网穿透转发它们。",
            "🎁 再逛2个项目，集齐3枚银印章，就能免费挑一套新形象。打开图鉴，点“带我去”。",
            "✈️ 空投宝箱：飞机大约3分钟后飞来，先到先得。",
            "⛵ 海上冒险：全天开放，两个人一起到码头上船。",
            "🌲 森林广场：摘苹果比赛火热进行中，点“传送”就能去。\n\n🎤 星光舞台：正在演出，谁都可以上去唱！",
            "请文明游玩，爱护花草，祝你玩得开心。");
    }
}
