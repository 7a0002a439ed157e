namespace Client.Tests.Wandering;

/// <summary>
/// Simulates Anna and Ben, who do something together until Anna wants to leave, or to play. Ben does nothing, or repeats the same action
/// forever. Anna must soon get what she wants anyway.
/// </summary>
internal sealed class Meeting : IDisposable
{
    private const double FrameRate = 20;

    /// <summary>
    /// The longest time that an activity may take by itself, in seconds. For example, players can't leave a moving train.
    /// </summary>
    private const double LongestRide = 240;
    private const double Most = 30;
    private const double MostLonger = 25;
    private const int Tries = 3;

    private static readonly Dictionary<Place, Record?> Records = [];

    private readonly Random random;
    private readonly AnnoyingPlayer pest;
    private readonly RandomPlayer honest;
    private Action? habit;

    private Meeting(Place place, int seed)
    {
        random = new Random(seed);
        Park = new TestPark(place.Residents, seed, FrameRate);
        (Anna, Ben) = (Park.Join("anna"), Park.Join("ben", delay: 0.05 + random.NextDouble() * 0.35));
        pest = new AnnoyingPlayer(Ben, Anna, random);
        honest = new RandomPlayer(Park, "anna", random, Anna);
        place.Begin(this);
        Park.Run(1);
        Park.Lived += () => habit?.Invoke();
    }

    public TestPark Park { get; }

    public ParkPlayer Anna { get; }

    public ParkPlayer Ben { get; }

    public IEnumerable<ParkPlayer> Both => [Anna, Ben];

    /// <summary>Simulates one of all possible meetings. The number selects an activity, and what Ben does during it.</summary>
    /// <returns>What keeps Anna from getting what she wants, or null if nothing does.</returns>
    public static string? Take(int number)
    {
        var place = Place.All[number % Place.All.Count];
        return RecordOf(place) is not { } record ? $"{place.Name}: nobody gets there"
            : Take(place, record, record.Habits[number / Place.All.Count % record.Habits.Count]);
    }

    /// <summary>Simulates all meetings whose activity and habit contain the given texts, and prints the results.</summary>
    /// <returns>The number of activities in which Anna didn't get what she wanted.</returns>
    public static int TakeAll(string places, string deeds)
    {
        var (meetings, faults) = (0, 0);
        Parallel.ForEach(
            Place.All.Where(place => place.Name.Contains(places)),
            new ParallelOptions { MaxDegreeOfParallelism = Environment.ProcessorCount / 2 },
            place =>
            {
                if (RecordOf(place) is not { } record) return;
                var (count, fault) = (0, default(string));
                foreach (var habit in record.Habits.Where(habit => habit.Contains(deeds)))
                {
                    count++;
                    // One problem for each activity is enough.
                    if ((fault = Take(place, record, habit)) is not null) break;
                }
                Interlocked.Add(ref meetings, count);
                if (fault is not null) Interlocked.Increment(ref faults);
                Console.WriteLine($"{place.Name}: {record.Usual:0} s, at most {record.Longest:0} s in {count} meetings. {fault}");
            });
        return meetings > 0 ? faults : throw new ArgumentException($"Nobody does \"{deeds}\" at \"{places}\".");
    }

    private static string? Take(Place place, Record record, string habit)
    {
        var (limit, story) = (Math.Max(Most, record.Usual + MostLonger), "");
        // Try again with another seed, because one failure may be bad luck.
        for (var seed = 1; seed <= Tries; seed++)
        {
            try
            {
                using var meeting = new Meeting(place, seed);
                meeting.habit = meeting.Begin(habit);
                var time = place.Wait(meeting, limit);
                record.Longest = Math.Max(record.Longest, time);
                if (time < limit) return null;
                story = meeting.honest.Story;
            }
            catch (Exception failure)
            {
                story = failure.ToString();
            }
        }
        return $"{place.Name} when ben {habit}: {story}";
    }

    private static Record? RecordOf(Place place)
    {
        lock (Records)
        {
            if (Records.TryGetValue(place, out var known)) return known;
        }
        var record = default(Record);
        try
        {
            record = Record.Of(place);
        }
        catch (Exception failure)
        {
            Console.WriteLine($"{place.Name}: {failure}");
        }
        lock (Records) return Records[place] = record;
    }

    public void Dispose()
    {
        // Ignore errors in Ben's own game, because his endless requests cause them.
        Ben.Errors.Clear();
        Park.Dispose();
    }

    /// <summary>Lets Anna leave the activity.</summary>
    /// <returns>How many seconds it takes until she can walk around.</returns>
    public double Leave(double most) => honest.Leave(most);

    /// <summary>Lets Anna skip her turn.</summary>
    /// <returns>How many seconds it takes until her next turn, or until the end of the game.</returns>
    public double AwaitTurn(double most)
    {
        Await(() => !IsAwaited(), LongestRide);
        // Stop waiting when Anna is left alone, because she is told so and can leave.
        return Await(() => IsAwaited() || Anna.Do(
            () => UIRoot.Front is UIMsgBox or SubGameGobangExit || Anna.World.FindFirst<RoundEnding>() is not null
                || !TestPark.IsPlaying()), most);
    }

    /// <summary>Lets Anna join a team as soon as there is one.</summary>
    /// <returns>How many seconds it takes until the contest begins.</returns>
    public double AwaitContest(double most) => Await(() =>
    {
        if (Anna.Do(() => DataManager.Instance is { activityState: ActivityState.Ready, selfTeamID: < 1 }))
            Anna.Do(() => GameService.Instance.TeamJoin(1));
        return Anna.Do(() => DataManager.Instance.activityState) is ActivityState.Gaming;
    }, most);

    /// <summary>Lets Anna start a game. If she gets no seat, she looks for another lobby.</summary>
    /// <returns>How many seconds it takes until the game begins.</returns>
    public double Play(double most)
    {
        var stands = 0;
        return Await(() =>
        {
            if (Anna.Do(TestPark.IsPlaying)) return true;
            stands = Anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam) ? 0 : stands + 1;
            if (stands % 20 == 19) Anna.Do(() => SubGameNavigation.GoTo((SubGameType)HostAppInfo.Instance.GameId));
            else RandomPlayer.PressOn(Anna);
            return false;
        }, most);
    }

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
        ["presses", var button] => () => Press(button),
        [var way, var route] => pest.Say(way, route),
        _ => throw new ArgumentException(what),
    };

    private void Press(string button)
    {
        // Press the button about four times a second. No real player is faster.
        if (random.Next((int)FrameRate / 4) > 0) return;
        Ben.Do(() =>
        {
            if (FindButtons().FirstOrDefault(thing => thing.Object.Name == button) is { } found) found.Invoke();
        });
    }

    private IEnumerable<Button> FindButtons() =>
        Ben.World.FindAll<Button>().Where(button => !button.IsSurface && ButtonSearch.WhyNot(button.Object) is null);

    /// <summary>What is known about an activity from earlier meetings.</summary>
    private sealed class Record
    {
        /// <summary>How many seconds Anna needs if Ben does nothing.</summary>
        public required double Usual { get; init; }

        public required List<string> Habits { get; init; }

        public double Longest { get; set; }

        public static Record Of(Place place)
        {
            using var meeting = new Meeting(place, seed: 1);
            List<string> habits =
            [
                .. meeting.pest.Deeds,
                .. meeting.Ben.Do(() => meeting.FindButtons().Select(button => "presses " + button.Object.Name).Distinct().ToList()),
            ];
            return new Record { Usual = place.Wait(meeting, LongestRide), Habits = habits };
        }
    }
}
