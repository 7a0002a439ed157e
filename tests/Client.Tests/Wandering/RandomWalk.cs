namespace Client.Tests.Wandering;

/// <summary>
/// Simulates players who press buttons and keys at random. Afterwards, all of them must be able to walk, and must see the same things.
/// </summary>
internal sealed class RandomWalk
{
    private const int ResidentCount = 8;
    private const double FrameRate = 30;

    /// <summary>Distance between each player and the centre of the entrance where they start, in units.</summary>
    private const float SpreadRadius = 0.5f;

    private static readonly SubGameType[] Games = [SubGameType.Parkour, .. SubGames.All];
    private static readonly SceneType[] Scenes = [SceneType.MainScene, SceneType.StageScene, SceneType.PetHomeScene];

    private readonly Random random;
    private readonly TestPark park;
    private readonly List<RandomPlayer> players;
    private readonly PaymentWatcher paymentWatcher;
    private readonly PositionWatcher positionWatcher;

    private RandomWalk(int seed, int count)
    {
        random = new Random(seed);
        park = new TestPark(ResidentCount, seed, FrameRate);
        players =
            [.. new[] { "anna", "ben", "carl", "dora", "emil", "fay" }.Take(count).Select(name => new RandomPlayer(park, name, random))];
        paymentWatcher = new PaymentWatcher(park);
        positionWatcher = new PositionWatcher(park);
        park.FrameFinished += () =>
        {
            players.ForEach(player => paymentWatcher.CheckForDoublePayment(player.Player));
            positionWatcher.CheckPositionsIfDue();
        };
    }

    /// <summary>
    /// Simulates players who act at random. Returns what went wrong and what the players did before that, or null if everything is fine.
    /// </summary>
    public static string? FindProblem(int seed, int playerCount, double seconds)
    {
        var walk = new RandomWalk(seed, playerCount);
        var fault = walk.WalkUntilProblem(seconds);
        try
        {
            walk.park.Dispose();
        }
        catch (Xunit.Sdk.XunitException left)
        {
            fault ??= left.Message;
        }
        return fault is null ? null : $"Seed {seed}: {fault}\n{string.Join("\n", walk.players.Select(player => player.RecentActions))}";
    }

    private string? WalkUntilProblem(double seconds)
    {
        try
        {
            StartPlayersTogether();
            var end = park.Clock.GetUtcNow().AddSeconds(seconds);
            while (park.Clock.GetUtcNow() < end)
            {
                var player = players[random.Next(players.Count)];
                if (random.Next(150) == 0) player.RestartClient();
                else if (random.Next(40) == 0) player.InterruptConnection();
                else player.ActRandomly();
                park.Run(random.NextDouble() * 0.5);
                if (positionWatcher.Fault is { } wrong) return wrong;
                if (players.Find(one => one.Player.Errors.Count > 0) is { } unlucky) return string.Join("\n", unlucky.Player.Errors);
            }
            foreach (var player in players)
                if (player.LeaveActivityOrGetProblem() is { } reason) return reason;
            // Check again for a while, because a player may still be changing scenes.
            for (var i = 0; i < 60 && players.Exists(player => player.FindDifferenceFromServer() is not null); i++)
            {
                Thread.Sleep(i);
                park.Run(0.5);
            }
            return players.Select(player => player.FindDifferenceFromServer()).FirstOrDefault(difference => difference is not null)
                ?? FindDifferenceBetweenNeighbours() ?? paymentWatcher.Fault;
        }
        catch (Exception fault)
        {
            return fault.ToString();
        }
    }

    /// <summary>
    /// Puts players who are in the same scene side by side, and compares what they see. Returns the first difference, or null if there is
    /// none.
    /// </summary>
    private string? FindDifferenceBetweenNeighbours()
    {
        string? FindDifference(RandomPlayer one, RandomPlayer other) => one.FindViewDifference(other) ?? other.FindViewDifference(one);

        SceneType? GetSceneType(RandomPlayer player) => player.Player.Do(() => SceneMan.Instance.GetCurrentSceneType());

        foreach (var (one, other) in players.Zip(players.Skip(1)))
        {
            if (GetSceneType(one) != GetSceneType(other)) continue;
            other.StandBeside(one);
            for (var i = 0; i < 40 && FindDifference(one, other) is not null; i++) park.Run(0.5);
            if (FindDifference(one, other) is { } fault) return fault;
        }
        return null;
    }

    /// <summary>Lets the players start together: in a mini-game, in another scene, or at an entrance in the park.</summary>
    private void StartPlayersTogether()
    {
        var parkPlayers = players.ConvertAll(player => player.Player);
        switch (random.Next(3))
        {
            case 0:
                var game = Games[random.Next(Games.Length)];
                RecordAction($"plays {game}");
                park.Play(game, [.. parkPlayers.Take(2)]);
                break;
            case 1:
                var scene = Scenes[random.Next(Scenes.Length)];
                RecordAction($"goes to {scene}");
                foreach (var player in parkPlayers) player.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
                break;
            default:
                var zones = parkPlayers[0].World.FindAll<Collider>()
                    .Where(zone => zone.IsTrigger && zone.Object.Name.Length > 0)
                    .Select(zone => zone.Object.Name)
                    .Distinct()
                    .ToList();
                var place = zones[random.Next(zones.Count)];
                RecordAction($"walks into {place}");
                foreach (var (number, player) in parkPlayers.Index())
                {
                    var (x, z) = MathF.SinCos(MathF.Tau * number / parkPlayers.Count);
                    player.WalkInto(place, new Vector3(x, 0, z) * SpreadRadius);
                }
                break;
        }

        void RecordAction(string action) => players.ForEach(player => player.RecordAction(action));
    }
}
