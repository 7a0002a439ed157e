using DefProto;

namespace Client;

/// <summary>The billiards cues that are for sale, those that the player owns, and the one that the player is using.</summary>
public sealed partial class CueManager : Singleton<CueManager>, IOnClear
{
    public const int DefaultCueId = 400001;

    private const int CueType = (int)DefProto.Type.Ecue;
    private const float GiftToastTime = 2;

    /// <summary>Keeps this object when the mini-game ends, because the list of cues is only sent at login.</summary>
    public override bool HandleBySelf => true;

    public Dictionary<int, Cue> AllCues { get; } = [];

    /// <summary>Cues that the player has bought or received, including expired ones.</summary>
    public Dictionary<int, PlayerProps> OwnCues { get; } = [];

    /// <summary>The cue that the player is using, or 0 until the server has sent it.</summary>
    public int CurrentSelfCueId { get; private set; }

    /// <summary>The cue that the shop should bring to the front, or 0.</summary>
    public int BusyingCueId { get; set; }

    private static TableManager Tables => TableManager.Instance;

    public void UpdateAllCues(SCLogin? login)
    {
        if (login?.GoodsList is not { } goods) return;
        AllCues.Clear();
        foreach (var cue in goods.Cue)
            if (Tables.GetBilliards_CueByID(cue.Id) is not null) AllCues[cue.Id] = cue;
    }

    /// <summary>Replaces the list of cues that the player owns.</summary>
    public void UpdateOwnCues(IEnumerable<PlayerProps> props)
    {
        OwnCues.Clear();
        foreach (var cue in props) Add(cue);
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardTeamUpdateOwnCues);
    }

    /// <summary>Adds a cue that another player has given to the player, and shows a message about it.</summary>
    public void RecvCues(SCUserGoodsSendPush push)
    {
        if (push.Props is { } cue && Add(cue))
        {
            var sender = FormTeamDataManager.Instance.GetPlayerDataByUid(push.SenderUid)?.User?.Nickname
                ?? GameManager.Instance.GetPlayer(push.SenderUid)?.playerData.nick_name;
            var time = AllCues.TryGetValue(cue.Id, out var sold) ? $"({Util.GetTimeFormatWordString((int)(sold.ValidTime / 1000))})" : "";
            // Don't announce cues from players elsewhere, because the player couldn't find out who keeps sending them.
            if (sender is not null) ToastTextQueue.ToastText(
                $"收到{sender}赠送的{Tables.GetBilliards_CueByID(cue.Id)!.Name}{time}", GiftToastTime, ToastTextQueue.TYPE.GIFT);
            EventDispatcher.Instance.DispatchEvent(EventType.BilliardTeamRecvCue);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardTeamUpdateOwnCues);
    }

    /// <summary>Returns the player's cue, or null if they don't own it or it has expired.</summary>
    public PlayerProps? FindOwnCue(int cueId) =>
        OwnCues.GetValueOrDefault(cueId) is { } cue && (cue.Deadline == 0 || cue.Deadline > TimeUtil.GetServerTimeStampToMilliseconds())
            ? cue
            : null;

    public void UpdateCurrentCue(int cueId)
    {
        if (cueId == 0 || (Tables.GetBilliards_CueByID(cueId) is null ? DefaultCueId : cueId) == CurrentSelfCueId) return;
        var previousCue = CurrentSelfCueId;
        CurrentSelfCueId = cueId;
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardTeamCurrentUsingCue, previousCue);
    }

    public void BuyCue(int cueId)
    {
        if (!AllCues.TryGetValue(cueId, out var cue) || Tables.GetBilliards_CueByID(cueId) is not { } row) return;
        var period = Util.GetTimeFormatWordString((int)(cue.ValidTime / 1000));
        var question = $"是否花费{cue.Price}金币购买<color=#{GetCueNameColor(cueId)}>{row.Name}</color>({period})";
        UIManager.Instance.ShowMsgBox(question, "是|否", button =>
        {
            if (button is not 0 || RechargeManager.Instance.CheckCoinAndrRecharge(cue.Price, "BilliardBuyCue")) return;
            SendPurchase(cueId, 0, null, null);
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_BUY_BILLIARD_CUE, ("cue_id", cueId), ("cost", cue.Price));
        }, hasTags: true);
    }

    /// <summary>Buys a cue as a gift for another player.</summary>
    public void GiveCue(int cueId, long receiverUid, Action? onSuccess, Action<string, string>? onFailure)
    {
        if (!AllCues.TryGetValue(cueId, out var cue) || RechargeManager.Instance.CheckCoinAndrRecharge(cue.Price, "BilliardGiveCue"))
            return;
        SendPurchase(cueId, receiverUid, onSuccess, onFailure);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_SEND_BILLIARD_CUE, ("cue_id", cueId), ("cost", cue.Price),
            ("target_account", FormTeamDataManager.Instance.GetPlayerDataByUid(receiverUid)?.User?.Account ?? ""));
    }

    public void UseCue(int cueId) => GameService.Instance.BilliardsChangeCue(cueId, () => BusyingCueId = cueId);

    public void OnClear() { }

    private bool Add(PlayerProps cue)
    {
        if (cue.Type != CueType || Tables.GetBilliards_CueByID(cue.Id) is null) return false;
        OwnCues[cue.Id] = cue;
        return true;
    }

    private void SendPurchase(int cueId, long receiverUid, Action? onSuccess, Action<string, string>? onFailure)
    {
        var host = HostAppInfo.Instance;
        GameService.Instance.UserGoodsBuy(cueId, 1, DefProto.Type.Ecue, host.GameId, host.GameRoomId, receiverUid, _ =>
        {
            BusyingCueId = cueId;
            onSuccess?.Invoke();
        }, onFailure);
    }
}
