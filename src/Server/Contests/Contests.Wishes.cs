using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Answers players who ask the contest host for something in the chat.</summary>
public sealed partial class Contests
{
    private Game.Types.Type requestedType;

    /// <summary>Whether the current teams will be dismissed, because a player wants another contest or host.</summary>
    private bool isChangeRequested;

    /// <summary>Identifies the player whose wish for the next contest counts, or null.</summary>
    private Visit? requesterVisit;

    /// <summary>True if the stage is about to open, false if it is about to close, and null otherwise.</summary>
    private bool? willStageOpen;

    /// <summary>Answers a chat message if it contains a request to the contest host. Returns whether it was answered.</summary>
    internal bool TryAnswerRequest(Player player, string text)
    {
        if (!IsContestScene(player.Scene)) return false;
        var (wish, game) = HostRequestPhrases.FindRequest(text, rulesByType.Values.Select(GetShortName));
        return wish switch
        {
            // If another player has already asked to host, this one has to wait.
            HostRequest.Host => Volunteer is { } first && first != player ? AnswerWishToHostNext(player)
                : (host != player || Volunteer is null) && AnswerWishToHost(player),
            HostRequest.NotHost => host == player && ResignAsHost(),
            HostRequest.OpenStage or HostRequest.CloseStage => TryAnswerStageRequest(player, wish == HostRequest.OpenStage),
            HostRequest.Games => AnswerWithContestNames(player),
            HostRequest.Rules =>
                AnswerWithRules(player, rulesByType.Values.FirstOrDefault(kind => GetShortName(kind) == game) ?? rules ?? NextRules),
            HostRequest.Join => SayAnswer(player, phase is Phase.Ready or Phase.Start
                ? "打开队伍那一页，哪一队还有空位就点“加入”！" : "这一场已经开始啦，下一场组队的时候，点“加入”就行！"),
            HostRequest.Length => SayAnswer(player, $"一场{FormatDuration((rules ?? NextRules).Length)}，很快的！"),
            HostRequest.Wait => SayAnswer(player, phase switch
            {
                Phase.Show => "等大家看满意了，就放你们出来！说句话、做个表情，会快一点。",
                Phase.End when host is not Resident => "主持人点“办活动”，大家就能组队啦！",
                Phase.Ready when host is not Resident => "人齐了，主持人点“队伍”里的“开始活动”就开始！",
                Phase.End or Phase.Ready => "人一齐就开始，再等一小会儿！",
                _ => "快啦，比完这一场就好！",
            }),
            HostRequest.OtherGame => host is Resident ? PromiseContest(player, FindRulesAfter(lastType)) : TryReferPlayerToHost(player),
            HostRequest.Game =>
                host is Resident
                    ? PromiseContest(player, rulesByType.Values.First(kind => GetShortName(kind) == game)) : TryReferPlayerToHost(player),
            _ => false,
        };
    }

    /// <summary>
    /// Whether a player's request may break up the teams that are forming. This is limited, so that the teams get to play.
    /// </summary>
    private bool MayDismissTeams => isChangeRequested || phase != Phase.Ready || dismissalLimit.TryUse(AccountStore.ParkUid);

    private static string GetShortName(ContestRules contest) => contest.Name[..2];

    /// <summary>Returns a duration in Chinese, rounded to half a minute.</summary>
    private static string FormatDuration(TimeSpan time) => (int)Math.Round(time.TotalMinutes * 2) is var halves && halves % 2 == 0
        ? $"{halves / 2}分钟"
        : $"{halves / 2}分半钟";

    private bool AnswerWishToHost(Player player)
    {
        var hasOtherPlayers = Visitors.Any(other => other != player);
        if (volunteerVisit != visits[player] && hasOtherPlayers && !hostingLimit.TryUse(player.Uid))
            return SayAnswer(player, "你刚刚主持过啦，先一起玩一会儿吧！");
        isChangeRequested = !MustResidentHost && MayDismissTeams;
        volunteerVisit = visits[player];
        var isSoon = isChangeRequested && phase is (Phase.End or Phase.Ready);
        return SayAnswer(player, $"好呀，{player.Name}，{(isSoon ? "马上" : "比完这一场就")}换你来主持！");
    }

    private bool AnswerWishToHostNext(Player player)
    {
        if (visits.FirstOrDefault(entry => entry.Value == nextHostVisit).Key is { } next && next != player)
            return SayAnswer(player, $"{next.Name}已经在等着主持啦，等轮到TA的时候再跟我说吧！");
        nextHostVisit = visits[player];
        return SayAnswer(player, $"{player.Name}也想主持呀？等{Volunteer!.Name}主持满{MaxHostingTime.TotalMinutes:0}分钟，就换你！");
    }

    private bool TryReferPlayerToHost(Player player)
    {
        if (host is null || host == player) return false;
        return SayAnswer(player, $"现在由{host.Name}主持，想玩什么就跟TA说吧！");
    }

    private bool AnswerWithContestNames(Player player) =>
        SayAnswer(player, $"这里可以玩{string.Join('、', AllRules.Select(kind => kind.Name))}，想玩哪个就说“玩……”！");

    private bool AnswerWithRules(Player player, ContestRules contest) => SayAnswer(player, $"{contest.Name}：{contest.Instructions}");

    private bool SayAnswer(Player player, string text)
    {
        SayAsHost(text, player);
        return true;
    }

    private bool ResignAsHost()
    {
        isChangeRequested = false;
        SwitchToNextHost();
        return true;
    }

    private bool PromiseContest(Player player, ContestRules contest)
    {
        // Keep the first promise. Otherwise, one player could replace all wishes of the others.
        if (requestedType is not Game.Types.Type.Unknown and var promised && promised != contest.Type
            && visits.FirstOrDefault(entry => entry.Value == requesterVisit).Key is { } first && first != player)
            return SayAnswer(player, $"下一场已经答应{first.Name}玩{rulesByType[promised].Name}啦，再下一场吧！");
        requesterVisit = visits.GetValueOrDefault(player);
        var wasChangeRequested = isChangeRequested;
        (requestedType, isChangeRequested) = (contest.Type, contest != rules && MayDismissTeams);
        // If the teams are dismissed, everybody reads which player has asked for it.
        var dismissesTeams = phase == Phase.Ready && isChangeRequested && !wasChangeRequested;
        SayAsHost($"没问题，{player.Name}，下一场就是{contest.Name}！", dismissesTeams ? null : player);
        return true;
    }

    private bool TryAnswerStageRequest(Player player, bool shouldOpen)
    {
        if (host is null) return false;
        if (shouldOpen == (willStageOpen ?? Server.Get<Stages>().IsOpen))
            return SayAnswer(player, shouldOpen ? "舞台已经开着啦，上去唱吧！" : "舞台已经关灯啦～");
        var way = $"点“{(shouldOpen ? '开' : '关')}舞台”";
        if (phase is not (Phase.End or Phase.Ready)) return SayAnswer(player, "先把这一场比完，舞台等会儿再说～");
        if (host == player) return SayAnswer(player, $"你是主持人，{way}就行！");
        if (host is not Resident) return SayAnswer(player, $"现在由{host.Name}主持，请TA{way}吧！");
        // Strangers can't end a performance of the owner's friends.
        if (!shouldOpen && player.IsStranger
            && visits.Keys.FirstOrDefault(visitor => IsSinging(visitor) && !visitor.IsStranger) is { } singer)
            return SayAnswer(player, $"先让{singer.Name}唱完吧～");
        if (!Server.Get<Stages>().TryCountStageSwitch()) return SayAnswer(player, "大家刚刚才走过来，歇一会儿再换吧～");
        // Everybody reads which player has asked for it, because all of them are taken along.
        SayAsHost($"好呀，{player.Name}！{(shouldOpen ? "舞台亮灯啦，大家跟我来！" : "舞台关灯啦，我们回林子里去～")}");
        OpenOrCloseStageSoon(shouldOpen);
        return true;
    }

    private void OpenOrCloseStageSoon(bool shouldOpen)
    {
        willStageOpen = shouldOpen;
        Server.Clock.RunAfter(TimeSpan.FromSeconds(2), () =>
        {
            willStageOpen = null;
            Server.Get<Stages>().SetStageOpen(shouldOpen);
        });
    }
}
