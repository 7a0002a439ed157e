using DefProto;
using Tables;
using Couple = DefProto.Player.Types.Couple;
using State = DefProto.SCCouplePush.Types.State;

namespace Server;

/// <summary>
/// Who is whose partner, and the ceremony that makes two players a couple. They enter it as they enter a ride; both write a
/// vow, one pays, and the whole park hears of it.
/// </summary>
public sealed class Couples(ParkServer server) : Ride(server, FacilityType.TbecomeCouple)
{
    private const int Id = 15001;
    private const int LongestVow = 100;
    private const int UsualGift = 200000;
    private const string Tip = "写下你的宣言，等对方也写好，你们就是CP啦！";

    private static readonly Refusal NoCeremony = new("OBE-070", "there is no such ceremony");
    private static readonly Refusal AlreadyCoupled = new("OBE-071", "你们当中有人已经有CP啦");
    private static readonly Refusal NoVow = new("OBE-072", "a vow has between 1 and 100 letters");
    private static readonly Refusal NotHere = new("OBE-103", "player is not in scene");

    private static readonly string[] SomeVows =
    [
        "往后的每一趟摩天轮，都想和你一起坐。", "你负责发光，我负责给你撑伞。", "晴天一起散步，雨天一起听歌。", "把最后一口棉花糖留给你。",
        "不管排多长的队，有你在就不觉得久。", "愿我们的故事，比烟花更长。", "从今天起，你的快乐归我管。", "星星很多，我只认得你这一颗。",
    ];

    private int? lastVow;

    [Route("room.couple.info")]
    public SCPlayerCoupleInfo Info(Player player, CSPlayerCoupleInfo request) =>
        new() { PlayerCouple = FindPartner(request.Uid) ?? new Couple() };

    /// <summary>What it takes to become the partner of somebody.</summary>
    [Route("room.couple.detail")]
    public Answer<SCCoupleLevelDetail> Detail(Player player, Scene scene, CSCoupleLevelDetail request)
    {
        if (scene.Find(request.TargetUid) is not { } target || target == player) return NotHere;
        if (FindPartner(player.Uid) is not null) return AlreadyCoupled;
        var vow = Find(scene, player) is { } ceremony && ceremony.PartnerOf(player) == target
            ? ceremony.Vows.GetValueOrDefault(player)
            : null;
        return new SCCoupleLevelDetail
        {
            TargetUid = target.Uid,
            AntiCpText = Tip,
            Price = request.PayerUid == 0 || request.PayerUid == player.Uid ? Cost : 0,
            HasMySwearWords = vow is not null,
            MySwearWords = vow ?? "",
            TargetHasCouple = FindPartner(target.Uid) is not null,
        };
    }

    [Route("room.couple.randomSwear")]
    public SCCoupleRandomSwear SuggestVow(Player player, CSCoupleRandomSwear request) => new() { Swear = PickVow() };

    /// <summary>One of the two has written their vow. It may come again; only the first counts.</summary>
    [Route("room.couple.become", RequiresDisk = true)]
    public Answer<SCBecomeCouple> Vow(Player player, Scene scene, CSBecomeCouple request)
    {
        if (Find(scene, player) is not { } ceremony || ceremony.PartnerOf(player).Uid != request.TargetUid) return NoCeremony;
        var vow = TextFilter.Clean(request.MySwear, hasLines: true);
        if (vow.Length is 0 or > LongestVow) return NoVow;
        if (TextFilter.IsForbidden(vow)) return Chat.Forbidden;
        if (HasPartner(ceremony.Pair)) return AlreadyCoupled;
        Vow(scene, ceremony, player, vow);
        return new SCBecomeCouple();
    }

    /// <summary>Calls the player's partner to where the player is. Residents come by themselves.</summary>
    [Route("game.fennik.invite")]
    public SCCoupleInvite Call(Player player, CSCoupleInvite request)
    {
        if (FindPartner(player.Uid) is not { } known || Server.Get<PlayerInteractions>().FindPlayerOrResident(known.Uid) is not { } partner)
            return new SCCoupleInvite();
        if (partner is Resident resident)
            Notices.ShowToast(player, $"{resident.Name}：{Server.Get<ResidentRideInvitations>().AnswerRequest(player, resident)}");
        else if (player.Scene is { } scene && partner.Scene != scene)
        {
            Server.Get<PlayerInteractions>().Call(player, partner, new SCUserSceneInvite
            {
                InviterUid = player.Uid,
                InviterName = player.Name,
                InviteeUid = partner.Uid,
                Scene = new DefProto.Scene { Id = scene.Uid, SceneType = scene.Type },
            });
        }
        return new SCCoupleInvite { IsOnline = true };
    }

    /// <summary>A host app would decide on it; without one, either of the two does.</summary>
    [Route("host.couple.dismiss", RequiresDisk = true)]
    public SCCoupleDismiss Part(Player player, CSCoupleDismiss request)
    {
        // The other one has been quicker.
        if (FindPartner(player.Uid) is not { } partner) return new SCCoupleDismiss();
        foreach (var uid in (long[])[player.Uid, partner.Uid])
        {
            Server.Accounts.Save(uid, "couple", new Couple());
            if (Server.Find(uid) is not { } one) continue;
            one.Push("user.couple.dismiss_push", new SCCoupleDismissPush());
            Server.Get<DogHomes>().Show(one);
        }
        Server.Get<Notices>().Tell(partner.Uid, $"{player.Name}和你分开了。福袋清空了，狗狗会留在你们共同的家里。");
        return new SCCoupleDismiss();
    }

    public override void Describe(Player player, SCLogin login)
    {
        if (FindPartner(player.Uid) is not { } partner) return;
        (login.CpUid, login.CpAccount, login.CpName, login.CpAvatar) = (partner.Uid, partner.Account, partner.NickName, partner.Avatar);
        login.CpSex = partner.IsMale ? UserSex.UsMale : UserSex.UsFemale;
    }

    /// <summary>Whoever logs in learns of their partner from the reply; the partner learns of them now.</summary>
    public override void OnLogin(Player player) => Introduce(player);

    /// <summary>Tells a player's partner who the player is now.</summary>
    internal void Introduce(Player player)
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

    public override bool Has(Scene scene, int id) => id == Id;

    public override bool Holds(Scene scene, Player player) => Find(scene, player) is not null;

    /// <summary>Nobody vows alone.</summary>
    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) => riders == 2 ? null : NoCeremony;

    /// <summary>Either may have found somebody else since the player has looked.</summary>
    public override Refusal? RefusePair(Player inviter, Player guest) => HasPartner([inviter, guest]) ? AlreadyCoupled : null;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var ceremony = new Ceremony(riders[0], riders[1], request.PayerUid == riders[1].Uid ? riders[1] : riders[0]);
        scene.Get<Ceremonies>().All.Add(ceremony);
        // Whoever hears of a ceremony takes it for their own.
        var state = new BecomeCoupleState
        {
            PayUid = ceremony.Payer.Uid,
            InviterUid = ceremony.Inviter.Uid,
            InviteeUid = ceremony.Invitee.Uid
        };
        foreach (var one in ceremony.Pair) one.Push("room.facility.state_push", new SCFacilityStatePush { BecomeCouple = state });
        foreach (var resident in ceremony.Pair.OfType<Resident>())
            Server.Clock.After(TimeSpan.FromSeconds(5 + Server.Random.Next(5)), () =>
            {
                if (Find(scene, resident) == ceremony) Vow(scene, ceremony, resident, PickVow());
            });
        return new SCFacilityStart { ChannelUid = channel };
    }

    /// <summary>One of the two goes away before both have vowed. The other reads why their window has closed.</summary>
    public override void Leave(Scene scene, Player player)
    {
        if (Find(scene, player) is { } ceremony)
            End(scene, ceremony, new SCCouplePush { State = State.Failed, Reason = $"{player.Name}离开了" }, leaver: player);
    }

    internal override IEnumerable<Player> MatesOf(Player player) => player.Scene is { } scene ? Find(scene, player)?.Pair ?? [] : [];

    /// <summary>A ceremony concerns nobody but the two.</summary>
    public override void Describe(Scene scene, SCFacilityStatePush states) { }

    /// <summary>Nothing to get in: the price is due when both have vowed.</summary>
    public override int Price(bool isPair) => 0;

    private static Ceremony? Find(Scene scene, Player player) =>
        scene.Get<Ceremonies>().All.Find(ceremony => ceremony.Pair.Contains(player));

    private static void End(Scene scene, Ceremony ceremony, SCCouplePush result, Player? leaver = null)
    {
        scene.Get<Ceremonies>().All.Remove(ceremony);
        result.Uids.Add(ceremony.Pair.Select(one => one.Uid));
        foreach (var one in ceremony.Pair)
            one.Push("room.couple.become_push", one == leaver ? new SCCouplePush { State = State.Cancel } : result);
    }

    private int Cost => base.Price(isPair: true);

    /// <summary>One after the other: who asks for another gets another, and the two don't get the same.</summary>
    private string PickVow()
    {
        lastVow = ((lastVow ?? Server.Random.Next(SomeVows.Length)) + 1) % SomeVows.Length;
        return SomeVows[lastVow.Value];
    }

    private void Vow(Scene scene, Ceremony ceremony, Player player, string vow)
    {
        if (!ceremony.Vows.TryAdd(player, vow) || ceremony.Vows.Count < 2) return;
        // Residents have whatever they need.
        if (ceremony.Payer is not Resident)
        {
            if (!Server.Get<Wallet>().Take(ceremony.Payer, Cost))
            {
                End(
                    scene, ceremony,
                    new SCCouplePush { State = State.Failed, Reason = $"{ceremony.Payer.Name}的金币及礼物币不足" });
                return;
            }
            Server.Get<Wallet>().Show(ceremony.Payer);
        }
        var result = new SCCouplePush { State = State.Success };
        foreach (var one in ceremony.Pair)
        {
            Server.Accounts.Save(one.Uid, "couple", Describe(ceremony.PartnerOf(one).Account));
            result.Infos.Add(
                new SCCouplePush.Types.Info
                {
                    Uid = one.Uid,
                    Sex = one.Account.User.Sex,
                    Account = one.Account.Name,
                    SwearWords = ceremony.Vows[one]
                });
        }
        End(scene, ceremony, result);
        Server.Get<LuckyBags>().Begin(ceremony.Inviter, ceremony.Invitee);
        Server.Get<WishingTree>().Begin(ceremony.Pair);
        // Those who were a couple before have a dog already.
        foreach (var one in ceremony.Pair.Where(one => one is not Resident)) Server.Get<DogHomes>().Show(one);
        scene.Happen(new Event
        {
            TypeId = Event.Types.EventType.BecomeCouple,
            BecomeCoupleParam = new Event.Types.BecomeCoupleParam { CpUids = { ceremony.Inviter.Uid, ceremony.Invitee.Uid } },
        });
        // Residents stay for the fireworks.
        var gift = Server.Tables.Get<TableGift>()?.Find(
            Server.Tables.Get<TableGlobalConfig>()?.Rows.FirstOrDefault()?.BecomeCoupleGiftID ?? UsualGift);
        foreach (var resident in ceremony.Pair.OfType<Resident>())
            resident.Occupation = new TimedOccupation(Server.Clock, TimeSpan.FromMilliseconds(gift?.RunTime ?? 0), "看烟花");
    }

    private bool HasPartner(Player[] players) => players.Any(one => FindPartner(one.Uid) is not null);

    /// <summary>The partner of a player, as they are today.</summary>
    public Couple? FindPartner(long uid)
    {
        if (Server.Accounts.Load<Couple>(uid, "couple") is not { Uid: > 0 } kept) return null;
        return Server.Accounts.Find(kept.Uid) is { } account ? Describe(account) : kept;
    }

    private static Couple Describe(Account account) => new()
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
