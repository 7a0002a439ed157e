using DefProto;
using Engine;

namespace Server;

/// <summary>Controls what residents do on their own. They stroll around, stop, wave, and say something now and then.</summary>
public sealed partial class Residents
{
    private const float Slow = 1.4f;
    private const float Quick = 2.6f;
    internal const float Run = 5.5f;
    private const float ArmLength = 1.5f;
    private const int EmojiCount = 12;

    /// <summary>Longest distance between two stops of a stroll, in units.</summary>
    private const float MaxStrollDistance = 16;

    private const float MinStrollDistance = 3;

    /// <summary>Maximum number of tries to find a place where the resident doesn't block anyone's view.</summary>
    private const int MaxTries = 12;

    /// <summary>Time between two steps of a walking resident. With longer intervals, residents would look jerky on stairs.</summary>
    internal static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(100);

    /// <summary>How long a player sits alone before a resident is sent to them.</summary>
    private static readonly TimeSpan CompanyDelay = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan WalkTime = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(8);

    /// <summary>How long the seat beside a player is kept free for another player nearby.</summary>
    private static readonly TimeSpan SeatReservationTime = TimeSpan.FromSeconds(17);

    private static readonly TimeSpan EmojiTime = TimeSpan.FromSeconds(5);

    /// <summary>Time until a resident may say something again without being asked.</summary>
    private static readonly TimeSpan RemarkInterval = TimeSpan.FromMinutes(4);

    /// <summary>Remarks of residents who are watching the stage.</summary>
    private readonly ShuffledPhrases stageRemarks;

    /// <summary>Each resident's remarks. The keys are the residents' names.</summary>
    private readonly Dictionary<string, ShuffledPhrases> remarks;

    /// <summary>The number of the latest search for company at each place. Earlier searches at the same place end.</summary>
    private readonly Dictionary<(Scene, Vector3), long> companySearches = [];
    private long lastCompanySearch;

    /// <summary>Makes a resident wait a few seconds before they decide what to do next.</summary>
    internal void DelayNextDecision(Resident resident) => DelayNextDecision(resident, TimeSpan.FromSeconds(3));

    internal void DelayNextDecision(Resident resident, TimeSpan delay) => resident.NextDecision = Server.Clock.Now + delay;

    internal void WalkTo(Resident resident, Vector3 goal, float speed)
    {
        (resident.Goal, resident.Speed) = (goal, speed);
        DelayNextDecision(resident);
    }

    /// <summary>Makes a resident walk away, even if they are talking with a player.</summary>
    internal void WalkAway(Resident resident)
    {
        StartStroll(resident.Scene!, resident);
        (resident.Speed, resident.Errand, resident.IsErrandOptional) = (Quick, () => { }, true);
    }

    /// <summary>Sends the nearest idle resident to a place. Returns false if there is none.</summary>
    /// <param name="errand">What the resident does on arrival.</param>
    /// <param name="company">The players who are waiting for the resident, if any.</param>
    internal bool TrySendNearestResident(
        Scene scene, Vector3 place, float maxDistance, Action<Resident> errand, params IReadOnlyCollection<Player> company)
    {
        var free = FindIdleResidents(scene, company).Where(resident => Vector3.Distance(resident.Position, place) <= maxDistance);
        if (free.MinBy(resident => Vector3.Distance(resident.Position, place)) is not { } chosen) return false;
        // Residents hurry if a player is waiting for them.
        var isAwaited = company.Count > 0;
        var speed = isAwaited ? Math.Clamp(Vector3.Distance(chosen.Position, place) / (float)LongestWait.TotalSeconds, Quick, Run) : Quick;
        (chosen.Goal, chosen.Speed, chosen.Errand, chosen.IsErrandOptional) = (place, speed, () => errand(chosen), !isAwaited);
        return true;
    }

    /// <summary>
    /// Sends a resident to a player who is sitting alone at an activity for two. If the resident doesn't arrive in time, another one is
    /// sent.
    /// </summary>
    /// <param name="findLonelyPlayer">Returns the player who is sitting alone, or null if they no longer need company.</param>
    /// <param name="sitDown">Seats the resident who has arrived.</param>
    internal void SendResidentToLonelyPlayer(Scene scene, Vector3 place, Func<Player?> findLonelyPlayer, Action<Resident> sitDown)
    {
        var friendsUntil = Server.Clock.Now + SeatReservationTime;
        var search = companySearches[(scene, place)] = ++lastCompanySearch;
        Server.Clock.RunAfter(CompanyDelay, SendIfNeeded);

        void SendIfNeeded()
        {
            if (companySearches.GetValueOrDefault((scene, place)) != search) return;
            if (findLonelyPlayer() is not { } lonely)
            {
                companySearches.Remove((scene, place));
                return;
            }
            var isSent = !IsLeftToFriend() && TrySendNearestResident(
                scene, place, float.MaxValue,
                resident =>
                {
                    if (findLonelyPlayer() is not null && !IsLeftToFriend()) sitDown(resident);
                },
                lonely);
            Server.Clock.RunAfter(isSent ? WalkTime : CompanyDelay, SendIfNeeded);
        }

        bool IsLeftToFriend() => Server.Clock.Now < friendsUntil && Server.Get<Facilities>().HasIdlePlayerNear(scene, place);
    }

    internal static void TurnTo(Resident resident, float yaw)
    {
        SetPosition(resident, resident.Position, yaw);
        resident.Scene?.MarkMoved(resident);
    }

    internal static void FacePoint(Resident resident, Vector3 point)
    {
        if (resident.IsOccupied || resident.Errand is not null) return;
        resident.Goal = null;
        TurnTo(resident, Angle.GetYaw(point - resident.Position));
    }

    /// <summary>Moves a resident one step towards their goal.</summary>
    internal void MoveOneStep(Resident resident)
    {
        var arrives = resident.TryReachGoal(resident.Scene!.Map.Ground, resident.Speed * (float)StepTime.TotalSeconds);
        resident.Scene.MarkMoved(resident);
        if (!arrives) return;
        resident.Goal = null;
        if (resident.Errand is { } errand)
        {
            resident.Errand = null;
            errand();
            return;
        }
        // Take a break after about one walk in three.
        if (Server.Random.Next(3) == 0) resident.NextDecision = Server.Clock.Now + TimeSpan.FromSeconds(2 + Server.Random.Next(10));
    }

    private static void SetPosition(Resident resident, Vector3 place, float yaw) =>
        resident.Transform = new PlayerTransform { Position = place, Rotation = yaw };

    private void WalkOrDecideWhatToDo(Resident resident)
    {
        // Residents stand still in scenes without human players.
        if (resident.Scene is not { HasHumanPlayers: true } scene || resident.IsOccupied) return;
        if (resident.Goal is { } goal) ContinueWalk(scene, resident, goal);
        else if (Server.Clock.Now >= resident.NextDecision) DecideWhatToDo(scene, resident);
    }

    /// <summary>Lets a resident continue walking. If a duel is in their way, they stop to watch it, unless a player is waiting.</summary>
    private void ContinueWalk(Scene scene, Resident resident, Vector3 goal)
    {
        var nextPosition = resident.Position + Vector3.Normalize(goal - resident.Position);
        if (resident.IsAwaited || Server.Get<Duels>().FindDuelInWay(scene, resident.Position, nextPosition) is not { } duel)
        {
            if (IsGoalOccupied(scene, resident, goal))
            {
                resident.Errand = null;
                StartStroll(scene, resident);
            }
            MoveOneStep(resident);
            return;
        }
        resident.Errand = null;
        FacePoint(resident, duel);
        TakeShortBreak(resident);
    }

    /// <summary>Returns whether someone else is already standing where a resident has an optional errand.</summary>
    private static bool IsGoalOccupied(Scene scene, Resident resident, Vector3 goal) =>
        resident is { Errand: not null, IsErrandOptional: true }
            && Vector3.Distance(resident.Position, goal) < MinStrollDistance
            && !StandingPlaces.IsFree(goal, scene.GetStandingPoses(resident));

    private void DecideWhatToDo(Scene scene, Resident resident)
    {
        resident.Errand = null;
        var company = resident.PromisedPlayer
            ?? (Server.Get<Couples>().FindPartner(resident.Uid) is { } partner ? scene.Find(partner.Uid) : null);
        if (company?.Scene == scene && !Server.Get<Companions>().IsAvoidedByResidents(company))
        {
            StayWithPlayer(scene, resident, company);
            return;
        }
        switch (Server.Random.Next(24))
        {
            case 0 when Server.Clock.Now >= resident.NextRemark:
                Server.Get<Chat>().Say(
                    resident, (scene.Type == "stage" ? stageRemarks : remarks[resident.Profile.Name]).GetNextPhrase(),
                    CSSceneChat.Types.Type.Scene, canInterrupt: false);
                resident.NextRemark = Server.Clock.Now + RemarkInterval;
                TakeShortBreak(resident);
                break;
            case <= 4:
                ShowRandomEmoji(resident);
                TakeShortBreak(resident);
                break;
            default:
                StartStroll(scene, resident);
                resident.Speed = Server.Random.Next(4) == 0 ? Quick : Slow;
                break;
        }
    }

    private void StartStroll(Scene scene, Resident resident)
    {
        // Treat lamps and baskets like people, because they can hide a resident, too.
        var things = scene.Map.Objects.Where(thing => thing.Name == "Lamp" || thing.Tag == "Container");
        List<StandingPerson> others =
            [.. scene.GetStandingPoses(resident), .. things.Select(thing => new StandingPerson(thing.Transform.Position))];
        for (var tries = 0; tries < MaxTries; tries++)
        {
            var next = resident.PromisedPlayer is null && resident.PickNextPlace is { } stroll
                ? stroll() : PickNextStrollPlace(scene, resident);
            resident.Goal = FindStandingPlace(scene, next, resident);
            if (StandingPlaces.IsVisibleToAll(resident.Goal.Value, others)) break;
        }
        resident.StrollStart = resident.Position;
    }

    /// <summary>Returns the nearest free place on the ground. Places to which other residents are walking aren't free.</summary>
    private static Vector3 FindStandingPlace(Scene scene, Vector3 place, Resident? resident)
    {
        if (scene.Map.Ground.FindNearest(place, MinStrollDistance, out var ground)) place = ground;
        return scene.FindStandingPlace(place, resident);
    }

    /// <summary>Makes a resident walk to a player's side, and stay there.</summary>
    private void StayWithPlayer(Scene scene, Resident resident, Player player)
    {
        var place = Vector3.Distance(player.Position, resident.Position) < ArmLength * 1.5f
            ? null
            : StandingPlaces.FindPlaceBeside(
                scene.Map.Ground, player.StandingPose, ArmLength, resident.Position, scene.GetStandingPoses(resident));
        if (place is null)
        {
            FacePoint(resident, player.Position);
            TakeShortBreak(resident);
            return;
        }
        (resident.Goal, resident.Speed) = (place, Quick);
    }

    private void TakeShortBreak(Resident resident) =>
        resident.NextDecision = Server.Clock.Now + TimeSpan.FromSeconds(3 + Server.Random.Next(6));

    private void ShowRandomEmoji(Resident resident)
    {
        resident.State.Emoji = 1 + Server.Random.Next(EmojiCount);
        resident.State.EmojiDeadLine = Server.Clock.Milliseconds + (long)EmojiTime.TotalMilliseconds;
        resident.Scene?.MarkMoved(resident);
    }

    /// <summary>Returns where a resident appears when they enter a scene. About half of the time, it's near the centre.</summary>
    private Vector3 PickStartPosition(Scene scene)
    {
        var places = GetStrollPlaces(scene);
        // Use all places in scenes that have none near the centre, such as the woods.
        if (Server.Random.Next(2) == 0 && places.Where(place => place.Length() < MaxStrollDistance).ToList() is { Count: > 0 } central)
            places = central;
        return places.Count > 0 ? PickPositionNear(places[Server.Random.Next(places.Count)]) : default;
    }

    /// <summary>
    /// Returns the next place on a resident's stroll. If possible, it's nearby, and not where the resident has just come from.
    /// </summary>
    private Vector3 PickNextStrollPlace(Scene scene, Resident resident)
    {
        var places = GetStrollPlaces(scene).Where(place => Distance(place) > MinStrollDistance).ToList();
        var onward = places.FindAll(
            place => Distance(place) < MaxStrollDistance && Vector3.Distance(place, resident.StrollStart) > MinStrollDistance);
        if (onward.Count > 0) return PickPositionNear(onward[Server.Random.Next(onward.Count)]);
        return places.Count > 0 ? places.MinBy(Distance) : resident.Position;

        float Distance(Vector3 place) => Vector3.Distance(place, resident.Position);
    }

    /// <summary>
    /// Returns the places between which residents stroll. These are the lamps along the paths, and the exits of the rides.
    /// </summary>
    private static IReadOnlyList<Vector3> GetStrollPlaces(Scene scene) => scene.Get<StrollPlaces>().All ??=
        [.. scene.Map.Objects.Where(thing => thing.Name is "Lamp" or "Exit").Select(thing => thing.Transform.Position)];

    /// <summary>Returns a random position near a place, so that residents don't all walk along the same line.</summary>
    private Vector3 PickPositionNear(Vector3 place) =>
        place + new Vector3(Server.Random.NextSingle() * 2 - 1, 0, Server.Random.NextSingle() * 2 - 1) * 1.4f;

    private sealed class StrollPlaces
    {
        public List<Vector3>? All { get; set; }
    }
}
