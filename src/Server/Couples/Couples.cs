using DefProto;
using Tables;
using Couple = DefProto.Player.Types.Couple;
using State = DefProto.SCCouplePush.Types.State;

namespace Server;

/// <summary>
/// Keeps track of couples, and runs the ceremony that makes two players a couple. Both write a vow, and one of them pays.
/// </summary>
public sealed class Couples(ParkServer server) : Ride(server, FacilityType.TbecomeCouple)
{
    private const int Id = 15001;
    private const int MaxVowLength = 100;
    private const int DefaultGift = 200000;

    /// <summary>
    /// When only this many residents of the park are left without a partner, strangers can't become a couple with them. Otherwise, guests
    /// could take all of them for ever.
    /// </summary>
    private const int ResidentsForFriends = 8;
    private const string Tip = "写下你的宣言，等对方也写好，你们就是CP啦！";

    private static readonly Refusal NoCeremony = new("OBE-070", "there is no such ceremony");
    private static readonly Refusal AlreadyCoupled = new("OBE-071", "你们当中有人已经有CP啦");
    private static readonly Refusal NotYet = new("OBE-071", "TA还想再认识认识你");
    private static readonly Refusal NoVow = new("OBE-072", "a vow has between 1 and 100 letters");
    private static readonly Refusal NotHere = new("OBE-103", "player is not in scene");

    private static readonly string[] SampleVows =
    [
        "往后的每一趟摩天轮，都想和你一起坐。", "你负责发光，我负责给你撑伞。", "晴天一起散步，雨天一起听歌。", "把最后一口棉花糖留给你。",
        "不管排多长的队，有你在就不觉得久。", "愿我们的故事，比烟花更长。", "从今天起，你的快乐归我管。", "星星很多，我只认得你这一颗。",
    ];

    private int? lastVow;

    [Route("room.couple.info")]
    public SCPlayerCoupleInfo GetPartnerInfo(Player player, CSPlayerCoupleInfo request) =>
        new() { PlayerCouple = FindPartner(request.Uid, reader: player) ?? new Couple() };

    /// <summary>The gift with the fireworks that everyone sees after a ceremony. It isn't for sale.</summary>
    internal TableGift? CeremonyGift => Server.Tables.Get<TableGift>()?.Find(
        Server.Tables.Get<TableGlobalConfig>()?.Rows.FirstOrDefault()?.BecomeCoupleGiftID ?? DefaultGift);

    /// <summary>Returns what players need to know before a ceremony, such as its price.</summary>
    [Route("room.couple.detail")]
    public Answer<SCCoupleLevelDetail> GetCeremonyDetails(Player player, Scene scene, CSCoupleLevelDetail request)
    {
        if (scene.Find(request.TargetUid) is not { } target || target == player) return NotHere;
        if (FindPartner(player.Uid) is not null) return AlreadyCoupled;
        var vow = FindCeremony(scene, player) is { } ceremony && ceremony.GetOtherPlayer(player) == target
            ? ceremony.Vows.GetValueOrDefault(player)
            : null;
        return new SCCoupleLevelDetail
        {
            TargetUid = target.Uid,
            AntiCpText = Tip,
            Price = request.PayerUid == 0 || request.PayerUid == player.Uid ? CeremonyPrice : 0,
            HasMySwearWords = vow is not null,
            MySwearWords = vow ?? "",
            TargetHasCouple = FindPartner(target.Uid) is not null,
        };
    }

    [Route("room.couple.randomSwear")]
    public SCCoupleRandomSwear SuggestVow(Player player, CSCoupleRandomSwear request) => new() { Swear = PickSampleVow() };

    /// <summary>Accepts the vow that a player has written. Players can't change it later.</summary>
    [Route("room.couple.become", RequiresDisk = true)]
    public Answer<SCBecomeCouple> SubmitVow(Player player, Scene scene, CSBecomeCouple request)
    {
        // Players who block the other one after writing their vow have changed their mind.
        if (FindCeremony(scene, player) is not { } ceremony
            || ceremony.GetOtherPlayer(player).Uid != request.TargetUid
            || Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player).Contains(request.TargetUid))
            return NoCeremony;
        var vow = TextFilter.Clean(request.MySwear, keepLineBreaks: true);
        if (vow.Length is 0 or > MaxVowLength) return NoVow;
        if (TextFilter.ContainsForbiddenWord(vow)) return Chat.Forbidden;
        SubmitVow(scene, ceremony, player, vow);
        return new SCBecomeCouple();
    }

    /// <summary>Invites a player's partner to the player's scene. If the partner is a resident, their answer appears at once.</summary>
    [Route("game.fennik.invite")]
    public SCCoupleInvite InvitePartnerToScene(Player player, CSCoupleInvite request)
    {
        if (FindPartner(player.Uid) is not { } known || Server.Get<PlayerInteractions>().FindPlayerOrResident(known.Uid) is not { } partner)
            return new SCCoupleInvite();
        if (partner is Resident resident)
            Notices.ShowToast(player, $"{resident.Name}：{Server.Get<ResidentRideInvitations>().AnswerRequest(player, resident)}");
        else if (player.Scene is { } scene && partner.Scene != scene)
        {
            Server.Get<PlayerInteractions>().InviteToScene(player, partner, new SCUserSceneInvite
            {
                InviterUid = player.Uid,
                InviterName = player.Name,
                InviteeUid = partner.Uid,
                Scene = new DefProto.Scene { Id = scene.Uid, SceneType = scene.Type },
            });
        }
        return new SCCoupleInvite { IsOnline = true };
    }

    /// <summary>Separates a couple at the request of either partner.</summary>
    [Route("host.couple.dismiss", RequiresDisk = true)]
    public SCCoupleDismiss BreakUp(Player player, CSCoupleDismiss request)
    {
        // The other partner may have ended the relationship a moment earlier.
        if (FindPartner(player.Uid) is not { } partner) return new SCCoupleDismiss();
        foreach (var uid in (long[])[player.Uid, partner.Uid])
        {
            Server.Accounts.Save(uid, "couple", new Couple());
            if (Server.Find(uid) is not { } member) continue;
            member.Push("user.couple.dismiss_push", new SCCoupleDismissPush());
            Server.Get<DogHomes>().PushHome(member);
        }
        Server.Get<Notices>().ShowOrSaveMessage(partner.Uid, $"{player.Name}和你分开了。福袋清空了，狗狗会留在你们共同的家里。");
        return new SCCoupleDismiss();
    }

    public override void AddDetails(Player player, SCLogin login)
    {
        if (FindPartner(player.Uid) is not { } partner) return;
        (login.CpUid, login.CpAccount, login.CpName, login.CpAvatar) = (partner.Uid, partner.Account, partner.NickName, partner.Avatar);
        login.CpSex = partner.IsMale ? UserSex.UsMale : UserSex.UsFemale;
    }

    /// <summary>Tells the player's partner that the player has logged in.</summary>
    public override void OnLogin(Player player) => SendProfileToPartner(player);

    /// <summary>Sends a player's current name and avatar to their partner.</summary>
    internal void SendProfileToPartner(Player player)
    {
        if (FindPartner(player.Uid) is not { } partner || FindPartner(partner.Uid) is not { } self) return;
        Server.Find(partner.Uid)?.Push("login.couple.login", new SCCoupleLogin
        {
            CpUid = self.Uid,
            CpAccount = self.Account,
            CpName = self.NickName,
            CpSex = self.IsMale ? UserSex.UsMale : UserSex.UsFemale,
            CpAvatar = self.Avatar,
            Version = self.Version,
        });
    }

    public override bool Exists(Scene scene, int id) => id == Id;

    public override bool IsUsedBy(Scene scene, Player player) => FindCeremony(scene, player) is not null;

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) => riderCount == 2 ? null : NoCeremony;

    /// <summary>Refuses players who already have a partner. The client checks this, too, but its information may be out of date.</summary>
    public override Refusal? CheckPair(Player inviter, Player invitee)
    {
        if (IsAnyPlayerInCouple([inviter, invitee])) return AlreadyCoupled;
        return invitee is Resident && inviter.IsStranger
            && Server.Get<Residents>().All.Count(IsFree) <= ResidentsForFriends
            ? NotYet : null;

        bool IsFree(Resident resident) =>
            resident.HomeSceneType == "park" && ResidentFriends.IsResident(resident.Uid) && FindPartner(resident.Uid) is null;
    }

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var ceremony = new Ceremony(riders[0], riders[1], request.PayerUid == riders[1].Uid ? riders[1] : riders[0]);
        scene.Get<Ceremonies>().All.Add(ceremony);
        // Send this state only to the couple. Other clients would show the ceremony as if it were their own player's.
        var state = new BecomeCoupleState
        {
            PayUid = ceremony.Payer.Uid,
            InviterUid = ceremony.Inviter.Uid,
            InviteeUid = ceremony.Invitee.Uid
        };
        foreach (var one in ceremony.Pair) one.Push("room.facility.state_push", new SCFacilityStatePush { BecomeCouple = state });
        foreach (var resident in ceremony.Pair.OfType<Resident>())
            Server.Clock.RunAfter(TimeSpan.FromSeconds(5 + Server.Random.Next(5)), () =>
            {
                if (FindCeremony(scene, resident) == ceremony) SubmitVow(scene, ceremony, resident, PickSampleVow());
            });
        return new SCFacilityStart { ChannelUid = voiceRoomUid };
    }

    /// <summary>Ends the ceremony if one of the two players leaves before both have written a vow. The other player is told why.</summary>
    public override void RemovePlayer(Scene scene, Player player)
    {
        if (FindCeremony(scene, player) is { } ceremony)
            EndCeremony(scene, ceremony, new SCCouplePush { State = State.Failed, Reason = $"{player.Name}离开了" }, leaver: player);
    }

    internal override IEnumerable<Player> GetFellowPlayers(Player player) =>
        player.Scene is { } scene ? FindCeremony(scene, player)?.Pair ?? [] : [];

    /// <summary>Adds nothing, because a ceremony is only shown to its two players.</summary>
    public override void AddStates(Scene scene, SCFacilityStatePush states) { }

    /// <summary>Starting the ceremony is free. The price is due when both players have written their vows.</summary>
    public override int GetPrice(bool isPair) => 0;

    private static Ceremony? FindCeremony(Scene scene, Player player) =>
        scene.Get<Ceremonies>().All.Find(ceremony => ceremony.Pair.Contains(player));

    private static void EndCeremony(Scene scene, Ceremony ceremony, SCCouplePush result, Player? leaver = null)
    {
        scene.Get<Ceremonies>().All.Remove(ceremony);
        result.Uids.Add(ceremony.Pair.Select(member => member.Uid));
        foreach (var member in ceremony.Pair)
            member.Push("room.couple.become_push", member == leaver ? new SCCouplePush { State = State.Cancel } : result);
    }

    private int CeremonyPrice => base.GetPrice(isPair: true);

    /// <summary>Returns a different sample vow each time, so that the two players don't get the same one.</summary>
    private string PickSampleVow()
    {
        lastVow = ((lastVow ?? Server.Random.Next(SampleVows.Length)) + 1) % SampleVows.Length;
        return SampleVows[lastVow.Value];
    }

    private void SubmitVow(Scene scene, Ceremony ceremony, Player player, string vow)
    {
        if (!ceremony.Vows.TryAdd(player, vow) || ceremony.Vows.Count < 2) return;
        // Others may have become couples since the ceremony began.
        if (CheckPair(ceremony.Inviter, ceremony.Invitee) is { } refusal)
        {
            EndCeremony(scene, ceremony, new SCCouplePush { State = State.Failed, Reason = refusal.Reason ?? refusal.Message });
            return;
        }
        // Ceremonies that a resident pays for are free.
        if (ceremony.Payer is not Resident)
        {
            if (!Server.Get<Wallet>().TakePayment(ceremony.Payer, CeremonyPrice))
            {
                EndCeremony(
                    scene, ceremony,
                    new SCCouplePush { State = State.Failed, Reason = $"{ceremony.Payer.Name}的金币及礼物币不足" });
                return;
            }
            Server.Get<Wallet>().PushBelongings(ceremony.Payer);
        }
        var result = new SCCouplePush { State = State.Success };
        foreach (var one in ceremony.Pair)
        {
            Server.Accounts.Save(one.Uid, "couple", CreatePartnerRecord(ceremony.GetOtherPlayer(one).Account));
            result.Infos.Add(
                new SCCouplePush.Types.Info
                {
                    Uid = one.Uid,
                    Sex = one.Account.User.Sex,
                    Account = one.Account.Name,
                    SwearWords = ceremony.Vows[one]
                });
        }
        EndCeremony(scene, ceremony, result);
        Server.Get<LuckyBags>().ResetForNewCouple(ceremony.Inviter, ceremony.Invitee);
        Server.Get<WishingTree>().ResetForNewCouple(ceremony.Pair);
        // If the two players were a couple before, show them the dog that they adopted at that time.
        foreach (var one in ceremony.Pair.Where(one => one is not Resident)) Server.Get<DogHomes>().PushHome(one);
        scene.AddEvent(new Event
        {
            TypeId = Event.Types.EventType.BecomeCouple,
            BecomeCoupleParam = new Event.Types.BecomeCoupleParam { CpUids = { ceremony.Inviter.Uid, ceremony.Invitee.Uid } },
        });
        // Residents watch the fireworks to the end.
        foreach (var resident in ceremony.Pair.OfType<Resident>())
            resident.Occupation = new TimedOccupation(Server.Clock, TimeSpan.FromMilliseconds(CeremonyGift?.RunTime ?? 0), "看烟花");
    }

    private bool IsAnyPlayerInCouple(Player[] players) => players.Any(one => FindPartner(one.Uid) is not null);

    /// <summary>Returns a player's partner with their current name and avatar, or null.</summary>
    public Couple? FindPartner(long uid)
    {
        if (Server.Accounts.Load<Couple>(uid, "couple") is not { Uid: > 0 } saved) return null;
        return Server.Accounts.FindAccount(saved.Uid) is { } account ? CreatePartnerRecord(account) : saved;
    }

    /// <summary>Returns someone's partner, or null. Names that should be hidden from the reader are left out.</summary>
    internal Couple? FindPartner(long uid, Player reader) => FindPartner(uid) is not { } partner ? null
        : uid == reader.Uid || Server.Get<Admission>().GetAuthorFilter(reader.Uid)([uid, partner.Uid]) ? partner
        : new Couple { Uid = partner.Uid, Account = partner.Account, NickName = "秘密" };

    private static Couple CreatePartnerRecord(Account account) => new()
    {
        Uid = account.Uid,
        NickName = account.User.NickName,
        Avatar = account.User.Roles.FirstOrDefault()?.Avatar ?? 0,
        IsMale = account.User.Sex == UserSex.UsMale,
        Account = account.Name,
    };

    private sealed class Ceremonies
    {
        public List<Ceremony> All { get; } = [];
    }
}
