namespace Client.Tests.Wandering;

/// <summary>
/// Anna and ben do something together, and anna wants to go, or to play. Ben does nothing, or one thing without end: as a
/// <see cref="AnnoyingPlayer"/>, or as a friend who presses the same button again and again. Whatever it is, she soon gets what she wants.
/// </summary>
internal sealed class Meeting : IDisposable
{
    private const double FrameRate = 20;

    /// <summary>What lasts, lasts: a train isn't left under way.</summary>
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

    /// <summary>One of all meetings that there may be: the places in turn, and at each what ben may do there.</summary>
    /// <returns>What holds anna; none when nothing does.</returns>
    public static string? Take(int number)
    {
        var place = Place.All[number % Place.All.Count];
        return RecordOf(place) is not { } record ? $"{place.Name}: nobody gets there"
            : Take(place, record, record.Habits[number / Place.All.Count % record.Habits.Count]);
    }

    /// <summary>Each deed at each place, as far as they have these words, with what came of it.</summary>
    /// <returns>At how many places anna was held.</returns>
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
                    // One is enough.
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
        // One unlucky moment is nobody's fault.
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
        // Who is left alone reads so, and goes when they like.
        return Await(() => IsAwaited() || Anna.Do(
            () => UIRoot.Front is UIMsgBox or SubGameGobangExit || Anna.World.FindFirst<RoundEnding>() is not null
                || !TestPark.IsPlaying()), most);
    }

    /// <summary>Anna wants to take part in a contest, and joins a team as soon as there is one.</summary>
    public double AwaitContest(double most) => Await(() =>
    {
        if (Anna.Do(() => DataManager.Instance is { activityState: ActivityState.Ready, selfTeamID: < 1 }))
            Anna.Do(() => GameService.Instance.TeamJoin(1));
        return Anna.Do(() => DataManager.Instance.activityState) is ActivityState.Gaming;
    }, most);

    /// <summary>Anna wants to play. Whoever isn't let sit down looks for another lobby.</summary>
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
