using DefProto;

namespace Client.Tests.Wandering;

/// <summary>Simulates friends who go everywhere in pairs. Each pair must be able to play together, and keep their seats.</summary>
internal sealed partial class Party
{
    private const double FrameRate = 20;
    private const double StallSeconds = 25;
    private const int MaxGameStartSeconds = 150;

    private static readonly int[] FriendCounts = [7, 8, 10, 12, 30];

    private static readonly string[] LeavingRoutes =
        ["house.house.exit", "house.house.join", "house.game.exit", "house.game.change", "house.game.kick", "game.scene.join"];

    private readonly Random random;
    private readonly TestPark park;
    private readonly List<ParkPlayer> friends;
    private readonly List<string> faults = [];

    /// <summary>Pairs of friends who stay together. If the number of friends is odd, the last one is alone.</summary>
    private readonly List<ParkPlayer[]> pairs;

    private Party(int seed, int count)
    {
        random = new Random(seed);
        park = new TestPark(residents: 12, seed, FrameRate);
        friends = [.. Enumerable.Range(0, count).Select(place => park.Join($"f{place}", delay: 0.05 + 0.35 * place / count))];
        pairs = [.. friends.OrderBy(_ => random.Next()).Chunk(2)];
        friends.ForEach(RecordRefusalsAndLostSeats);
    }

    /// <summary>Simulates friends who visit two places. The seed also decides how many friends there are.</summary>
    public static string? FindProblem(int seed) => FindProblem(seed, FriendCounts[seed % FriendCounts.Length], maxPlaces: 2);

    /// <summary>
    /// Simulates friends who visit several places in random order. Returns what went wrong, or null if everything is fine.
    /// </summary>
    /// <param name="maxPlaces">The largest number of places that they visit.</param>
    public static string? FindProblem(int seed, int count, int maxPlaces = int.MaxValue)
    {
        var party = new Party(seed, count);
        Action[] places =
        [
            party.PlayContests,
            .. Entrances.Select(entrance => (Action)(() => party.RideInPairs(entrance))),
            .. SubGames.All.Where(game => game != SubGameType.Qualifying).Select(game => (Action)(() => party.PlayInPairs(game))),
        ];
        party.random.Shuffle(places);
        try
        {
            using var _ = party.park;
            foreach (var place in places.Take(maxPlaces)) place();
        }
        catch (Exception failure)
        {
            party.faults.Add(failure.ToString());
        }
        return party.faults.Count == 0 ? null : $"Party {seed} of {count}:\n{string.Join('\n', party.faults.Distinct())}";
    }

    private void PlayInPairs(SubGameType game)
    {
        var parties = pairs.ToList();
        foreach (var party in parties) party[0].Do(() => SubGameNavigation.GoToLobby(game));
        friends[random.Next(friends.Count)].Connection!.Interrupt(StallSeconds);
        for (var second = 0; second < MaxGameStartSeconds && parties.Count > 0; second++)
        {
            // Let only some of the friends act each second, because people take their time.
            foreach (var party in parties.Where(_ => random.Next(3) == 0))
            {
                var isTogether = AreInSameLobby(party);
                if (!isTogether) party[0].Do(() => GameService.Instance.InviteToLobby(party[1].Uid, _ => { }));
                // Friends in the park must not join a ride, because they are waiting for an invitation to the lobby.
                foreach (var friend in isTogether ? party : party[1..])
                    RandomPlayer.PressNextPlayButton(friend, ignoredText: friend.Self is null ? "" : "加入");
            }
            park.Run(1);
            parties.RemoveAll(ArePlayingTogether);
        }
        foreach (var party in parties)
            faults.Add($"{string.Join(" and ", party.Select(GetName))} don't play {game} together");
        foreach (var friend in friends) friend.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => friends.TrueForAll(friend => friend.Self is not null));
    }

    private string GetName(ParkPlayer friend) => $"f{friends.IndexOf(friend)}";

    private bool AreInSameLobby(ParkPlayer[] party) =>
        party.Select(friend => park.Server.Get<Server.Lobbies>().Find(park.Server.Find(friend.Uid)!)).Distinct().Count() == 1;

    private bool ArePlayingTogether(ParkPlayer[] party) => party.All(friend => friend.Do(TestPark.IsInMiniGame))
        && party.Select(friend => park.Server.Find(friend.Uid)?.Scene).Distinct().Count() == 1;

    /// <summary>Records when the server refuses a player's request, or takes away their seat or their role as master.</summary>
    private void RecordRefusalsAndLostSeats(ParkPlayer friend)
    {
        var name = GetName(friend);
        var requests = new Dictionary<uint, string>();
        var (had, isLeaving) = ((IsSeated: false, Leads: false), false);
        friend.Connection!.MessageSent += frame =>
        {
            if (frame.Kind is Frame.Types.Kind.Request or Frame.Types.Kind.Notify) isLeaving |= LeavingRoutes.Contains(frame.Route);
            if (frame.Kind == Frame.Types.Kind.Request) requests[frame.Id] = frame.Route;
            // Some refusals are normal, for example if someone else has already started the game.
            if (frame.Kind == Frame.Types.Kind.Error
                && requests.GetValueOrDefault(frame.Id) is { } route
                && route != "house.game.start"
                && route.Split('.')[0] is not ("room" or "voice"))
                faults.Add($"{name} is refused {route}: {frame.ErrorCode} {frame.ErrorMessage}");
        };
        park.FrameFinished += () =>
        {
            var has = friend.Do(() => FormTeamDataManager.Instance is { } lobby ? (lobby.SelfIsInTeam, lobby.SelfIsMaster) : default);
            if (!isLeaving && had.IsSeated && !has.SelfIsInTeam) faults.Add($"{name} has lost their seat");
            if (!isLeaving && had.Leads && !has.SelfIsMaster) faults.Add($"{name} has lost the lead");
            // Once the player has a new seat, they are no longer leaving.
            isLeaving &= had.IsSeated || !has.SelfIsInTeam;
            had = has;
        };
    }
}
