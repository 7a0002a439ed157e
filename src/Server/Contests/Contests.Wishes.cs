using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>How the resident who hosts does what players ask for.</summary>
public sealed partial class Contests
{
    private Game.Types.Type wanted;

    /// <summary>A player would rather have another kind than the one that teams form for, or another host.</summary>
    private bool isAsked;

    /// <summary>Everybody has been told to come to the stage, or back, and the lights change in a moment.</summary>
    private bool? stageNext;

    /// <summary>A player says what they would like; the resident who hosts listens.</summary>
    /// <returns>False when it was about something else.</returns>
    internal bool Hear(Player player, string text)
    {
        if (!IsPlace(player.Scene)) return false;
        var (wish, game) = HostRequestPhrases.Understand(text, kinds.Values.Select(CallShort));
        return wish switch
        {
            // Who has resigned in the middle of a round, and hosts until it is over, keeps nobody waiting.
            HostRequest.Host => host is null || host != Volunteer ? LetHost(player) : host != player && LetWait(player),
            HostRequest.NotHost => host == player && Resign(),
            HostRequest.OpenStage or HostRequest.CloseStage => LightStage(player, wish == HostRequest.OpenStage),
            HostRequest.Games => Name(),
            HostRequest.Rules => Explain(kinds.Values.FirstOrDefault(kind => CallShort(kind) == game) ?? rules ?? Next),
            HostRequest.Join => PushState(phase is Phase.Ready or Phase.Start
                ? "打开队伍那一页，哪一队还有空位就点“加入”！" : "这一场已经开始啦，下一场组队的时候，点“加入”就行！"),
            HostRequest.Length => PushState($"一场{InWords((rules ?? Next).Length)}，很快的！"),
            HostRequest.Wait => PushState(phase switch
            {
                Phase.Show => "等大家看满意了，就放你们出来！说句话、做个表情，会快一点。",
                Phase.End when host is not Resident => "主持人点“办活动”，大家就能组队啦！",
                Phase.Ready when host is not Resident => "人齐了，主持人点“队伍”里的“开始活动”就开始！",
                Phase.End or Phase.Ready => "人一齐就开始，再等一小会儿！",
                _ => "快啦，比完这一场就好！",
            }),
            HostRequest.OtherGame => host is Resident ? Promise(After(last)) : PointToHost(player),
            HostRequest.Game => host is Resident ? Promise(kinds.Values.First(kind => CallShort(kind) == game)) : PointToHost(player),
            _ => false,
        };
    }

    /// <summary>Whether the teams that form now are sent apart for what somebody asks; else they play first.</summary>
    private bool MayChange => isAsked || phase != Phase.Ready || changes.TryTake(AccountStore.Park);

    private static string CallShort(ContestRules kind) => kind.Name[..2];

    /// <summary>To half a minute.</summary>
    private static string InWords(TimeSpan time) => (int)Math.Round(time.TotalMinutes * 2) is var halves && halves % 2 == 0
        ? $"{halves / 2}分钟"
        : $"{halves / 2}分半钟";

    private bool LetHost(Player player)
    {
        var isAwaited = Visitors.Any(other => other != player);
        if (volunteered != visits[player] && isAwaited && !terms.TryTake(player.Uid)) return PushState("你刚刚主持过啦，先一起玩一会儿吧！");
        isAsked = !IsOwed && MayChange;
        volunteered = visits[player];
        var isSoon = isAsked && phase is (Phase.End or Phase.Ready);
        Say($"好呀，{player.Name}，{(isSoon ? "马上" : "比完这一场就")}换你来主持！");
        return true;
    }

    private bool LetWait(Player player)
    {
        successor = visits[player];
        Say($"{player.Name}也想主持呀？等{host!.Name}主持满{Turn.TotalMinutes:0}分钟，就换你！");
        return true;
    }

    private bool PointToHost(Player player)
    {
        if (host is null || host == player) return false;
        Say($"现在由{host.Name}主持，想玩什么就跟TA说吧！");
        return true;
    }

    private bool Name() => PushState($"这里可以玩{string.Join('、', Kinds.Select(kind => kind.Name))}，想玩哪个就说“玩……”！");

    private bool Explain(ContestRules kind) => PushState($"{kind.Name}：{kind.Way}");

    private bool PushState(string text)
    {
        Say(text);
        return true;
    }

    private bool Resign()
    {
        isAsked = false;
        HandOn();
        return true;
    }

    private bool Promise(ContestRules kind)
    {
        (wanted, isAsked) = (kind.Type, kind != rules && MayChange);
        Say($"没问题，下一场就是{kind.Name}！");
        return true;
    }

    private bool LightStage(Player player, bool opens)
    {
        if (host is null) return false;
        if (opens == (stageNext ?? Server.Get<Stages>().IsOpen)) return PushState(opens ? "舞台已经开着啦，上去唱吧！" : "舞台已经关灯啦～");
        var way = $"点“{(opens ? '开' : '关')}舞台”";
        if (phase is not (Phase.End or Phase.Ready)) Say("先把这一场比完，舞台等会儿再说～");
        else if (host == player) Say($"你是主持人，{way}就行！");
        else if (host is not Resident) Say($"现在由{host.Name}主持，请TA{way}吧！");
        else if (!Server.Get<Stages>().MayMove()) Say("大家刚刚才走过来，歇一会儿再换吧～");
        else LeadToStage(opens);
        return true;
    }

    private void LeadToStage(bool opens)
    {
        Say(opens ? "舞台亮灯啦，大家跟我来！" : "舞台关灯啦，我们回林子里去～");
        stageNext = opens;
        Server.Clock.After(TimeSpan.FromSeconds(2), () =>
        {
            stageNext = null;
            Server.Get<Stages>().Switch(opens);
        });
    }
}
