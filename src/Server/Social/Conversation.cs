/*
 * Picks what a resident can say in reply to a player's text, working only from regular expressions
 * and keeping nothing between messages. Answer runs a fixed chain of tests and the first that fits
 * wins: calling off an outing, inviting, couples, whereabouts, other people, topics known to
 * Advice, small talk, and last a stock reply to questions. Outings, Whereabouts, GuideBook and
 * Couples supply the facts. Results are format templates in which {0} is the player's name, so
 * sentences that may contain names pass through Plain first.
 */
using System.Text.RegularExpressions;
using DefProto;

namespace Server;

/// <summary>What residents answer, by letter or aloud: about the park, about themselves and others, and whether they come along.</summary>
public sealed class Conversation(ParkServer server) : Feature(server)
{
    /// <summary>
    /// The outer parentheses keep the alternatives together when the pattern is embedded in
    /// Proposal and in AnswerOnPairs. The lookahead keeps "一对一" (one on one) from counting as a
    /// couple.
    /// </summary>
    private const string Pair = "(CP|情侣|对象|男朋友|女朋友|老公|老婆|恋人|单身|结过?婚|一对(?!一))";
    private const string Proposal = $"嫁给我|娶我|(做|当|成为)我的?{Pair}|(我们|咱们|[和跟]我).{{0,4}}((做|当|成为|组|是){Pair}(吧|好|吗)|结婚(?!了)|在一起)";

    /// <summary>Who tells of something, or asks how it goes, doesn't ask anybody along.</summary>
    private const string NoCall = "怎么|怎样|哪|什么|为什么|谁|昨天|刚才|刚刚|上次|以前|不想|不去|下次|改天|(?<!要)不要|别(?!人)";

    /// <summary>How players ask somebody along.</summary>
    private const string Call =
        "(一起|陪我|跟我|和我|带我|我们|咱们|咱|要不要|想不想|(^|\\W)[来走]|敢不敢).{0,8}(去|玩|坐|骑|下|打|逛|钓|跑|荡|看看|走走|一局|一盘)"
            + "|(来|过来).{0,2}(找|陪|我这)|快?过来(吧|呀|一下|$)|跟着?我([来走]|\\W*$)|一起走"
            + "|(^|\\W)([来走]吧|(去|来)?(玩|坐|骑|下|打(?!.?架)|逛|钓|荡).{1,8}吧)\\W*$";

    /// <summary>How they think better of it.</summary>
    private const string TakesBack = "不(去|玩|坐|骑|下|打|逛|钓|走)了|算了|不用[来了]|别来|别跟|下次|改天|改主意|你先去";

    /// <summary>How players ask somebody where they are, or what they do.</summary>
    private const string AsksSelf =
        "[你您](?!是|住)(现在|正|今天|这会儿)?.{0,2}(在哪|在什么地方|去哪|跑哪|在干|在做|在忙|在玩|干什么|干嘛|干吗|忙什么)"
            + "|^(你?人呢|在哪|在干|在做什么|在忙|干嘛|干吗|哪儿呢)|哪里找你|怎么找你";

    /// <summary>
    /// One such word is enough, with or without a question mark, so "你几岁" counts as a question
    /// because of "几".
    /// </summary>
    private const string Question = "[？?]|吗|怎么|什么|哪|谁|几|多[少大久]|干嘛|能不能|可不可以|有没有|是不是";

    private static readonly string[] Unknown = ["这个我也不知道呢，公告栏上也许写着。", "嗯…这个我答不上来，你要是知道了也告诉我！"];

    /// <summary>What somebody asks them about themselves, no board tells.</summary>
    private static readonly string[] Own = ["嘿嘿，你猜猜看～", "{0}先说，我再告诉你！", "这个嘛……是秘密！"];

    /// <summary>
    /// The first matching row wins, so order matters: "你喜欢我吗" fits both the second and the third
    /// row, and gets the answer about the player instead of the resident's likes.
    /// </summary>
    private static readonly (string Pattern, Func<Character, string[]> Answers)[] Talk =
    [
        ("你是[谁你]|你叫什么|你的?名字|你是[干做]|你觉得你|介绍.{0,3}自己|自我介绍", who => [who.About]),
        ("觉得我|我怎么样|喜欢我吗", _ => ["你呀，一来我就开心！", "{0}？当然是很好很好的朋友！"]),
        ("喜欢什么|爱好|你.{0,2}喜欢|你.{0,2}爱玩", who => [who.Likes]),
        ("晚安|再见|拜拜|[，, ]拜$|^拜$|bye|下次见|我走了|先下了|下线", _ => ["再见，{0}，路上小心～", "拜拜！下次再聊！", "好，{0}早点休息。"]),
        ("帮我|帮个忙|帮帮", _ => ["当然！哪里不明白尽管问，路和玩法我都熟。"]),
        ("你.{0,2}(笨|烦|坏|丑|傻)|讨厌(你|\\W*$)|(^|\\W)滚|走开", _ => ["呜…是我哪里不好吗？{0}别生气嘛。", "好嘛，那我小声一点…"]),
        ("对不起|抱歉|不好意思", _ => ["没关系呀，{0}！", "哎呀，我早就忘啦～"]),
        ("生日", _ => ["生日快乐，{0}！🎂", "祝寿星天天开心！"]),
        ("新年快乐|节日快乐", _ => ["{0}也是，天天快乐！"]),
        ("你.{0,2}住|你家", _ => ["我就住在乐园里呀，随时来找我！"]),
        ("最近怎么样|过得(好|怎么样)", who => [.. who.Thoughts.Select(thought => "挺好的！" + thought)]),
        ("你.{0,2}(真|好|太|很)(帅|美|可爱|厉害|棒|好看|漂亮|聪明)", _ => ["嘿嘿，{0}才是呢！", "哎呀，说得我都不好意思了～"]),
        ("谢谢|感谢|多谢", _ => ["不用客气！", "跟我还说什么谢谢呀，{0}。", "能帮上忙就好～"]),
        ("难过|不开心|伤心|好累|孤单|无聊", _ => ["{0}，先坐下来歇一会儿，我陪你聊。", "抱抱你。要不要去摩天轮上吹吹风？", "没关系，今天不顺，明天再来。"]),
        ("好吃|好饿|饿了|吃什么|吃饭", _ => ["说到吃的，爆米花配汽水，绝了。", "我也有点饿了，{0}请客吗？哈哈。"]),
        ("天气|下雨|太阳", _ => ["今天这天气，就该在外面玩一整天。", "抬头看看，云走得很慢。"]),
        ("哈哈|😂|笑死|嘻嘻", _ => ["哈哈哈，看你这么开心我也开心！", "笑什么呢，也讲给我听听～"]),
        ("你好|您好|大家好|^嗨|在吗|在不在|^hi|^hello|[早下中晚][上午]?[好安]|^早\\W*$|好久不见|我(回来|来)[了啦]", who => [who.Hello]),
    ];

    /// <summary>What somebody can answer to a player, whose name is {0}. Any of it will do; nothing when there is nothing to say.</summary>
    internal string[] Answer(Player player, Resident resident, string text)
    {
        // Whoever hears their name is meant by it.
        text = Regex.Replace(text, Regex.Escape(resident.Name) + @"(?=\w)", "你");
        // Must come before the test for invitations: "我们不玩了" also fits Call, and NoCall doesn't
        // exclude it, so the resident would take it as a new invitation.
        if (resident.Host == player && Advice.Fits(text, TakesBack)) return [Outings.Release(resident)];
        var topic = Advice.Find(text);
        if (Advice.Fits(text, Call) && !Advice.Fits(text, NoCall)) return [Plain(Server.Get<Outings>().Promise(player, resident, topic))];
        var other = FindSomebody(player, resident, text);
        // Null means that the text isn't about couples, and the later tests go on.
        if (AnswerOnPairs(player, resident, other, text) is { } pair) return [Plain(pair)];
        if (Advice.Fits(text, AsksSelf)) return [Plain(Server.Get<Whereabouts>().Tell(resident, player))];
        if (other is not null && topic is null && Advice.Fits(text, "哪|干嘛|干什么|做什么|忙什么|看见|看到|见过|认识|知道"))
            return [(Advice.Fits(text, "认识") ? "认识呀！" : "") + Plain(Server.Get<Whereabouts>().TellOf(other))];
        if (other is not null && topic is null && Advice.Fits(text, "觉得|喜欢|讨厌|怎么样|是谁|什么人|人好")) return [Plain(Praise(other))];
        // Directions replace the topic's usual answers only if the player asks for the way and
        // GuideBook knows one.
        if (topic is not null)
            return Advice.AsksWhere(text) && Server.Get<GuideBook>().Direct(topic.Ride, topic.Spot) is { } way ? [way] : topic.Answers;
        // Without a match, Array.Find returns a default tuple whose Answers is null, so the
        // pattern fails and the last line decides.
        if (Array.Find(Talk, talk => Advice.Fits(text, talk.Pattern)).Answers is { } answers) return answers(resident.Who);
        return !IsQuestion(text) ? [] : Advice.Fits(text, "[你您]") ? Own : Unknown;
    }

    internal static bool IsQuestion(string text) => Advice.Fits(text, Question);

    private string? AnswerOnPairs(Player player, Resident resident, Player? other, string text)
    {
        if (Advice.Fits(text, "我们.{0,3}什么关系|我.{0,3}(爱|喜欢|想)你\\W*$|爱不爱我|爱我吗|想我[吗了]|(还)?记得我")) return OnBoth();
        // Nothing is paired here; a free resident only points to the wishing tree. "我们怎么结婚" asks
        // how it works, so it is excluded here and again below, and is left to the later tests.
        if (Advice.Fits(text, Proposal) && !Advice.Fits(text, "怎么|哪|什么"))
            return IsPartner() ? OnBoth()
                : PartnerOf(player) is { } yours ? $"你的CP是{yours}呀！"
                : PartnerOf(resident) is { } taken ? $"我的CP是{taken}！"
                : "真的吗？好呀！我们站到一起聊上天，再点许愿树上的“我要许愿”选我！";
        if (!Advice.Fits(text, Pair) || Advice.Fits(text, "怎么|怎样|哪里|是什么|有什么|干|想.{0,3}(成|当|做|找)")) return null;
        if (other is not null)
        {
            var theirs = PartnerOf(other);
            return theirs is null ? $"{other.Name}还没有CP吧，我没听说过。"
                : theirs == player.Name ? $"{other.Name}的CP不就是你嘛！"
                : $"{other.Name}的CP是{theirs}。";
        }
        // Has to precede the next test, which "我是你对象吗" fits as well; that one would name the
        // player's partner instead of speaking of the two of them.
        if (Advice.Fits(text, "我们|我.{0,3}是你|你.{0,3}是我")) return OnBoth();
        // Tested before "你", because "你知道我的CP是谁吗" fits both patterns but asks about the player's
        // partner.
        if (Advice.Fits(text, $"我.{{0,4}}{Pair}"))
        {
            return IsPartner() ? "你的CP就是我呀！"
                : PartnerOf(player) is { } own ? $"你的CP是{own}呀！"
                : "你还没有CP呢，想好和谁去许愿树了吗？";
        }
        if (Advice.Fits(text, $"你.{{0,4}}{Pair}"))
            return IsPartner() ? "我的CP就是你呀！" : PartnerOf(resident) is { } mine ? $"我的CP是{mine}！" : "我还没有CP呢。";
        return null;

        // Without a partner the left side is null, which equals no uid, so the result is false.
        bool IsPartner() => Server.Get<Couples>().FindPartner(player.Uid)?.Uid == resident.Uid;

        string OnBoth() => IsPartner() ? "你是我的CP呀！以后每一趟摩天轮，都想和你一起坐。"
            : Server.Get<Friends>().AreFriends(player.Uid, resident.Uid) ? "我们是好朋友呀，我一直记着你呢！"
            : "我们刚认识不久，多来找我玩吧！";
    }

    private static string Praise(Player other) =>
        other is Resident { Who: var who } ? $"{who.Name}呀，人可好了！你问TA喜欢什么，TA准说：“{who.Likes}”" : $"{other.Name}呀，和TA一起玩很开心！";

    private string? PartnerOf(Player player) => Server.Get<Couples>().FindPartner(player.Uid)?.NickName;

    /// <summary>Whom a player speaks of, besides who hears it. Nobody tells of people who want to hear nothing of the player.</summary>
    private Player? FindSomebody(Player player, Resident resident, string text)
    {
        // Names of one character are skipped, since they could turn up inside ordinary words. The
        // longest match wins, because a text with "小明明" also contains "小明". MaxBy returns null if
        // nobody is left.
        var blocked = Server.Get<Company>().BlockedWith(player);
        return Server.Players.Concat(Server.Get<Residents>().All)
            .Where(other => other.Name.Length > 1 && text.Contains(other.Name, StringComparison.OrdinalIgnoreCase))
            .Where(other => other != player && other != resident && !blocked.Contains(other.Uid))
            .MaxBy(other => other.Name.Length);
    }

    /// <summary>Names may hold what has a meaning in a pattern.</summary>
    private static string Plain(string text) =>
        text.Replace("{", "{{", StringComparison.Ordinal).Replace("}", "}}", StringComparison.Ordinal);
}
