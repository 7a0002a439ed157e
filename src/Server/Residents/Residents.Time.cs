using DefProto;

namespace Server;

/// <summary>Who has time for whom. Everything asks here that calls a resident: nobody is taken away from somebody else.</summary>
public sealed partial class Residents
{
    private static readonly TimeSpan LongestThought = TimeSpan.FromSeconds(4);

    /// <summary>
    /// Whether a resident has time for some players. Who rides, fights, plays, sits in a lobby, looks for a match or is at home with a dog
    /// has none; nor has who talks with others only, has promised to come to them, or is in their contest. For their own partner they
    /// leave a talk, and a ride that they are on without players.
    /// </summary>
    public bool IsAvailable(Resident resident, params IEnumerable<Player> company)
    {
        return (!resident.IsOccupied || (FindPastime(resident) is not null && IsWithPartner()))
            && (resident.PromisedPlayer is null || company.Contains(resident.PromisedPlayer))
            && (!Server.Get<VoiceChannels>().IsWithOthers(resident, company) || IsWithPartner())
            && !Server.Get<Contests>().Needs(resident, company);

        bool IsWithPartner() =>
            Server.Get<Couples>().FindPartner(resident.Uid) is { } partner && company.Any(player => player.Uid == partner.Uid);
    }

    /// <summary>Whether a resident has time for a player who asks them for something, and is ready for it. Who has none says so.</summary>
    internal bool TryMakeAvailable(Player player, Resident asked)
    {
        if (IsAvailable(asked, player))
        {
            LeaveRide(asked);
            return true;
        }
        TurnDown(player, asked);
        return false;
    }

    /// <summary>Has somebody who has time leave what they pass it with.</summary>
    internal void LeaveRide(Resident resident) => FindPastime(resident)?.Leave(resident.Scene!, resident);

    /// <summary>The ride that somebody is on without any players.</summary>
    private Ride? FindPastime(Resident resident) =>
        resident is { Occupation: Ride ride, Scene.IsPublic: true }
            && Server.Get<PlayerInteractions>().SharingActivityWith(resident).All(mate => mate is Resident)
            ? ride
            : null;

    /// <summary>Somebody who is asked stops, turns to who asks, and answers after a moment. They begin nothing else before.</summary>
    internal void Answer(Resident asked, Player by, Action answer)
    {
        (asked.Goal, asked.Errand) = (null, null);
        Pause(asked, LongestThought);
        if (asked.Scene == by.Scene) Face(asked, by.Position);
        Server.Clock.After(LongestThought * (0.4 + Server.Random.NextDouble() / 2), answer);
    }

    /// <summary>Whether they would also come unasked: nobody else here is their partner, and none of these has blocked them.</summary>
    internal bool WouldCome(Resident resident, params IEnumerable<Player> company) =>
        IsAvailable(resident, company)
            && (Server.Get<Couples>().FindPartner(resident.Uid) is not { } partner
                || Server.Find(partner.Uid) is not { } player
                || company.Contains(player))
            && !company.Any(player => Server.Get<PlayerInteractions>().BlockedWith(player).Contains(resident.Uid));

    /// <summary>Whether they would do for what anybody could do: nobody else expects them, nor do they wait for somebody.</summary>
    internal bool IsIdle(Resident resident, params IEnumerable<Player> company) =>
        resident is { Errand: null } or { IsErrandOptional: true }
            && !(resident.IsPosted && resident.Scene is { HasHumanPlayers: true })
            && WouldCome(resident, company);

    /// <summary>Those in a scene who would do for what anybody could do.</summary>
    internal IEnumerable<Resident> FindIdle(Scene scene, params IEnumerable<Player> company) =>
        scene.Players.OfType<Resident>().Where(resident => IsIdle(resident, company));

    /// <summary>
    /// Somebody who takes an empty seat at a mini-game, for as long as the occupation that they are given keeps them. No player has their
    /// name, and nobody there their look as far as there are enough; first come those whom nobody misses in the park. When all who live
    /// here are taken, some visitor joins in.
    /// </summary>
    internal Resident Invite(IEnumerable<Player> others)
    {
        var company = others.ToList();
        var (isAbsent, looks) = (FindHidden(), company.ConvertAll(other => other.Describe().Avatar));
        var free = all.FindAll(resident => !company.Contains(resident) && !isAbsent(resident)
            && (IsIdle(resident, company) || HasPromised(resident) && IsAvailable(resident, company)));
        if (free.Count == 0) return MakeVisitor();
        Predicate<Resident>[] wishes =
        [
            HasPromised, resident => resident.Scene is not { HasHumanPlayers: true }, resident => !resident.IsPosted,
            resident => !looks.Contains(resident.Describe().Avatar),
        ];
        foreach (var wish in wishes)
            if (free.FindAll(wish) is { Count: > 0 } better) free = better;
        var chosen = free[Server.Random.Next(free.Count)];
        Server.Get<Scenes>().Leave(chosen);
        return chosen;

        bool HasPromised(Resident resident) => resident.PromisedPlayer is { } host && company.Contains(host);
    }

    /// <summary>Calls somebody whom players know to where these are; none when they have no time, which the players read.</summary>
    internal Resident? Call(Resident called, params IReadOnlyCollection<Player> company)
    {
        if (IsAvailable(called, company))
        {
            Server.Get<Scenes>().Leave(called);
            return called;
        }
        foreach (var player in company) TurnDown(player, called);
        return null;
    }

    private void TurnDown(Player player, Resident called)
    {
        var excuse = Server.Get<Whereabouts>().Excuse(called, player);
        if (called.Scene is not null && called.Scene == player.Scene)
            Server.Get<Chat>().Say(called, $"{player.Name}，我{excuse}，等一会儿好吗？", CSSceneChat.Types.Type.Scene);
        else Notices.ShowToast(player, $"{called.Name}{excuse}，这会儿来不了");
    }
}
