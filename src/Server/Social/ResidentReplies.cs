using System.Text.RegularExpressions;
using DefProto;
using Tables;

namespace Server;

/// <summary>Finds residents' answers to what players write in the chat and in private messages.</summary>
public sealed class ResidentReplies : Feature
{
    private const string CoupleWords = "(CP|情侣|对象|男朋友|女朋友|老公|老婆|恋人|单身(?!狗)|结过?婚|一对(?!一))";
    private const string Proposal =
        $"嫁给我|娶我|(做|当|成为)我的?{CoupleWords}|处对象|(我们|咱们|[和跟]我).{{0,4}}((做|当|成为|组|是){CoupleWords}(吧|好|吗)|结婚(?!.{{0,4}}了)|在一起)"
            + $"|(?<!不)(^|我|想|要|可以|愿意)(嫁给你|娶你|[和跟]你(结婚|在一起)(吧|好?吗|\\W*$)|[做当]你的?{CoupleWords})";

    /// <summary>Pet names that partners call each other.</summary>
    private const string PetName = "(亲爱的|宝贝|宝宝|老公|老婆|媳妇)(大人)?";

    /// <summary>Filler words at the beginning of a message, such as "好吧" ("all right") and "对了" ("by the way").</summary>
    private const string OpeningWords = "好[的啊呀吧嘞滴]*|行[吧啊]?|可以|嗯+|哦+|哎呀?|诶|[哈嘿嘻]+|那个|话说|对了|算了";

    /// <summary>Recognises questions about the relationship between the player and the resident.</summary>
    private const string AsksAboutRelationship = "我们.{0,4}(什么关系|认识|[是算].{0,3}(朋友|CP))|你是我的?谁";

    private const string Endearment =
        "^(?!.*[他她]).*(我.{0,4}(爱|喜欢|想)你([了啦]|一辈子|一万年)?\\W*$|^(好?想死?|爱)你|么么|亲亲|啵|^mua|love you|(爱不爱|爱|想不想|想|没想)我[了啦]?([吗没]|\\W*$)"
            + "|^(老婆|老公|宝贝?|宝宝|亲爱的)\\W*$|你最?(爱|喜欢)谁|离开我|一辈子|^(结婚)?纪念日|认识.{0,4}[天年]\\W*$|结婚(几|多少)[天年])";

    private const string BecomeFriends = "^(?!.*(怎么|哪)).*(我们|你|^).{0,6}([做当交加]|成为).{0,4}(?<![男女])(朋友|好友)";

    /// <summary>Recognises requests for help, and messages that only name a topic, such as "摩天轮" ("Ferris wheel").</summary>
    private const string WantsHelp =
        "^(?!你(?!.{0,2}[教帮])).*(想|要|教|不会|找不到|没|不[动了去来到行够上]|光了|推荐|求|帮|迷路|卡|掉|出不去|第一次[来玩进]|新来|新人|萌新"
            + "|有人.{0,4}(骂|欺负|跟|骚扰)|一直打|太吵)|^[^我你了在好真太很]{1,6}$";

    /// <summary>Recognises questions about where the resident is.</summary>
    private const string AsksWhereTheyAre =
        "[你您]们?(?!是|住|家|知道|觉得|昨天|刚才)(现在|正|今天|这会儿)?.{0,2}(在哪|在什么地方|去哪.?了|跑哪)"
            + "|^(你?人呢|在?哪[里儿]?[呢呀啊]?\\W*$)|哪里找你|怎么找你|找不到你|在我旁边吗";

    /// <summary>Recognises questions about what the resident is doing.</summary>
    private const string AsksWhatTheyDo = "^[你您]?们?(现在|正|在这[里儿边]?)*(在玩|在?(干|做|忙))(啥|什么|嘛|吗)[呢呀啊]?\\W*$|^你?在?忙(吗|不忙|呢)|在忙(什么|啥)|在干什么";

    /// <summary>Recognises questions about what the resident or the player has just done.</summary>
    private const string AsksWhatTheyDid = "^(?!.*[说想笑看]).*(刚才|刚刚).{0,4}[干做忙玩坐骑去在叫].*(哪|什么|[嘛吗])";

    /// <summary>Recognises questions about the resident, so that they aren't answered with advice about the park.</summary>
    private const string AsksAboutResident = "^你(?!们|知道)[^怎哪什几]*([吗不没]|[是有]没?不?[是有])[^怎哪什几]*$|^你.{0,3}怎么.{0,2}[不没这那老总还慢]|还是(?![不没])";

    /// <summary>Recognises messages such as "再来一局" ("another round"), which refer to the player's last activity.</summary>
    private const string AsksToRepeat = "^\\w{0,4}([再重]来|再[玩坐骑开]|继续|教教?我)[一两几招局盘把圈趟场次回下吧呗呀啊嘛]*\\W*$";

    /// <summary>Informal spellings, and the standard spellings that replace them.</summary>
    private static readonly (string Written, string Meant)[] Spellings =
        [("如何", "怎么"), ("肿么", "怎么"), ("咋", "怎么"), ("啥", "什么"), ("木有", "没有")];

    private const int MaxRememberedAnswers = 10;

    /// <summary>The latest answers that each player has received, oldest first.</summary>
    private readonly Dictionary<long, List<string>> receivedAnswers = [];

    /// <summary>Compiles the patterns in the background, because this would otherwise delay the first answer.</summary>
    public ResidentReplies(ParkServer server) : base(server) =>
        server.Clock.RunAfter(TimeSpan.FromSeconds(5), () => _ = Task.Run(Phrases.CompilePatterns));

    public override void OnLogout(Player player) => receivedAnswers.Remove(player.Uid);

    private IEnumerable<string> GameNames => Server.Tables.Get<TableSubGame>()!.Rows
        .Select(game => Server.Tables.Get<TableSceneInfo>()!.Rows.Find(scene => scene.ID == game.SceneID)?.UName)
        .OfType<string>().Where(name => name.Length > 0);

    /// <summary>
    /// Returns possible answers to a player's message, in which {0} stands for the player's name. If the message is an invitation, the
    /// resident may accept it.
    /// </summary>
    /// <param name="isListening">Whether the resident answers every message. Otherwise, they ignore statements that they don't
    /// understand.</param>
    public string[] FindAnswers(Player player, Resident resident, string text, bool isListening = false)
    {
        text = SimplifyMessage(text, resident.Name, ArePartners(player, resident));
        var dog = Server.Get<DogHomes>().FindDog(player);
        if (dog is { Name.Length: > 1 }) text = text.Replace(dog.Name, "狗狗", StringComparison.Ordinal);
        var topic = TextFilter.Matches(text, AsksToRepeat) && Server.Get<Whereabouts>().FindLastActivity(player) is { } last
            ? Advice.FindTopic(last)
            : Advice.FindNewGameTopic(text, GameNames) ?? Advice.FindTopic(text);
        var other = FindMentionedPlayer(player, resident, text);
        var answers = EscapeBraces(AnswerInvitation(player, resident, topic, text))
            ?? EscapeBraces(AnswerAboutDog(dog, text))
            ?? AnswerAboutRelationship(player, resident, text)
            ?? EscapeBraces(AnswerAboutCouples(player, resident, other, text))
            ?? EscapeBraces(AnswerAboutWhereabouts(player, resident, other, text))
            ?? (other is not null && topic is null ? EscapeBraces(AnswerAboutOtherPlayer(player, other, text)) : null)
            ?? Phrases.Find(text, resident.Profile)
            ?? AnswerAboutPark(topic, text)
            ?? (isListening || Phrases.IsQuestion(text) ? Phrases.FindGeneralAnswers(text, resident.Profile) : []);
        if (answers.Length == 0) return answers;
        if (TextFilter.Matches(text, InvitationPhrases.SendAway)) Server.Get<Companions>().KeepResidentsAway(player);
        else Server.Get<Companions>().OnPlayerSpoke(player);
        return answers;
    }

    /// <summary>Chooses an answer that the player hasn't received recently, so that residents don't repeat themselves.</summary>
    internal string ChooseAnswer(Player player, string[] answers)
    {
        if (!receivedAnswers.TryGetValue(player.Uid, out var earlierAnswers)) receivedAnswers[player.Uid] = earlierAnswers = [];
        var longestAgo = answers.Min(earlierAnswers.LastIndexOf);
        var fresh = answers.Where(answer => earlierAnswers.LastIndexOf(answer) == longestAgo).ToArray();
        var chosen = fresh[Server.Random.Next(fresh.Length)];
        if (chosen == earlierAnswers.LastOrDefault()) chosen = "嗯，" + chosen;
        earlierAnswers.Add(chosen);
        if (earlierAnswers.Count > MaxRememberedAnswers) earlierAnswers.RemoveAt(0);
        return chosen;
    }

    /// <summary>Returns whether a message is addressed to a resident by name or pet name.</summary>
    internal bool IsResidentAddressed(Player player, Resident resident, string text) =>
        (text.Contains(resident.Name, StringComparison.Ordinal)
                && TextFilter.Matches(text, $@"(^|\W){Regex.Escape(resident.Name)}(\W|$|[你您快]|过来)"))
            || (TextFilter.Matches(text, $"^{PetName}") && ArePartners(player, resident));

    /// <summary>Simplifies a message so that the patterns match it, for example by removing the resident's name.</summary>
    private static string SimplifyMessage(string text, string residentName, bool arePartners)
    {
        var namePattern = Regex.Escape(residentName);
        var petNames = arePartners
            ? $@"\G{PetName}\W*(?=\w)|(?<=[^我你他她是谁有个的公婆贝宝妇\W]|[爱想]你)\W*{PetName}\W*$"
            : $@"\G{PetName}\W*(?=你)";
        text = TextFilter.GetRegex($@"\G({namePattern}|{OpeningWords})\W+(?=\w)|\W+{namePattern}\W*$|{petNames}").Replace(text, "");
        foreach (var (written, meant) in Spellings) text = text.Replace(written, meant, StringComparison.Ordinal);
        return text.Replace(residentName, "你", StringComparison.Ordinal);
    }

    private string? AnswerInvitation(Player player, Resident resident, Advice.Topic? topic, string text) =>
        resident.PromisedPlayer == player && InvitationPhrases.IsInvitationWithdrawal(text)
            ? ResidentRideInvitations.CancelPromise(resident)
        : !InvitationPhrases.IsInvitation(text, topic) ? null
        // Residents can only visit their partner's dog.
        : TextFilter.Matches(text, "去看.{0,6}(?<!热)狗|宠物之家") && !ArePartners(player, resident) ? "你先回家陪它吧，我在乐园等你回来！"
        : Server.Get<ResidentRideInvitations>().AnswerRequest(player, resident, topic);

    /// <summary>Answers messages about the relationship between the player and the resident.</summary>
    private string[]? AnswerAboutRelationship(Player player, Resident resident, string text)
    {
        if (TextFilter.Matches(text, "(我们|^).{0,3}(分手|离婚|分开)吧?\\W*$") && ArePartners(player, resident)) return ["是我哪里不好吗？我们好好聊聊。"];
        if (TextFilter.Matches(text, BecomeFriends))
            return Server.Get<Friends>().AreFriends(player.Uid, resident.Uid) ? ["我们已经是好友啦！"] : ["好呀！点一下我，再点我的头像，按“💌 好友”就行！"];
        if (TextFilter.Matches(text, AsksAboutRelationship)) return [DescribeRelationship(player, resident)];
        if (!TextFilter.Matches(text, Endearment)) return null;
        return ArePartners(player, resident) ? ["最喜欢{0}了！", "我也是，每天都想和{0}在一起～", "么么，有你在，风都是甜的！"] : [DescribeRelationship(player, resident)];
    }

    /// <summary>Answers marriage proposals, and questions about couples.</summary>
    private string? AnswerAboutCouples(Player player, Resident resident, Player? other, string text)
    {
        var isAsked = Phrases.IsQuestion(text);
        if (TextFilter.Matches(text, Proposal) && !TextFilter.Matches(text, "怎么|哪|什么"))
            return ArePartners(player, resident) ? DescribeRelationship(player, resident)
                : FindPartnerName(player, player) is { } yours ? $"你的CP是{yours}呀！"
                : FindPartnerName(resident, player) is { } taken ? $"我的CP是{taken}！"
                : "真的吗？好呀！我们站到一起聊上天，再点许愿树上的“我要许愿”选我！";
        if (!TextFilter.Matches(text, CoupleWords) || TextFilter.Matches(text, "怎么|怎样|哪里|是什么|有什么|干|想.{0,3}(成|当|做|找)|结婚.{1,4}[年月周天]"))
            return null;
        if (other is not null)
        {
            var theirs = FindPartnerName(other, player);
            return theirs is null ? $"{other.Name}还没有CP吧，我没听说过。"
                : theirs == player.Name ? $"{other.Name}的CP不就是你嘛！"
                : $"{other.Name}的CP是{theirs}。";
        }
        if (TextFilter.Matches(text, "我们(?!的)|我.{0,3}是你|你.{0,3}是我")) return DescribeRelationship(player, resident);
        if (TextFilter.Matches(text, $"我.{{0,4}}{CoupleWords}") && TextFilter.Matches(text, isAsked ? "谁|有|在哪|呢\\W*$" : "没有|单身"))
        {
            return ArePartners(player, resident) ? "你的CP就是我呀！"
                : FindPartnerName(player, player) is { } own ? $"你的CP是{own}呀！"
                : "你还没有CP呢，遇到喜欢的人，就带TA去许愿树吧！";
        }
        if (isAsked && TextFilter.Matches(text, $"(你|^有).{{0,4}}{CoupleWords}"))
            return ArePartners(player, resident) ? "我的CP就是你呀！"
                : FindPartnerName(resident, player) is { } mine ? $"我的CP是{mine}！"
                : "我还没有CP呢。";
        return null;
    }

    private string? AnswerAboutWhereabouts(Player player, Resident resident, Player? other, string text) =>
        other is null && TextFilter.Matches(text, AsksWhatTheyDid)
            ? Server.Get<Whereabouts>().AnswerWhatDidYouDo(resident, player, isAboutResident: text.Contains('你', StringComparison.Ordinal))
        : TextFilter.Matches(text, AsksWhereTheyAre) ? Server.Get<Whereabouts>().AnswerWhereAreYou(resident, player)
        : TextFilter.Matches(text, AsksWhatTheyDo) ? Server.Get<Whereabouts>().AnswerWhatAreYouDoing(resident, player)
        : null;

    private string? AnswerAboutOtherPlayer(Player player, Player other, string text)
    {
        var they = Whereabouts.GetPronoun(other);
        if (TextFilter.Matches(text, "叫|喊|帮我|问问|告诉")) return $"直接跟{they}说最快，走到旁边就能聊上！";
        if (TextFilter.Matches(text, "哪|干嘛|干什么|做什么|忙什么|看见|看到|见过|知道|来了吗|在吗|呢\\W*$"))
            return Server.Get<Whereabouts>().AnswerWhereIs(other, player);
        if (!TextFilter.Matches(text, "认识|觉得|喜欢|讨厌|怎么样|谁(?!大|厉害)|什么|人好|漂亮|可爱|厉害|多大|胖|帅")) return null;
        return other is Resident { Profile: var profile }
            ? $"{profile.Name}呀，人可好了！你问{they}喜欢什么，{they}准说：“{profile.Likes}”"
            : $"{other.Name}呀，和{they}一起玩很开心！";
    }

    /// <summary>Answers messages about the player's own dog.</summary>
    private static string? AnswerAboutDog(Pet? dog, string text) =>
        dog is null || !TextFilter.Matches(text, "(?<!热|单身)狗|^它.{0,3}[吃饿饱]") ? null
        : TextFilter.Matches(text, "名字|叫什么") ? $"叫{dog.Name}呀！"
        : TextFilter.Matches(text, "[饿饱喂]|吃") && Phrases.IsQuestion(text)
            ? DogHomes.IsHungry(dog) ? "有点饿了，点右上角的“传送”回家喂喂它吧！" : "刚吃过，肚子圆滚滚的！"
        : TextFilter.Matches(text, "[哪遛洗喂教养]|散步|呢\\W*$|^带") ? "它在宠物之家等你呢！点右上角的“传送”回家，喂食、洗澡、散步都在那里。"
        : Phrases.IsQuestion(text) ? $"回家看看{dog.Name}吧，它一直等着你呢～"
        : null;

    /// <summary>Returns advice about a place or game in the park, or null if the player isn't asking for any.</summary>
    private string[]? AnswerAboutPark(Advice.Topic? topic, string text)
    {
        if (topic is null || TextFilter.Matches(text, AsksAboutResident)
            || !(Phrases.IsQuestion(text) || TextFilter.Matches(text, WantsHelp)))
            return null;
        return Advice.IsWhereQuestion(text) && Server.Get<GuideBook>().DescribeWayToRide(topic.Ride, topic.PlaceName) is { } way
            ? [way] : topic.Answers;
    }

    private bool ArePartners(Player player, Resident resident) => Server.Get<Couples>().FindPartner(player.Uid)?.Uid == resident.Uid;

    private string DescribeRelationship(Player player, Resident resident) =>
        ArePartners(player, resident) ? "你是我的CP呀！以后每一趟摩天轮，都想和你一起坐。"
        : Server.Get<Friends>().AreFriends(player.Uid, resident.Uid) ? "我们是好朋友呀，我一直记着你呢！"
        : "我们刚认识不久，多来找我玩吧！";

    private string? FindPartnerName(Player person, Player reader) => Server.Get<Couples>().FindPartner(person.Uid, reader)?.NickName;

    /// <summary>Returns another player or resident whom a message mentions, or null. Blocked players are ignored.</summary>
    private Player? FindMentionedPlayer(Player player, Resident resident, string text)
    {
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        return Server.Players.Concat(Server.Get<Residents>().All)
            .Where(other => other.Name.Length > 1 && text.Contains(other.Name, StringComparison.OrdinalIgnoreCase))
            .Where(other => other != player && other != resident && !blocked.Contains(other.Uid))
            .MaxBy(other => other.Name.Length);
    }

    /// <summary>Escapes braces, because names can contain them, and answers are used as format strings.</summary>
    private static string[]? EscapeBraces(string? text) =>
        text is null ? null : [text.Replace("{", "{{", StringComparison.Ordinal).Replace("}", "}}", StringComparison.Ordinal)];
}
