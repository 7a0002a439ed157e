using DefProto;

namespace Client;

/// <summary>Runs the ceremony in which two players become a couple. Everyone in the park can watch it.</summary>
public sealed partial class SceneParkController
{
    private const int UsualCeremonyGift = 200000;
    private const int UsualCeremonyTime = 10000;
    private const int SongTime = 34000;
    private const int PhotoDelay = 3000;
    private const long TestPartner = 900_001;

    /// <summary>
    /// Minimum time between two ceremonies of the same player that others see, in seconds. Otherwise, a few players could fill everyone's
    /// screen by separating and becoming couples again.
    /// </summary>
    private const double CeremonyInterval = 600;

    /// <summary>When a ceremony of each player was last shown, by the player's uid.</summary>
    private readonly Dictionary<long, double> ceremonyTimes = [];

    private CoupleCeremony? ceremony;
    private int songTimer;

    /// <summary>The effect with hearts that appears at the wishing tree during a ceremony.</summary>
    private static AutoDisableEffect? CoupleEffect =>
        World.Current.Find("world/env/RomanticPark/Effects/Romantic_Heart")?.Get<AutoDisableEffect>();

    private SoundSource? CoupleSound => WishingTreeGO?.Get<SoundSource>();

    /// <summary>Opens the window where the player writes a vow for the ceremony.</summary>
    public void StartBecomeCouple()
    {
        var park = ParkDataManager.Instance;
        if (park.BecomeCoupleState is not { } state) return;
        var otherUid = DataManager.Instance.uid == state.InviteeUid ? state.InviterUid : state.InviteeUid;
        GameService.Instance.GetCoupleDetailInfo(
            otherUid, state.PayUid,
            detail =>
            {
                // The ceremony may have been cancelled before the server answered.
                if (!park.CurrentInBecomeCouple) return;
                park.CoupleLevelDetail = detail;
                UIManager.Instance.OpenPopWindow(UIDef.UICpComfirm, args: detail);
            },
            (_, _) => GameService.Instance.ExitBecomeCouple());
    }

    public void OnBecomeCoupleEvent(Event.Types.BecomeCoupleParam? param)
    {
        Player? player1 = null, player2 = null;
        var (name1, name2) = ("", "");
        if (param?.CpUids is [var uid1, var uid2])
        {
            if (!TryRecordCeremony(uid1, uid2)) return;
            (player1, player2) = (GameManager.Instance.GetPlayer(uid1), GameManager.Instance.GetPlayer(uid2));
            (name1, name2) = (GetPlayerName(player1, uid1), GetPlayerName(player2, uid2));
        }
        var duration = UsualCeremonyTime;
        if (FindCeremonyRow() is { } gift)
        {
            ToastTextQueue.ToastText($"{name1} 和 {name2} 完成CP晋级！让我们为他们献上祝福吧！", gift.NoticeTime, ToastTextQueue.TYPE.GIFT);
            duration = gift.RunTime;
        }
        BecomeCoupleFlow(player1, player2, duration);
    }

    /// <summary>
    /// Records when a ceremony takes place. Returns false if it shouldn't be shown, because it is too soon after another.
    /// </summary>
    private bool TryRecordCeremony(params long[] uids)
    {
        var now = World.Current.Time.RealNow;
        var isRepeated = uids.Any(uid => ceremonyTimes.TryGetValue(uid, out var lastTime) && now - lastTime < CeremonyInterval);
        if (isRepeated && !uids.Contains(DataManager.Instance.uid)) return false;
        foreach (var uid in uids) ceremonyTimes[uid] = now;
        return true;
    }

    /// <summary>
    /// Starts a ceremony with music and hearts. If another ceremony is in progress, only the player's own one can replace it.
    /// </summary>
    /// <param name="flowDuration">The duration in milliseconds.</param>
    public void BecomeCoupleFlow(Player? player1, Player? player2, int flowDuration)
    {
        if (WishingTreeGO is not { } tree) return;
        var isOwn = player1 is { isSelf: true } || player2 is { isSelf: true };
        if (ceremony is { } running)
        {
            if (!isOwn) return;
            running.End();
        }
        PlayCoupleSong();
        CoupleEffect?.Play(flowDuration / 1000f);
        var newCeremony = new CoupleCeremony(
            tree.Transform.Position, GameManager.Instance.mainUI?.GetInteractiveTip(tree), player1, player2);
        ceremony = player1 is null && player2 is null ? null : newCeremony;
        if (isOwn)
        {
            CameraController.Instance?.SetCameraCpView(newCeremony);
            TimerScheduler.Instance.DelayCall(PhotoDelay, () =>
            {
                if (ceremony == newCeremony) TakeCpPhoto();
            });
        }
        TimerScheduler.Instance.DelayCall(flowDuration, () =>
        {
            newCeremony.End();
            if (ceremony == newCeremony) ceremony = null;
        });
    }

    /// <summary>Ends the ceremony if one of the two partners has left the scene.</summary>
    private void EndCeremonyIfPartnerLeft(List<Player> leavingPlayers)
    {
        if (ceremony is not { } running || leavingPlayers.Find(running.Includes) is not { } partner) return;
        if (running.IsOwn) partner.ShowLeftMessage();
        running.End();
        ceremony = null;
        CoupleSound?.Stop();
    }

    /// <summary>A debug command that shows a ceremony between the player and a test character.</summary>
    public void TestBecomeCoupleFlow()
    {
        if (GameManager.Instance.GetPlayer(TestPartner) is { } partner)
            BecomeCoupleFlow(GameManager.Instance.selfPlayer, partner, UsualCeremonyTime);
    }

    /// <summary>Returns the row of the gift table that sets how long a ceremony and its announcement last.</summary>
    internal static TableGift? FindCeremonyRow() =>
        TableManager.Instance.GetGiftByID(
            TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.BecomeCoupleGiftID ?? UsualCeremonyGift);

    private static string GetPlayerName(Player? player, long uid) => player?.playerData.nick_name ?? uid.ToString();

    private void PlayCoupleSong()
    {
        if (CoupleSound is not { } song) return;
        song.Play();
        if (song.Get<CoupleSongAudio>() is null) song.Object.Add<CoupleSongAudio>();
        TimerScheduler.Instance.StopTimer(songTimer);
        songTimer = TimerScheduler.Instance.DelayCall(SongTime, () =>
        {
            if (song.IsAlive()) song.Stop();
        });
    }
}
