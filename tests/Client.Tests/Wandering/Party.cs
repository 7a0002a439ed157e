using DefProto;

namespace Client.Tests.Wandering;

/// <summary>
/// Friends, on lines from good to bad, one of which stands still for a while, go everywhere in twos, all at once. None of them means any
/// harm: so each two play together, nothing is refused, and nobody loses a seat or the lead that they didn't give up. Where there is no room
/// for all, whoever is left over reads it.
/// </summary>
internal sealed partial class Party
{
    private const double FrameRate = 20;
    private const double LongestGap = 25;
    private const int Longest = 150;

    private static readonly int[] Sizes = [7, 8, 10, 12, 30];

    private static readonly string[] WaysToGo =
        ["house.house.exit", "house.house.join", "house.game.exit", "house.game.change", "house.game.kick", "game.scene.join"];

    private readonly Random random;
    private readonly TestPark park;
    private readonly List<ParkPlayer> friends;
    private readonly List<string> faults = [];

    /// <summary>Who have come together; a last one may be alone.</summary>
    private readonly List<ParkPlayer[]> pairs;

    private Party(int seed, int count)
    {
        random = new Random(seed);
        park = new TestPark(residents: 12, seed, FrameRate);
        friends = [.. Enumerable.Range(0, count).Select(place => park.Join($"f{place}", delay: 0.05 + 0.35 * place / count))];
        pairs = [.. friends.OrderBy(_ => random.Next()).Chunk(2)];
        friends.ForEach(Watch);
    }

    /// <summary>Another number of friends for each seed, at two places.</summary>
    public static string? Take(int seed) => Take(seed, Sizes[seed % Sizes.Length], most: 2);

    /// <returns>What has gone wrong; none when all is well.</returns>
    /// <param name="most">So many places they go to at most.</param>
    public static string? Take(int seed, int count, int most = int.MaxValue)
    {
        var party = new Party(seed, count);
        Action[] places =
        [
            party.PlayContests,
            .. Entrances.Select(entrance => (Action)(() => party.Ride(entrance))),
            .. SubGames.All.Where(game => game != SubGameType.Qualifying).Select(game => (Action)(() => party.Play(game))),
        ];
        party.random.Shuffle(places);
        try
        {
            using var _ = party.park;
            foreach (var place in places.Take(most)) place();
        }
        catch (Exception failure)
        {
            party.faults.Add(failure.ToString());
        }
        return party.faults.Count == 0 ? null : $"Party {seed} of {count}:\n{string.Join('\n', party.faults.Distinct())}";
    }

    private void Play(SubGameType game)
    {
        var parties = pairs.ToList();
        foreach (var party in parties) party[0].Do(() => SubGameNavigation.GoTo(game));
        friends[random.Next(friends.Count)].Road!.Cut(LongestGap);
        for (var second = 0; second < Longest && parties.Count > 0; second++)
        {
            // People take their time.
            foreach (var party in parties.Where(_ => random.Next(3) == 0))
            {
                var isTogether = AreTogether(party);
                if (!isTogether) party[0].Do(() => GameService.Instance.InviteHouseGuest(party[1].Uid, _ => { }));
                // Nobody goes along on a ride while their friend is about to call them.
                foreach (var friend in isTogether ? party : party[1..])
                    RandomPlayer.PressOn(friend, except: friend.Self is null ? "" : "加入");
            }
            park.Run(1);
            parties.RemoveAll(ArePlaying);
        }
        foreach (var party in parties)
            faults.Add($"{string.Join(" and ", party.Select(NameOf))} don't play {game} together");
        foreach (var friend in friends) friend.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => friends.TrueForAll(friend => friend.Self is not null));
    }

    private string NameOf(ParkPlayer friend) => $"f{friends.IndexOf(friend)}";

    private bool AreTogether(ParkPlayer[] party) =>
        party.Select(friend => park.Server.Get<Server.Lobbies>().Find(park.Server.Find(friend.Uid)!)).Distinct().Count() == 1;

    private bool ArePlaying(ParkPlayer[] party) => party.All(friend => friend.Do(TestPark.IsPlaying))
        && party.Select(friend => park.Server.Find(friend.Uid)?.Scene).Distinct().Count() == 1;

    /// <summary>Notes what the server refuses somebody, and what it takes from them.</summary>
    private void Watch(ParkPlayer friend)
    {
        var name = NameOf(friend);
        var asked = new Dictionary<uint, string>();
        var (had, goes) = ((IsSeated: false, Leads: false), false);
        friend.Road!.Passed += frame =>
        {
            if (frame.Kind is Frame.Types.Kind.Request or Frame.Types.Kind.Notify) goes |= WaysToGo.Contains(frame.Route);
            if (frame.Kind == Frame.Types.Kind.Request) asked[frame.Id] = frame.Route;
            // In a game one may be too late for something, and for what was said in a team; others may have begun it already.
            if (frame.Kind == Frame.Types.Kind.Error
                && asked.GetValueOrDefault(frame.Id) is { } route
                && route != "house.game.start"
                && route.Split('.')[0] is not ("room" or "voice"))
                faults.Add($"{name} is refused {route}: {frame.ErrorCode} {frame.ErrorMessage}");
        };
        park.Lived += () =>
        {
            var has = friend.Do(() => FormTeamDataManager.Instance is { } lobby ? (lobby.SelfIsInTeam, lobby.SelfIsMaster) : default);
            if (!goes && had.IsSeated && !has.SelfIsInTeam) faults.Add($"{name} has lost their seat");
            if (!goes && had.Leads && !has.SelfIsMaster) faults.Add($"{name} has lost the lead");
            // Who sits down again has gone nowhere yet.
            goes &= had.IsSeated || !has.SelfIsInTeam;
            had = has;
        };
    }
}
