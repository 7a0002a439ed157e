using DefProto;

namespace Client.Tests.Wandering;

/// <summary>
/// Ten friends, on lines from good to bad, one of which stands still for a while, go to play in parties. None of them means any harm: so
/// each party plays together, nothing is refused, and nobody loses a seat or the lead that they didn't give up.
/// </summary>
internal sealed class GameNight
{
    private const double FrameRate = 20;
    private const double LongestGap = 25;
    private const int Longest = 150;

    private static readonly string[] Names = ["anna", "ben", "cleo", "dora", "emil", "finn", "gina", "hugo", "ida", "jan"];

    private static readonly string[] WaysToGo =
        ["house.house.exit", "house.house.join", "house.game.exit", "house.game.change", "house.game.kick", "game.scene.join"];

    private readonly Random random;
    private readonly TestPark park;
    private readonly List<ParkPlayer> friends;
    private readonly List<string> faults = [];

    private GameNight(int seed)
    {
        random = new Random(seed);
        park = new TestPark(residents: 6, seed, FrameRate);
        friends = [.. Names.Select((name, place) => park.Join(name, delay: 0.05 + 0.35 * place / Names.Length))];
        foreach (var (place, friend) in friends.Index()) Watch(friend, Names[place]);
    }

    /// <returns>What has gone wrong; none when all is well.</returns>
    public static string? Take(int seed)
    {
        var night = new GameNight(seed);
        var games = SubGames.All.Where(game => game != SubGameType.Qualifying).ToArray();
        try
        {
            using var _ = night.park;
            for (var round = 0; round < 2; round++) night.Play(games[night.random.Next(games.Length)]);
        }
        catch (Exception failure)
        {
            night.faults.Add(failure.ToString());
        }
        return night.faults.Count == 0 ? null : $"Game night {seed}:\n{string.Join('\n', night.faults.Distinct())}";
    }

    private void Play(SubGameType game)
    {
        var shuffled = friends.ToArray();
        random.Shuffle(shuffled);
        var parties = shuffled.Chunk(2).ToList();
        foreach (var party in parties) party[0].Do(() => SubGameTour.GoTo(game));
        shuffled[random.Next(shuffled.Length)].Road!.Cut(LongestGap);
        for (var second = 0; second < Longest && parties.Count > 0; second++)
        {
            // People take their time.
            foreach (var party in parties.Where(_ => random.Next(3) == 0))
            {
                if (AreTogether(party)) Array.ForEach(party, RandomPlayer.PressOn);
                else
                {
                    party[0].Do(() => GameService.Instance.InviteHouseGuest(party[1].Uid, _ => { }));
                    RandomPlayer.PressOn(party[1]);
                }
            }
            park.Run(1);
            parties.RemoveAll(ArePlaying);
        }
        foreach (var party in parties)
            faults.Add($"{string.Join(" and ", party.Select(NameOf))} don't play {game} together");
        foreach (var friend in friends) friend.Do(SubGameTour.ReturnToPark);
        park.RunUntil(() => friends.TrueForAll(friend => friend.Self is not null));
    }

    private string NameOf(ParkPlayer friend) => Names[friends.IndexOf(friend)];

    private bool AreTogether(ParkPlayer[] party) =>
        party.Select(friend => park.Server.Get<Server.Houses>().Find(park.Server.Find(friend.Uid)!)).Distinct().Count() == 1;

    private bool ArePlaying(ParkPlayer[] party) => party.All(friend => friend.Do(TestPark.IsPlaying))
        && party.Select(friend => park.Server.Find(friend.Uid)?.Scene).Distinct().Count() == 1;

    /// <summary>Notes what the server refuses somebody, and what it takes from them.</summary>
    private void Watch(ParkPlayer friend, string name)
    {
        var asked = new Dictionary<uint, string>();
        var (had, goes) = ((IsSeated: false, Leads: false), false);
        friend.Road!.Passed += frame =>
        {
            if (frame.Kind is Frame.Types.Kind.Request or Frame.Types.Kind.Notify) goes |= WaysToGo.Contains(frame.Route);
            if (frame.Kind == Frame.Types.Kind.Request) asked[frame.Id] = frame.Route;
            // In a game one may be too late for something.
            if (frame.Kind == Frame.Types.Kind.Error && asked.GetValueOrDefault(frame.Id) is { } route && !route.StartsWith("room."))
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
