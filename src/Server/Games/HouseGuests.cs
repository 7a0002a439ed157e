using DefProto;
using Phase = DefProto.HouseGame.Types.Phase;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Server;

/// <summary>Players in a mini-game's lobby ask others in, from the park or from another lobby.</summary>
public sealed class HouseGuests(ParkServer server) : Feature(server)
{
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(2);
    private static readonly Refusal Away = new("OBE-030", "the player can't come now");
    private static readonly Refusal Full = new("OBE-100003", "slot is full", "这里已经坐满了");

    /// <summary>By the guest's uid: the lobby to which they are on their way.</summary>
    private readonly Dictionary<long, House> expected = [];

    private Questions Questions => Server.Get<Questions>();

    /// <summary>
    /// Everybody who is not blocked, and the player's friends among those who live here; those who can't come now with what they do.
    /// </summary>
    [Route("house.guest.list")]
    public SCHouseGuestList List(Player player, CSHouseGuestList request)
    {
        var blocked = Server.Get<Company>().BlockedWith(player);
        var own = Server.Get<Houses>().Find(player);
        var reply = new SCHouseGuestList();
        var others = Server.Players.Concat(Server.Get<Residents>().All.Where(resident => Knows(player, resident)))
            .Where(other => other != player && !blocked.Contains(other.Uid));
        foreach (var other in others.OrderByDescending(other => IsFree(other, player)))
        {
            var house = other is Resident ? Server.Get<Houses>().FindSeated(other) : Server.Get<Houses>().Find(other);
            if (house is not null && house == own) continue;
            reply.Guests.Add(House.Describe(other));
            if (IsAsked(player, other)) reply.Asked.Add(other.Uid);
            if (!IsFree(other, player)) reply.Busy[other.Uid] = (long)(house?.Game.Kind ?? 0);
        }
        return reply;
    }

    [Route("house.guest.invite")]
    public Answer<SCHouseGuestInvite> Invite(Player player, CSHouseGuestInvite request)
    {
        var refusal = Call(player, request.PlayerUid);
        return refusal is null || refusal == Away ? new SCHouseGuestInvite { IsInvited = refusal is null } : refusal;
    }

    /// <summary>Asks somebody into the player's lobby.</summary>
    /// <returns>Why nobody is asked; none when they are, or were before.</returns>
    internal Refusal? Call(Player player, long uid)
    {
        if (Server.Get<Houses>().Find(player) is not { } house || Server.Get<Company>().FindAnyone(uid) is not { } guest || guest == player)
            return Away;
        if (guest is Resident friend) return !Knows(player, friend) || !IsFree(friend, player) ? Away : house.Seat(friend) ? null : Full;
        // They have said yes already.
        if (expected.GetValueOrDefault(guest.Uid) == house) return null;
        if (!IsFree(guest, player)) return Away;
        // One question at a time is enough.
        if (IsAsked(player, guest)) return null;
        var call = new LobbyInvitation(player, guest, house.Game);
        if (Questions.Ask(call, SceneInvitation.LongestAbsence) is { } refusal) return refusal;
        Server.Clock.After(Patience, () =>
        {
            if (Questions.Has<LobbyInvitation>(asked => asked == call)) call.GiveUp();
        });
        guest.Push("room.user.scene_invite_push", new SCUserSceneInvite
        {
            InviterUid = player.Uid,
            InviterName = player.Name,
            InviteeUid = guest.Uid,
            Scene = new DefProto.Scene { SceneType = "house", Id = (long)house.Game.Kind },
            IsOnline = true,
        });
        return null;
    }

    /// <summary>Whoever says yes learns whether there is still a place, before they set out.</summary>
    [Route("house.guest.answer")]
    public SCHouseGuestAnswer Answer(Player player, CSHouseGuestAnswer request)
    {
        var asked = Questions.Find<LobbyInvitation>(
            invitation => invitation.To == player && invitation.From.Uid == request.InviterUid);
        if (!request.IsAgree)
        {
            if (asked is null) return new SCHouseGuestAnswer();
            if (request.Watches) Questions.Refuse(asked);
            else
            {
                Questions.PutOff(asked);
                asked.PutOff();
            }
            return new SCHouseGuestAnswer();
        }
        if (asked is null) return new SCHouseGuestAnswer { Place = Place.Gone };
        var house = HouseOf(asked.From);
        var place = FindPlace(asked, house, request.Watches);
        if (place is Place.Watch or Place.Full && Server.Get<Houses>().Part(asked.From, player) is { } table)
            (place, house) = (Place.Free, table);
        // Until they have said whether they would watch, the question stands.
        if (place is Place.Watch or Place.WatchRound) return new SCHouseGuestAnswer { Place = place };
        Questions.Take<LobbyInvitation>(question => question == asked);
        if (place == Place.Free)
        {
            expected[player.Uid] = house!;
            house!.Party.Bring(asked.From, player);
            // Whoever has not found the way by then isn't waited for.
            Server.Clock.After(Patience, () =>
            {
                if (expected.GetValueOrDefault(player.Uid) == house) expected.Remove(player.Uid);
            });
            // Two who have asked each other would change places.
            Questions.Settle(asked);
            Questions.Follow(asked, other => HouseOf(other.From) == house);
        }
        return new SCHouseGuestAnswer { Place = place };
    }

    public override void OnLogout(Player player) => expected.Remove(player.Uid);

    /// <summary>The player has said yes to a friend, and is on the way.</summary>
    internal bool IsExpected(Player player) => expected.ContainsKey(player.Uid);

    /// <summary>The lobby of that game to which a player was asked. If somebody was quicker, they watch.</summary>
    internal House? FindHost(Player player, MiniGame game)
    {
        // Who opens the game to which a friend has just called them has said yes.
        if (!IsExpected(player)
            && Questions.Find<LobbyInvitation>(call => call.To == player && call.Game == game && !call.IsLate) is { } call)
            Answer(player, new CSHouseGuestAnswer { InviterUid = call.From.Uid, IsAgree = true });
        return expected.Remove(player.Uid, out var house)
            && house.Game == game
            && house.Members.Count > 0
            && (house.Phase == Phase.Ready || game.CanBeWatched)
            ? house
            : null;
    }

    /// <summary>How many others have been called into a lobby, or are on their way there: a seat is kept for each.</summary>
    internal int CountCalled(House house, Player except) =>
        Questions.All<LobbyInvitation>().Where(call => !call.IsLate && HouseOf(call.From) == house).Select(call => call.To.Uid)
            .Concat(expected.Where(guest => guest.Value == house).Select(guest => guest.Key))
            .Distinct().Count(uid => uid != except.Uid);

    /// <summary>What is left for a guest in the lobby of whoever has asked them.</summary>
    private Place FindPlace(LobbyInvitation asked, House? house, bool watches)
    {
        if (house is null || house.Game != asked.Game) return Place.Gone;
        if (house.Phase != Phase.Ready) return !house.Game.CanBeWatched ? Place.Playing : watches ? Place.Free : Place.WatchRound;
        var others = expected.Count(guest => guest.Value == house && guest.Key != asked.To.Uid);
        if (house.Places > others || Server.Get<Houses>().WereTogether(asked.From, asked.To)) return Place.Free;
        if (!house.Game.CanBeWatched) return Place.Full;
        return watches ? Place.Free : Place.Watch;
    }

    /// <summary>Who asks may themselves be on their way to another friend.</summary>
    private House? HouseOf(Player player) => expected.GetValueOrDefault(player.Uid) ?? Server.Get<Houses>().Find(player);

    private bool IsAsked(Player player, Player guest) =>
        Questions.Has<LobbyInvitation>(asked => asked.From == player && asked.To == guest && asked is { IsLate: false, IsPutOff: false });

    private bool Knows(Player player, Resident resident) =>
        Server.Get<Friends>().AreFriends(player.Uid, resident.Uid) || Server.Get<Couples>().FindPartner(player.Uid)?.Uid == resident.Uid;

    /// <summary>Whoever walks in the park can come, and whoever sits in a lobby or looks at a result; others play already.</summary>
    private bool IsFree(Player player, Player host) =>
        player is Resident resident ? Server.Get<Residents>().HasTime(resident, host)
        : Server.Get<Houses>().Find(player) is { } house ? house.Phase is Phase.Ready or Phase.Settlement
        : player.Scene is { IsPublic: true };
}
