using System.Text.RegularExpressions;

namespace Server;

/// <summary>Recognises what players ask the contest host for in the chat.</summary>
public static class HostRequestPhrases
{
    /// <summary>Matches "不" (not) and "别" (don't) as a refusal, but not the "不" in questions such as "能不能" (can you).</summary>
    private const string RefusalPattern = @"(不(?!(?<=(?<verb>.)不)\k<verb>)|别)";

    /// <summary>All phrases, in the order in which they are tried. The sentences after each pattern are examples for a test.</summary>
    public static IReadOnlyList<Phrase> All { get; } =
    [
        new(HostRequest.NotHost, $"{RefusalPattern}.{{0,4}}主持|主持(?!人).{{0,6}}{RefusalPattern}|(?<!我)(你|们)来主持",
            "我不想主持", "我不想当主持人", "别让我主持了", "主持太累，不干了", "你来主持吧"),
        new(HostRequest.None, "[谁你他她].{0,3}主持", "谁来主持？", "你主持得真好"),
        new(HostRequest.Host, "主持(?!人)|[当做]主持",
            "我来主持", "能不能让我主持？", "让我主持行不行", "我想当主持人", "自己来主持", "我们来主持"),
        new(HostRequest.None, $"{RefusalPattern}.{{0,4}}舞台", "我不想上舞台", "先别关舞台"),
        new(HostRequest.CloseStage, "[关离].{0,3}舞台|舞台.{0,2}[关回]", "关舞台", "离开舞台吧", "舞台关了吧", "从舞台回去"),
        new(HostRequest.OpenStage, "[开上去].{0,3}舞台|舞台.{0,2}开|[想要来].{0,2}唱.{0,2}歌", "上舞台", "我想唱歌", "去舞台", "主持人，开一下舞台", "能不能上舞台唱歌", "把舞台打开"),
        new(HostRequest.Rules,
            "<game>.{0,6}(怎么|咋|是什么|规则)|(怎么|咋).{0,4}<game>|(怎么|咋)(玩|赢|才能赢|得分|摘|抓|摇)|树怎么|规则|苹果.{0,3}(在|放)哪|虫子|我[要该].{0,2}(做什么|干什么|干嘛|干啥)",
            "鬼抓人怎么玩？", "摘苹果是什么", "明星闪耀的规则是啥", "怎么玩鬼抓人", "这个怎么玩？", "怎么摘苹果", "我要做什么", "苹果放哪", "虫子怎么用"),
        new(HostRequest.Join, "(怎么|哪里|咋).{0,4}(加入|参加|报名|组队)|(加入|参加|报名).{0,5}(怎么|哪里|咋)|[谁哪]一?队|我.{0,3}(加入|参加|要玩)\\W*$|[带加算]我一个",
            "怎么加入比赛？", "在哪里报名", "比赛怎么参加呀", "我想参加", "我跟谁一队", "我也要玩！", "带我一个"),
        new(HostRequest.Length, "(一[场局]|比赛).{0,4}(多久|多长|几分钟)", "一局要多久？", "比赛多长时间"),
        new(HostRequest.Wait, "[等有要剩]多久|(还不|怎么)开始|出不去|放我出来|关起来|(什么时候|啥时候|几时|多久).{0,4}(开始|结束|完|出去|出来|放)|(开始|出去)了?没|(怎么|放我|我[要想]).{0,2}出去",
            "还要等多久？", "还有多久", "什么时候结束？", "放我出去！", "什么时候开始呀", "我什么时候能出去呀？", "怎么还不开始", "还剩多久", "我出不去了", "怎么开始？"),
        new(HostRequest.Games, "(什么|哪些|哪几).{0,4}(比赛|玩法|游戏|可以玩|好玩)|(比赛|玩法|游戏)有(什么|哪些|哪几)|玩什么",
            "有什么比赛可以玩？", "这里有哪些玩法", "都有什么好玩的？", "游戏有哪些", "我们玩什么"),
        new(HostRequest.OtherGame, $"换.{{0,2}}(玩法|游戏)|换一个吧?\\W*$|玩.{{0,2}}别的|{RefusalPattern}.{{0,3}}玩.{{0,3}}<game>",
            "换个玩法", "能换一个游戏吗？", "主持人，换个玩法吧", "换一个吧", "玩点别的", "不想玩鬼抓人了"),
        new(HostRequest.Game, @"(玩|换|下一|[来玩]一?[场局次]).{0,4}<game>|[想要]<game>|^\W*<game>\w{0,2}?(比赛)?(吧|吗|好吗|好不好)?\W*$",
            "玩明星闪耀吧", "我们玩鬼抓人好不好", "下一场摘苹果", "来一局鬼抓人", "想摘苹果", "明星闪耀！", "摘苹果比赛吧"),
        new(HostRequest.None, "", "等我换一个发型", "主持人真好看", "舞台上那个人是谁", "我在摘苹果", "你是大明星", "大家好"),
    ];

    /// <summary>Returns what a player wants from the contest host, and the short name of the contest that they mention, if any.</summary>
    /// <param name="contestNames">The short names of all contests.</param>
    public static (HostRequest Wish, string Game) FindRequest(string text, IEnumerable<string> contestNames)
    {
        var gamePattern = $"(?<game>{string.Join('|', contestNames.Select(Regex.Escape))})";
        foreach (var phrase in All)
            if (TextFilter.GetRegex(phrase.Pattern.Replace("<game>", gamePattern, StringComparison.Ordinal))
                .Match(text) is { Success: true } match)
                return (phrase.Wish, match.Groups["game"].Value);
        return default;
    }

    /// <summary>A pattern for chat messages that express the same request.</summary>
    /// <param name="Examples">Example sentences that match the pattern.</param>
    public sealed record Phrase(HostRequest Wish, string Pattern, params string[] Examples);
}
