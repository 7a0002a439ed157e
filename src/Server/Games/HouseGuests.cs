using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using Phase = DefProto.HouseGame.Types.Phase;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Server;

/// <summary>
/// Players in a mini-game's lobby ask others in, from the park or from another lobby. Here it is known who is wanted where: who has been
/// called, who comes, and who has said "not yet".
/// </summary>
public sealed class HouseGuests : Feature
{
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(2);

    /// <summary>So long others put off their next round for somebody who is called, or is about to be.</summary>
    private static readonly TimeSpan ThinkingTime = TimeSpan.FromSeconds(20);
    private static readonly Refusal Away = new("OBE-030", "the player can't come now");
    private static readonly Refusal Full = new("OBE-100003", "slot is full", "这里已经坐满了");

    /// <summary>By the guest's uid: the lobby to which they are on their way, who has called them there, and whether from beside them.</summary>
    private readonly Dictionary<long, (House House, Player Host, bool IsAlong)> expected = [];

    public HouseGuests(ParkServer server) : base(server) => server.Clock.Every(
        TimeSpan.FromSeconds(1), () => Questions.All<LobbyInvitation>().Where(call => call is { IsHeard: false, IsOpen: true }), Reach);

    private Questions Questions => Server.Get<Questions>();

    /// <summary>
    /// Everybody who is not blocked, and the player's friends among those who live here; those who can't come now with what they do. Who
    /// belongs to the player comes first.
    /// </summary>
    [Route("house.guest.list")]
    public SCHouseGuestList List(Player player, CSHouseGuestList request)
    {
        var blocked = Server.Get<Company>().BlockedWith(player);
        var own = Server.Get<Houses>().Find(player);
        var (ties, lasting) = (Server.Get<Ties>().TiesOf(player), Server.Get<Ties>().LastingTiesOf(player));
        var reply = new SCHouseGuestList();
        var others = Server.Players.Concat(Server.Get<Residents>().All.Where(resident => lasting(resident) > Tie.None))
            .Where(other => other != player && !blocked.Contains(other.Uid));
        foreach (var other in others.OrderByDescending(other => ties(other) > Tie.None).ThenByDescending(other => IsFree(other, player))
            .ThenByDescending(ties))
        {
            var house = other is Resident ? Server.Get<Houses>().FindSeated(other) : Server.Get<Houses>().Find(other);
            if (house is not null && house == own) continue;
            reply.Guests.Add(House.Describe(other));
            if (IsAsked(player, other)) reply.Asked.Add(other.Uid);
            if (!IsFree(other, player)) reply.Busy[other.Uid] = (long)(house?.Game.Kind ?? 0);
        }
        return reply;
    }

    /// <summary>Asks somebody into the player's lobby.</summary>
    [Route("house.guest.invite")]
    public Answer<SCHouseGuestInvite> Invite(Player player, CSHouseGuestInvite request)
    {
        var refusal = Call(player, request.PlayerUid);
        return refusal is null || refusal == Away ? new SCHouseGuestInvite { IsInvited = refusal is null } : refusal;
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
        // Of two who say yes to each other at once, the first one comes.
        if (asked is null)
        {
            var isComing = expected.GetValueOrDefault(request.InviterUid).Host == player;
            return new SCHouseGuestAnswer { Place = isComing ? Place.WithYou : Place.Gone };
        }
        var house = HouseOf(asked.From);
        var place = FindPlace(asked, house, request.Watches);
        if (place is Place.Watch or Place.Full && Server.Get<Houses>().Part(asked.From, player, isCalled: true) is { } table)
            (place, house) = (Place.Free, table);
        // Until they have said whether they would watch, the question stands; and whoever has gone on meanwhile asks them from there.
        if (place is Place.Watch or Place.WatchRound || (place == Place.Gone && !asked.IsHeard)) return new SCHouseGuestAnswer { Place = place };
        Questions.Take<LobbyInvitation>(question => question == asked);
        if (place == Place.Free)
        {
            expected[player.Uid] = (house!, asked.From, asked.IsAlong);
            // Whoever has not found the way by then isn't waited for.
            Server.Clock.After(Patience, () =>
            {
                if (expected.GetValueOrDefault(player.Uid).House == house) expected.Remove(player.Uid);
            });
            // Two who have asked each other would change places.
            Questions.Settle(asked);
            Questions.Follow(asked, other => HouseOf(other.From) == house);
        }
        return new SCHouseGuestAnswer { Place = place };
    }

    public override void OnLogout(Player player) => expected.Remove(player.Uid);

    /// <summary>Who has gone to the park after all takes nobody along to a game.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.IsPublic)
            Questions.End(question => question is LobbyInvitation { IsHeard: false } && question.From == player, Denial.TakenBack, player);
    }

    /// <summary>The player goes on to another game: those who are with them, or are about to come, will be asked along from there.</summary>
    internal void TakeAlong(Player player, House from, GameType to)
    {
        // Whoever follows a call asks nobody themselves.
        if (expected.ContainsKey(player.Uid) || Server.Get<Houses>().Find(to) is not { } game) return;
        var called = Questions.All<LobbyInvitation>()
            .Where(call => call.From == player && call is { IsHeard: true, IsOpen: true } && (call.IsAlong || IsWaiting(call)));
        var party = from.Members.Concat(Server.Get<Houses>().FindGoneAhead(from));
        foreach (var friend in party.Concat(called.Select(call => call.To)).Where(friend => friend != player).Distinct()
            .OrderByDescending(Server.Get<Ties>().TiesOf(player)).ToList())
            Ask(new LobbyInvitation(player, friend, game, Server.Clock.Now, isAlong: true));
    }

    /// <summary>Somebody to whom the player belongs has gone on to another game, and they have a moment to say whether they come.</summary>
    internal bool IsWanted(Player player) => Questions.Has<LobbyInvitation>(
        call => call.To == player && IsWaiting(call) && Server.Clock.Now - call.Since < ThinkingTime);

    /// <summary>The player has said that they come in a moment, and the friend still waits for them.</summary>
    internal bool IsAboutToCome(Player player) => Questions.Has<LobbyInvitation>(
        call => call.To == player && call is { IsPutOff: true, IsLate: false }
            && HouseOf(call.From) is { Phase: Phase.Ready } house && house.Game == call.Game);

    /// <summary>The player plays another round before they come: no seat is kept for them until then.</summary>
    internal void Stay(Player player)
    {
        foreach (var call in Questions.All<LobbyInvitation>().Where(call => call.To == player && call.IsPutOff)) call.GiveUp();
    }

    /// <summary>Whether each of the two waits for an invitee whom the other has not invited.</summary>
    internal bool HaveCalledOthers(Player one, Player other)
    {
        var (ones, others) = (FindCalled(one).ToList(), FindCalled(other).ToList());
        return ones.Except(others).Any() && others.Except(ones).Any();
    }

    /// <summary>The lobby of that game to which a player was asked. If somebody was quicker, they watch.</summary>
    /// <param name="isBack">Whether the player comes back to their party. They have not opened the game to follow an invitation then.</param>
    internal House? FindHost(Player player, MiniGame game, bool isBack)
    {
        if (!isBack && !expected.ContainsKey(player.Uid)) SayYes(player, game);
        if (!expected.Remove(player.Uid, out var way)
            || way.House.Game != game
            || way.House.Members.Count == 0
            || (way.House.Phase != Phase.Ready && !game.CanBeWatched))
            return null;
        return (way is { IsAlong: true, House.Places: 0 } ? Server.Get<Houses>().Part(way.Host, player) : null) ?? way.House;
    }

    /// <summary>Some have gone on to another table; whoever is on the way to them comes there.</summary>
    internal void Follow(House from, House to)
    {
        foreach (var (uid, way) in expected.ToList())
            if (way.House == from && to.Members.Contains(way.Host)) expected[uid] = way with { House = to };
    }

    /// <summary>How many others have been called into a lobby, or are on their way there: a seat is kept for each.</summary>
    internal int CountCalled(House house, Player except) =>
        Questions.All<LobbyInvitation>().Where(call => !call.IsLate && HouseOf(call.From) == house && HasSeat(call.From, house))
            .Select(call => call.To.Uid).Concat(FindComing(house))
            .Distinct().Count(uid => uid != except.Uid);

    /// <summary>Returns the invitees who have not answered a player yet.</summary>
    internal IEnumerable<Player> FindCalled(Player inviter) =>
        Questions.All<LobbyInvitation>().Where(call => call.From == inviter && call is { IsHeard: true, IsOpen: true }).Select(call => call.To);

    /// <summary>
    /// A player who opens a game accepts the invitation of a friend to it, and one that they have put off in the last two minutes. Strangers may
    /// invite as often as they like. If the round has begun, the player watches.
    /// </summary>
    private void SayYes(Player player, MiniGame game)
    {
        if (Questions.Find<LobbyInvitation>(
            call => call.To == player
                && call.Game == game
                && (call is { IsPutOff: true, IsLate: false }
                    || (call.IsPutOff || call.IsOpen) && Server.Get<Ties>().Between(call.To, call.From) >= Tie.Friends)
                && HouseOf(call.From) is { } house
                && Server.Get<Houses>().MayMeet(player, house)) is not { } call)
            return;
        // Whatever comes of it: who finds no place reads why.
        Server.Get<Ties>().Join(call.From.Uid, player.Uid, Tie.Called);
        var yes = new CSHouseGuestAnswer { InviterUid = call.From.Uid, IsAgree = true };
        if (Answer(player, yes).Place != Place.WatchRound) return;
        yes.Watches = true;
        Answer(player, yes);
    }

    /// <summary>Somebody to whom the player belongs waits for an answer.</summary>
    private bool IsWaiting(LobbyInvitation call) => call.IsOpen && Server.Get<Ties>().Between(call.To, call.From) > Tie.None;

    /// <returns>Why nobody is asked; none when they are, or were before.</returns>
    private Refusal? Call(Player player, long uid)
    {
        // Who only watches keeps no seats for others.
        if (Server.Get<Houses>().Find(player) is not { } house
            || house.SeatOf(player) is null
            || Server.Get<Company>().FindAnyone(uid) is not { } guest
            || guest == player)
            return Away;
        if (guest is Resident friend)
            return !Server.Get<Ties>().AreFriends(player, friend) || !IsFree(friend, player) ? Away : house.Seat(friend) ? null : Full;
        // They have said yes already.
        if (expected.GetValueOrDefault(guest.Uid).House == house) return null;
        if (!IsFree(guest, player)) return Away;
        // One question at a time is enough.
        if (IsAsked(player, guest)) return null;
        var call = new LobbyInvitation(player, guest, house.Game, Server.Clock.Now);
        if (Ask(call) is { } refusal) return refusal;
        call.Ask(Server.Clock.Now);
        return null;
    }

    private Refusal? Ask(LobbyInvitation call)
    {
        if (Questions.Ask(call, SceneInvitation.LongestAbsence) is { } refusal) return refusal;
        Server.Clock.After(Patience, () =>
        {
            if (Questions.Has<LobbyInvitation>(asked => asked == call)) call.GiveUp();
        });
        return null;
    }

    /// <summary>Asks somebody along as soon as their friend is there, and they have no round to play.</summary>
    private void Reach(LobbyInvitation call)
    {
        if (Server.Get<Houses>().Find(call.From) is not { } house || house.Game != call.Game) return;
        if (house.Members.Contains(call.To)) Questions.Take<LobbyInvitation>(asked => asked == call);
        // When both have gone on, one of them is asked.
        else if (IsFree(call.To, call.From) && !IsAsked(call.To, call.From)) call.Ask(Server.Clock.Now);
    }

    /// <summary>What is left for a guest in the lobby of whoever has asked them.</summary>
    private Place FindPlace(LobbyInvitation asked, House? house, bool watches)
    {
        if (house is null || house.Game != asked.Game) return Place.Gone;
        if (house.Phase != Phase.Ready) return !house.Game.CanBeWatched ? Place.Playing : watches ? Place.Free : Place.WatchRound;
        if (house.Places > FindComing(house).Count(uid => uid != asked.To.Uid)) return Place.Free;
        if (!house.Game.CanBeWatched) return Place.Full;
        return watches || asked.IsAlong ? Place.Free : Place.Watch;
    }

    /// <summary>Those who have said yes to somebody who sits in a lobby.</summary>
    private IEnumerable<long> FindComing(House house) =>
        expected.Where(guest => guest.Value.House == house && HasSeat(guest.Value.Host, house)).Select(guest => guest.Key);

    /// <summary>Who asks may themselves be on their way to another friend.</summary>
    private House? HouseOf(Player player) => expected.GetValueOrDefault(player.Uid).House ?? Server.Get<Houses>().Find(player);

    private bool HasSeat(Player host, House house) =>
        house.SeatOf(host) is not null || expected.GetValueOrDefault(host.Uid).House == house;

    private bool IsAsked(Player player, Player guest) =>
        Questions.Has<LobbyInvitation>(asked => asked.From == player && asked.To == guest && asked is { IsHeard: true, IsOpen: true });

    /// <summary>Whoever walks in the park can come, and whoever sits in a lobby or looks at a result; others play already.</summary>
    private bool IsFree(Player player, Player host) =>
        player is Resident resident ? Server.Get<Residents>().HasTime(resident, host)
        : Server.Get<Houses>().Find(player) is { } house ? house.Phase is Phase.Ready or Phase.Settlement
        : player.Scene is { IsPublic: true };
}
