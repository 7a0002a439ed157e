namespace Server;

/// <summary>Recognises messages in which players invite a resident to come along, or withdraw the invitation.</summary>
internal static class InvitationPhrases
{
    private const string ActivityVerbs = "[去玩坐骑下逛钓跑荡看走飞拍滑躲]|比(?!较)|打(?!.?架)";

    private static readonly string[] InvitationPatterns =
    [
        // Matches suggestions to do something together, such as "一起去坐摩天轮吧" ("let's ride the Ferris wheel").
        $"(一起|陪我|跟我|和我|带我|我们|咱们?|要不要?|想不想|敢不敢|(^|\\W)[来走]).{{0,8}}({ActivityVerbs}|一[局盘把圈趟场次])",
        "^再来(再来)?\\W*$|(^|想)(再?来|再[坐玩打下开]).{0,2}一[局盘把圈趟场次]|^重来|^来[局盘把]|^再?比(谁|一|赛)|一起[走玩吗]|^(那|我们|现在|快|就)*(走[吧啊呀吗走]|出发)|^现在就[去走]|^冲冲|^go|^合影",
        // Matches questions and wishes that name an activity, such as "下棋吗" ("fancy a game of chess?") and "我想去钓鱼" ("I want to go
        // fishing").
        $"(^|\\W)[那你快想要还]*[去来]?({ActivityVerbs})[^能可]{{1,8}}([吗吧不呗]|好不好)\\W*$|(^|\\W)去({ActivityVerbs})|我[想要]去?([坐玩骑钓打]|下棋)",
        "(?<deed>[去来玩坐])不\\k<deed>|你[也要]?[去来玩坐]吗",
        // Matches requests to come to the player, such as "过来" ("come here") and "跟着我" ("follow me").
        "(找|陪着?|追)我|[来站].{0,3}我(这|旁边|身边)|快?过来|快来|(等你|集合|走起|(?<!回)[场头口轮边方]见)\\W*$|跟(着我|我[来走]|上)",
        // Matches calls for more players, such as "有人一起玩吗" ("does anyone want to play?").
        "(谁|有人).{0,5}(一起|陪我|来|玩吗)|[等缺].{0,2}[人一]([吗了]|\\W*$)|[带加算]我一个|带带我|上号|组队|求[带陪组]",
    ];

    /// <summary>Excludes messages that only sound like an invitation, such as questions about a ride.</summary>
    private const string NoInvitation =
        "怎么|怎样|哪|什么|啥|干[嘛吗]|昨天|刚才|刚刚|上次|以前|明天|周末|一直|永远|[去坐玩来看]过|了[吗没]|看[得到见]|(?<![去想])不[想去让]|不用|下次|改天|(?<!要)不要|别(?!人)|谢"
            + "|好玩|找我了|我们[班家学公]|[和跟]谁|聊天|活动|过山车|鬼屋|王者|决斗|单挑|[打揍]架|(我|[男女])([哥姐弟妹]|朋友|同学|[妈爸儿]|孩子|老[公婆])|[拜再][拜见]|跨年|睡|钱|几分钟"
            + "|走了|[就也](行|可以)|(?<!敢)不敢|在一起";

    /// <summary>Recognises messages that tell a resident to stop following the player.</summary>
    public const string SendAway = "(别|不要)(?!忘).{0,3}跟(?![他她谁别大])|(?<!别|不要|[他她它]们?)走开|别[烦理]我|离我远|[老总]是?跟着我";

    private const string Withdrawal =
        $"{SendAway}|(?<!(怎么|为什么|干[嘛吗]).{{0,2}}|[去玩坐骑下打逛钓走])不(去|玩|坐|骑|下|打|逛|钓|走)了?\\W*$|算了|不用[来了]|别来|下次|改天|改主意|你(先|自己)去|我自己去";

    /// <summary>Returns whether a message asks a resident to come along.</summary>
    /// <param name="topic">The topic that the message mentions, or null.</param>
    public static bool IsInvitation(string text, Advice.Topic? topic) =>
        !TextFilter.Matches(text, NoInvitation)
            && (Array.Exists(InvitationPatterns, call => TextFilter.Matches(text, call))
                || (topic is { PlaceName.Length: > 0 } && TextFilter.Matches(text, "^我在.{2,6}$|^.{2,5}去[吧呀]?$")));

    public static bool IsInvitationWithdrawal(string text) => TextFilter.Matches(text, Withdrawal);
}
