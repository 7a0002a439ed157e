namespace Client.Tests.Wandering;

/// <summary>
/// Simulates a meeting of Anna and Ben. Anna must be able to leave or play on, even if Ben repeats the same action forever.
/// </summary>
internal sealed class Meeting : IDisposable
{
    private const double FrameRate = 20;

    /// <summary>How many seconds players may need to finish an activity, such as a train ride.</summary>
    private const double MaxActivitySeconds = 240;
    private const double MinTimeout = 30;
    private const double MaxExtraSeconds = 25;
    private const int MaxAttempts = 3;

    private static readonly Dictionary<Place, Record?> Records = [];

    private readonly Random random;
    private readonly AnnoyingPlayer annoyingBen;
    private readonly RandomPlayer randomAnna;
    private Action? habit;

    private Meeting(Place place, int seed)
    {
        random = new Random(seed);
        Park = new TestPark(place.Residents, seed, FrameRate);
        (Anna, Ben) = (Park.Join("anna"), Park.Join("ben", delay: 0.05 + random.NextDouble() * 0.35));
        annoyingBen = new AnnoyingPlayer(Ben, Anna, random);
        randomAnna = new RandomPlayer(Park, "anna", random, Anna);
        place.Begin(this);
        Park.Run(1);
        Park.FrameFinished += () => habit?.Invoke();
    }

    public TestPark Park { get; }

    public ParkPlayer Anna { get; }

    public ParkPlayer Ben { get; }

    public IEnumerable<ParkPlayer> Both => [Anna, Ben];

    /// <summary>Simulates one of the possible meetings. Returns why a player can't leave or play on, or null if they can.</summary>
    /// <param name="meetingNumber">Selects the activity, and what the other player does during it.</param>
    public static string? FindProblem(int meetingNumber)
    {
        var place = Place.All[meetingNumber % Place.All.Count];
        return GetOrCreateRecord(place) is not { } record ? $"{place.Name}: nobody gets there"
            : FindProblem(place, record, record.Habits[meetingNumber / Place.All.Count % record.Habits.Count]);
    }

    /// <summary>Simulates all meetings that match both filters, and prints the results. Returns how many activities had problems.</summary>
    public static int CountProblems(string placeFilter, string habitFilter)
    {
        var (meetings, faults) = (0, 0);
        Parallel.ForEach(
            Place.All.Where(place => place.Name.Contains(placeFilter)),
            new ParallelOptions { MaxDegreeOfParallelism = Environment.ProcessorCount / 2 },
            place =>
            {
                if (GetOrCreateRecord(place) is not { } record) return;
                var (count, fault) = (0, default(string));
                foreach (var habit in record.Habits.Where(habit => habit.Contains(habitFilter)))
                {
                    count++;
                    if ((fault = FindProblem(place, record, habit)) is not null) break;
                }
                Interlocked.Add(ref meetings, count);
                if (fault is not null) Interlocked.Increment(ref faults);
                Console.WriteLine(
                    $"{place.Name}: {record.UsualSeconds:0} s, at most {record.LongestSeconds:0} s in {count} meetings. {fault}");
            });
        return meetings > 0 ? faults : throw new ArgumentException($"Nobody does \"{habitFilter}\" at \"{placeFilter}\".");
    }

    private static string? FindProblem(Place place, Record record, string habit)
    {
        var (limit, story) = (Math.Max(MinTimeout, record.UsualSeconds + MaxExtraSeconds), "");
        // Try again with another seed, because a single failure may be a coincidence.
        for (var seed = 1; seed <= MaxAttempts; seed++)
        {
            try
            {
                using var meeting = new Meeting(place, seed);
                meeting.habit = meeting.CreateRepeatedAction(habit);
                var time = place.Wait(meeting, limit);
                record.LongestSeconds = Math.Max(record.LongestSeconds, time);
                if (time < limit) return null;
                story = meeting.randomAnna.RecentActions;
            }
            catch (Exception failure)
            {
                story = failure.ToString();
            }
        }
        return $"{place.Name} when ben {habit}: {story}";
    }

    private static Record? GetOrCreateRecord(Place place)
    {
        lock (Records)
        {
            if (Records.TryGetValue(place, out var known)) return known;
        }
        var record = default(Record);
        try
        {
            record = Record.MeasureWhileBenIsIdle(place);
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

    /// <summary>Lets a player leave the activity. Returns how many seconds it takes until they can walk around.</summary>
    public double MeasureSecondsToLeave(double timeout) => randomAnna.MeasureSecondsToLeave(timeout);

    /// <summary>Returns how many seconds a player waits between two of their turns, or until the end of the game.</summary>
    public double MeasureSecondsToNextTurn(double timeout)
    {
        MeasureSecondsUntil(() => !IsAnnasTurn(), MaxActivitySeconds);
        // Stop waiting when the other player has left, because Anna can then leave as well.
        return MeasureSecondsUntil(() => IsAnnasTurn() || Anna.Do(
            () => UIRoot.Front is UIMsgBox or SubGameGobangExit || Anna.World.FindFirst<RoundEnding>() is not null
                || !TestPark.IsInMiniGame()), timeout);
    }

    /// <summary>Lets a player join a team as soon as there is one. Returns how many seconds it takes until the contest begins.</summary>
    public double MeasureSecondsToContest(double timeout) => MeasureSecondsUntil(() =>
    {
        if (Anna.Do(() => DataManager.Instance is { activityState: ActivityState.Ready, selfTeamID: < 1 }))
            Anna.Do(() => GameService.Instance.TeamJoin(1));
        return Anna.Do(() => DataManager.Instance.activityState) is ActivityState.Gaming;
    }, timeout);

    /// <summary>
    /// Lets a player start a game, in another lobby if necessary. Returns how many seconds it takes until the game begins.
    /// </summary>
    public double MeasureSecondsToGame(double timeout)
    {
        var stepsWithoutSeat = 0;
        return MeasureSecondsUntil(() =>
        {
            if (Anna.Do(TestPark.IsInMiniGame)) return true;
            stepsWithoutSeat = Anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam) ? 0 : stepsWithoutSeat + 1;
            if (stepsWithoutSeat % 20 == 19) Anna.Do(() => SubGameNavigation.GoToLobby((SubGameType)HostAppInfo.Instance.GameId));
            else RandomPlayer.PressNextPlayButton(Anna);
            return false;
        }, timeout);
    }

    private bool IsAnnasTurn() =>
        Anna.Do(() => !SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is { AwaitsPlayer: true });

    private double MeasureSecondsUntil(Func<bool> condition, double timeout)
    {
        var began = Park.Clock.GetUtcNow();
        while (!condition() && (Park.Clock.GetUtcNow() - began).TotalSeconds < timeout) Park.Run(0.5);
        return (Park.Clock.GetUtcNow() - began).TotalSeconds;
    }

    private Action CreateRepeatedAction(string habitDescription) => habitDescription.Split(' ') switch
    {
        ["presses", var button] => () => PressAsBen(button),
        [var way, var route] => annoyingBen.CreateRepeatedRequest(way, route),
        _ => throw new ArgumentException(habitDescription),
    };

    private void PressAsBen(string buttonName)
    {
        // Press the button about four times a second, because no real player is faster.
        if (random.Next((int)FrameRate / 4) > 0) return;
        Ben.Do(() =>
        {
            if (FindBensButtons().FirstOrDefault(thing => thing.Object.Name == buttonName) is { } found) found.Invoke();
        });
    }

    private IEnumerable<Button> FindBensButtons() =>
        Ben.World.FindAll<Button>().Where(button => !button.IsSurface && ButtonSearch.GetPressObstacle(button.Object) is null);

    /// <summary>The results of earlier simulations of an activity.</summary>
    private sealed class Record
    {
        /// <summary>How many seconds a player needs to leave or play if the other one does nothing.</summary>
        public required double UsualSeconds { get; init; }

        public required List<string> Habits { get; init; }

        public double LongestSeconds { get; set; }

        public static Record MeasureWhileBenIsIdle(Place place)
        {
            using var meeting = new Meeting(place, seed: 1);
            List<string> habits =
            [
                .. meeting.annoyingBen.PossibleHabits,
                .. meeting.Ben.Do(() => meeting.FindBensButtons().Select(button => "presses " + button.Object.Name).Distinct().ToList()),
            ];
            return new Record { UsualSeconds = place.Wait(meeting, MaxActivitySeconds), Habits = habits };
        }
    }
}
