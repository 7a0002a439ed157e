namespace Server;

/// <summary>What everybody who lives here knows about the park and tells whoever asks, by letter or aloud.</summary>
internal static class Advice
{
    private static readonly (string[] Words, string[] Answers)[] Topics =
    [
        (["金币", "赚钱", "没钱", "好穷"],
            ["点左上角金币旁边的“＋”就有！乐园里的金币是送的，不会真的扣钱。", "去湖边钓鱼碰碰运气吧！一次10金币，有时能钓上来66枚，有时是只旧靴子。", "飞机经过的时候抬头看，它丢下的宝箱，谁先打开就归谁！"]),
        (["印章", "集章", "盖章", "图鉴"], ["走到三个项目的入口看一看，就有3枚银印章，能免费挑一套新形象！打开图鉴，点“带我去”，它会领你过去。", "看过盖银印章，玩过盖金印章。图鉴里的礼盒记着还差几枚。"]),
        (["形象", "衣服", "换装", "皮肤", "打扮"], ["点右上角的“形象”就能换。新形象不一定要买：集齐3枚银印章，免费挑一套！"]),
        (["狗", "宠物"], ["有了CP，就能一起去宠物之家领养一只小狗。点右上角的“传送”就能过去。"]),
        (["海战", "冒险", "坐船", "开船", "划船", "码头"], ["海上冒险在码头。两个人先站到一起，点一下船，再点“邀请好友”。图鉴里点“带我去”，它会领你过去。"]),
        (["舞台", "唱歌", "表演"], ["点“传送”去森林广场，跟主持人说一声“上舞台”，灯就亮啦，谁都可以上去唱！"]),
        (["cp", "情侣", "结婚"], ["想和喜欢的人成为CP，就去许愿树邀请TA！之后就能一起养狗、一起攒福袋～"]),
        (["摩天轮"], ["摩天轮在最高的地方，整片湖都看得见！", "一个人也可以坐，不过两个人更有意思。"]),
        (["火车"], ["小火车绕乐园一圈，坐第一节看得最清楚。", "坐小火车记得看镜头，转弯的时候会拍照！"]),
        (["木马"], ["旋转木马不用预约，走进去就能骑～", "木马的音乐一响，我就忍不住跟着哼。"]),
        (["跳楼机", "大炮", "刺激"], ["跳楼机掉下来的那一秒，心都留在上面了！", "人体大炮会把你打飞半个乐园，第一次玩记得深呼吸。"]),
        (["木桶", "一触即发", "海盗"], ["一触即发，就是大家轮流往木桶里插剑，看谁把船长弹飞！"]),
        (["钓鱼", "鱼竿"], ["湖边找个空位就能钓，慢慢来，别急着收线。", "钓鱼的事可以问阿舟，他是行家。"]),
    ];

    /// <summary>Some answers, any of which will do; none when it was about something else.</summary>
    internal static string[]? About(string question) => Array.Find(Topics, topic => Mentions(question, topic.Words)).Answers;

    internal static bool Mentions(string text, string[] words) =>
        Array.Exists(words, word => text.Contains(word, StringComparison.OrdinalIgnoreCase));
}
