namespace Client.Tests.Wandering;

/// <summary>
/// Anna and ben do something together, and anna wants to go, or to play. Ben does nothing, or one thing without end: as a
/// <see cref="Pest"/>, or as a friend who presses the same button again and again. Whatever it is, she soon gets what she wants.
/// </summary>
internal sealed class Meeting : IDisposable
{
    private const double FrameRate = 20;

    /// <summary>What lasts, lasts: a train isn't left under way.</summary>
    private const double LongestRide = 240;
    private const double Most = 30;
    private const double MostLonger = 25;
    private const int Tries = 3;

    private static readonly Dictionary<Place, Record> Records = [];

    private readonly Random random;
    private readonly Pest pest;
    private readonly RandomPlayer honest;
    private Action? habit;

    private Meeting(Place place, int seed)
    {
        random = new Random(seed);
        Park = new TestPark(place.Residents, seed, FrameRate);
        (Anna, Ben) = (Park.Join("anna"), Park.Join("ben", delay: 0.05 + random.NextDouble() * 0.35));
        pest = new Pest(Ben, Anna, random);
        honest = new RandomPlayer(Park, "anna", random, Anna);
        place.Begin(this);
        Park.Run(1);
        Park.Lived += () => habit?.Invoke();
    }

    public TestPark Park { get; }

    public ParkPlayer Anna { get; }

    public ParkPlayer Ben { get; }

    public IEnumerable<ParkPlayer> Both => [Anna, Ben];

    /// <summary>The longest that anna had to wait, place by place.</summary>
    public static string Table => string.Join(
        '\n', Records.Select(entry => $"{entry.Key.Name}: {entry.Value.Usual:0} s, {entry.Value.Longest:0} s at most in {entry.Value.Count}"));

    /// <param name="number">All places are tried in turn, and at each all that ben may do.</param>
    /// <returns>What holds anna; none when nothing does.</returns>
    public static string? Take(int number)
    {
        var place = Place.All[number % Place.All.Count];
        try
        {
            if (!Records.TryGetValue(place, out var record)) Records[place] = record = Record.Of(place);
            if (record.IsOver) return null;
            var what = record.Habits[number / Place.All.Count % record.Habits.Count];
            record.Count++;
            var limit = Math.Max(Most, record.Usual + MostLonger);
            // One unlucky moment is nobody's fault.
            for (var seed = number; seed < number + Tries; seed++)
            {
                using var meeting = new Meeting(place, seed);
                meeting.habit = meeting.Begin(what);
                var time = place.Wait(meeting, limit);
                if (time < limit)
                {
                    record.Longest = Math.Max(record.Longest, time);
                    return null;
                }
                record.Story = meeting.honest.Story;
            }
            record.IsOver = true;
            record.Longest = limit;
            return $"Meeting {number}: {place.Name} lasts for more than {limit:0} s when ben {what}\n{record.Story}";
        }
        catch (Exception failure)
        {
            return $"Meeting {number}, {place.Name}: {failure}";
        }
    }

    public void Dispose()
    {
        // What a pest's own game says about it is their affair.
        Ben.Errors.Clear();
        Park.Dispose();
    }

    /// <summary>Anna wants to go where one walks about.</summary>
    public double Leave(double most) => honest.Leave(most);

    /// <summary>Anna lets her own turn pass, and waits for the next one, or for the end of the game.</summary>
    public double AwaitTurn(double most)
    {
        Await(() => !IsAwaited(), LongestRide);
        return Await(() => IsAwaited() || !Anna.Do(TestPark.IsPlaying) || Anna.World.FindFirst<RoundEnding>() is not null, most);
    }

    /// <summary>Anna wants to take part in a contest, and joins a team as soon as there is one.</summary>
    public double AwaitContest(double most) => Await(() =>
    {
        if (Anna.Do(() => DataManager.Instance is { activityState: ActivityState.Ready, selfTeamID: < 1 }))
            Anna.Do(() => GameService.Instance.TeamJoin(1));
        return Anna.Do(() => DataManager.Instance.activityState) is ActivityState.Gaming;
    }, most);

    /// <summary>Anna wants to play, and presses what a lobby offers for that.</summary>
    public double Play(double most) => Await(() =>
    {
        if (Anna.Do(TestPark.IsPlaying)) return true;
        foreach (var word in (string[])["加入", "准备", "开始游戏"])
            if (Anna.Do(() => ButtonSearch.Find(Anna.World, word) is { } button && ButtonSearch.WhyNot(button) is null)) Anna.Press(word);
        return false;
    }, most);

    private bool IsAwaited() =>
        Anna.Do(() => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is { AwaitsPlayer: true });

    private double Await(Func<bool> condition, double most)
    {
        var began = Park.Clock.GetUtcNow();
        while (!condition() && (Park.Clock.GetUtcNow() - began).TotalSeconds < most) Park.Run(0.5);
        return (Park.Clock.GetUtcNow() - began).TotalSeconds;
    }

    private Action Begin(string what) => what.Split(' ') switch
    {
        ["says", var route] => pest.Say(route, varies: false),
        ["varies", var route] => pest.Say(route, varies: true),
        [_, var button] => () => Press(button),
        _ => throw new ArgumentException(what),
    };

    private void Press(string button)
    {
        // Nobody's finger is faster.
        if (random.Next((int)FrameRate / 4) > 0) return;
        Ben.Do(() =>
        {
            if (FindButtons().FirstOrDefault(thing => thing.Object.Name == button) is { } found) found.Invoke();
        });
    }

    private IEnumerable<Button> FindButtons() =>
        Ben.World.FindAll<Button>().Where(button => !button.IsSurface && ButtonSearch.WhyNot(button.Object) is null);

    /// <summary>What is known of a place.</summary>
    private sealed class Record
    {
        /// <summary>How long it takes with somebody who does nothing.</summary>
        public required double Usual { get; init; }

        public required List<string> Habits { get; init; }

        public double Longest { get; set; }

        public int Count { get; set; }

        /// <summary>One fault is enough.</summary>
        public bool IsOver { get; set; }

        public string Story { get; set; } = "";

        public static Record Of(Place place)
        {
            using var meeting = new Meeting(place, seed: 1);
            List<string> habits =
            [
                .. meeting.pest.Routes.SelectMany(route => (string[])["says " + route, "varies " + route]),
                .. meeting.Ben.Do(() => meeting.FindButtons().Select(button => "presses " + button.Object.Name).Distinct().ToList()),
            ];
            return new Record { Usual = place.Wait(meeting, LongestRide), Habits = habits };
        }
    }
}
