using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Responds to what players ask the contest host for in the chat.</summary>
public sealed partial class Contests
{
    private Game.Types.Type requestedType;

    /// <summary>Whether players have asked for another contest or another host while teams are forming.</summary>
    private bool isChangeRequested;

    /// <summary>True if the stage is about to open, false if it is about to close, and null otherwise.</summary>
    private bool? willStageOpen;

    /// <summary>Responds to a chat message if the player asks the contest host for something.</summary>
    /// <returns>False if the message was about something else.</returns>
    internal bool TryAnswerRequest(Player player, string text)
    {
        if (!IsContestScene(player.Scene)) return false;
        var (wish, game) = HostRequestPhrases.Recognize(text, kinds.Values.Select(GetShortName));
        return wish switch
        {
            // A host who has resigned stays only until the game is over, so the player who asks can take over directly after it.
            HostRequest.Host => host is null || host != Volunteer ? AcceptAsHost(player) : host != player && AcceptAsNextHost(player),
            HostRequest.NotHost => host == player && ResignAsHost(),
            HostRequest.OpenStage or HostRequest.CloseStage => TrySwitchStage(player, wish == HostRequest.OpenStage),
            HostRequest.Games => ListContests(),
            HostRequest.Rules => ExplainRules(kinds.Values.FirstOrDefault(kind => GetShortName(kind) == game) ?? rules ?? NextRules),
            HostRequest.Join => PushState(phase is Phase.Ready or Phase.Start
                ? "打开队伍那一页，哪一队还有空位就点“加入”！" : "这一场已经开始啦，下一场组队的时候，点“加入”就行！"),
            HostRequest.Length => PushState($"一场{FormatDuration((rules ?? NextRules).Length)}，很快的！"),
            HostRequest.Wait => PushState(phase switch
            {
                Phase.Show => "等大家看满意了，就放你们出来！说句话、做个表情，会快一点。",
                Phase.End when host is not Resident => "主持人点“办活动”，大家就能组队啦！",
                Phase.Ready when host is not Resident => "人齐了，主持人点“队伍”里的“开始活动”就开始！",
                Phase.End or Phase.Ready => "人一齐就开始，再等一小会儿！",
                _ => "快啦，比完这一场就好！",
            }),
            HostRequest.OtherGame => host is Resident ? PromiseContest(FindRulesAfter(lastType)) : ReferToHost(player),
            HostRequest.Game =>
                host is Resident ? PromiseContest(kinds.Values.First(kind => GetShortName(kind) == game)) : ReferToHost(player),
            _ => false,
        };
    }

    /// <summary>
    /// Whether the forming teams may be dismissed because a player wants another contest or host. If this happens too often, the teams play
    /// first.
    /// </summary>
    private bool MayDismissTeams => isChangeRequested || phase != Phase.Ready || dismissalLimit.TryUse(AccountStore.Park);

    private static string GetShortName(ContestRules kind) => kind.Name[..2];

    /// <summary>Returns a duration in Chinese, rounded to half a minute.</summary>
    private static string FormatDuration(TimeSpan time) => (int)Math.Round(time.TotalMinutes * 2) is var halves && halves % 2 == 0
        ? $"{halves / 2}分钟"
        : $"{halves / 2}分半钟";

    private bool AcceptAsHost(Player player)
    {
        var hasOtherPlayers = Visitors.Any(other => other != player);
        if (volunteerVisit != visits[player] && hasOtherPlayers && !hostingLimit.TryUse(player.Uid)) return PushState("你刚刚主持过啦，先一起玩一会儿吧！");
        isChangeRequested = !MustResidentHost && MayDismissTeams;
        volunteerVisit = visits[player];
        var isSoon = isChangeRequested && phase is (Phase.End or Phase.Ready);
        SayAsHost($"好呀，{player.Name}，{(isSoon ? "马上" : "比完这一场就")}换你来主持！");
        return true;
    }

    private bool AcceptAsNextHost(Player player)
    {
        nextHostVisit = visits[player];
        SayAsHost($"{player.Name}也想主持呀？等{host!.Name}主持满{MaxHostingTime.TotalMinutes:0}分钟，就换你！");
        return true;
    }

    private bool ReferToHost(Player player)
    {
        if (host is null || host == player) return false;
        SayAsHost($"现在由{host.Name}主持，想玩什么就跟TA说吧！");
        return true;
    }

    private bool ListContests() => PushState($"这里可以玩{string.Join('、', Kinds.Select(kind => kind.Name))}，想玩哪个就说“玩……”！");

    private bool ExplainRules(ContestRules kind) => PushState($"{kind.Name}：{kind.Instructions}");

    private bool PushState(string text)
    {
        SayAsHost(text);
        return true;
    }

    private bool ResignAsHost()
    {
        isChangeRequested = false;
        PassOnHosting();
        return true;
    }

    private bool PromiseContest(ContestRules kind)
    {
        (requestedType, isChangeRequested) = (kind.Type, kind != rules && MayDismissTeams);
        SayAsHost($"没问题，下一场就是{kind.Name}！");
        return true;
    }

    private bool TrySwitchStage(Player player, bool opens)
    {
        if (host is null) return false;
        if (opens == (willStageOpen ?? Server.Get<Stages>().IsOpen)) return PushState(opens ? "舞台已经开着啦，上去唱吧！" : "舞台已经关灯啦～");
        var way = $"点“{(opens ? '开' : '关')}舞台”";
        if (phase is not (Phase.End or Phase.Ready)) SayAsHost("先把这一场比完，舞台等会儿再说～");
        else if (host == player) SayAsHost($"你是主持人，{way}就行！");
        else if (host is not Resident) SayAsHost($"现在由{host.Name}主持，请TA{way}吧！");
        else if (!Server.Get<Stages>().CheckSwitchLimit()) SayAsHost("大家刚刚才走过来，歇一会儿再换吧～");
        else SwitchStageSoon(opens);
        return true;
    }

    private void SwitchStageSoon(bool opens)
    {
        SayAsHost(opens ? "舞台亮灯啦，大家跟我来！" : "舞台关灯啦，我们回林子里去～");
        willStageOpen = opens;
        Server.Clock.After(TimeSpan.FromSeconds(2), () =>
        {
            willStageOpen = null;
            Server.Get<Stages>().SetOpen(opens);
        });
    }
}
