using Server;

namespace Client.Tests.Wandering;

/// <summary>
/// Friends who have come in twos, the last perhaps in a three, go everywhere together. Wherever it is, each of them takes part, or reads
/// why not, and finds those beside them with whom they have come.
/// </summary>
internal sealed class Party
{
    private const double FrameRate = 10;
    private const int Contests = 2;

    private readonly Random random;
    private readonly TestPark park;
    private readonly List<ParkPlayer> friends;
    private readonly List<string> faults = [];

    private Party(int count, int seed)
    {
        random = new Random(seed);
        park = new TestPark(residents: 12, seed, FrameRate);
        friends = [.. Enumerable.Range(0, count).Select(place => park.Join($"f{place}", delay: 0.05 + 0.35 * place / count))];
    }

    /// <returns>Who was left out or torn from their friend, and where.</returns>
    public static List<string> Spend(int count, int seed)
    {
        var party = new Party(count, seed);
        using var _ = party.park;
        party.Meet();
        party.GoToTheWoods();
        return party.faults;
    }

    private void Meet()
    {
        for (var place = 1; place < friends.Count; place++)
            if (place % 2 == 1 || place == friends.Count - 1)
                park.Server.Do(() => park.Server.Get<Ties>().Join(friends[place - 1].Uid, friends[place].Uid, Tie.Called));
    }

    private void GoToTheWoods()
    {
        foreach (var friend in friends)
        {
            friend.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
            park.Run(random.NextDouble() * Gap);
            Press(friends.IndexOf(friend));
        }
        for (var contest = 0; contest < Contests; contest++)
        {
            if (!Await(ActivityState.Gaming)) return;
            foreach (var friend in friends)
                if (TeamOf(friend) == 0) faults.Add($"{friend.Do(() => DataManager.Instance.nickName)} has no team");
            Console.WriteLine(string.Join(" ", friends.GroupBy(TeamOf).Select(team => string.Join(",", team.Select(one => friends.IndexOf(one))))) + "   "
                + string.Join(":", friends[0].Do(() => DataManager.Instance.teamData.Values.Select(team => team.Players.Count).ToList())));
            if (!Await(ActivityState.Show)) return;
        }
    }

    private bool Await(ActivityState state)
    {
        var second = 0;
        for (; second < 300 && !friends.TrueForAll(friend => friend.Do(() => DataManager.Instance.activityState) == state); second++)
        {
            Press(second);
            park.Run(1);
        }
        Console.WriteLine($"{state} after {second} s");
        if (second < 300) return true;
        faults.Add($"it never comes to {state}; teams {string.Join(",", friends.Select(TeamOf))}");
        return false;
    }

    private void Press(int second)
    {
        foreach (var friend in friends.Where((_, place) => place >= Idle && (place + second) % 5 == 0))
            if (friend.Do(() => friend.World.FindFirst<AppleContestInviteeItemController>()) is { } call) friend.Do(call.OnClickJoin);
    }

    private static double Gap => double.Parse(Environment.GetEnvironmentVariable("GAP") ?? "4");
    private static int Idle => int.Parse(Environment.GetEnvironmentVariable("IDLE") ?? "0");

    private static int TeamOf(ParkPlayer friend) => (int)friend.Do(() => DataManager.Instance.selfTeamID);
}
