using DefProto;
using Engine;

namespace Server;

/// <summary>How they spend the day: they stroll, stop, wave, and say a word now and then.</summary>
public sealed partial class Residents
{
    private const float Slow = 1.4f;
    private const float Quick = 2.6f;
    internal const float Run = 5.5f;
    private const float ArmLength = 1.5f;
    private const int Emojis = 12;

    /// <summary>Nobody walks straight from one end of the park to the other.</summary>
    private const float Farthest = 16;

    private const float Nearest = 3;

    /// <summary>So many places they think of, until they find one where players see them beside the others.</summary>
    private const int Tries = 12;

    /// <summary>As often as players tell where they are: on stairs, less would be seen as steps in the air.</summary>
    internal static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(100);

    /// <summary>How long somebody sits alone before a resident comes along, and before another does when that one was held up.</summary>
    private static readonly TimeSpan LonelyTime = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan WalkTime = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(8);

    /// <summary>How long they leave the seat beside a player to a friend who is near.</summary>
    private static readonly TimeSpan ChoiceTime = TimeSpan.FromSeconds(17);

    private static readonly TimeSpan EmojiTime = TimeSpan.FromSeconds(5);

    /// <summary>So long nobody says anything again unasked.</summary>
    private static readonly TimeSpan Silence = TimeSpan.FromMinutes(4);

    /// <summary>What the audience says before the stage.</summary>
    private readonly ShuffledPhrases applause;

    /// <summary>What each has to say themselves.</summary>
    private readonly Dictionary<string, ShuffledPhrases> thoughts;

    /// <summary>Has a resident make no plans of their own for a moment.</summary>
    internal void Pause(Resident resident) => Pause(resident, TimeSpan.FromSeconds(3));

    internal void Pause(Resident resident, TimeSpan time) => resident.NextDecision = Server.Clock.Now + time;

    /// <summary>Sends a resident somewhere. They go on to nothing else until somebody lets them.</summary>
    internal void WalkTo(Resident resident, Vector3 goal, float speed)
    {
        (resident.Goal, resident.Speed) = (goal, speed);
        Pause(resident);
    }

    /// <summary>Has a resident go elsewhere, whoever would keep them where they are.</summary>
    internal void WalkAway(Resident resident)
    {
        StrollOn(resident.Scene!, resident);
        (resident.Speed, resident.Errand) = (Quick, () => { });
    }

    /// <summary>Has whoever is nearest and free walk somewhere and do something there; false when nobody is.</summary>
    /// <param name="company">Those who wait for them there; nobody for a pastime, which leaves who talks with somebody in peace.</param>
    internal bool SendNearest(Scene scene, Vector3 place, float reach, Action<Resident> errand, params IReadOnlyCollection<Player> company)
    {
        var free = FindIdle(scene, company).Where(resident => Vector3.Distance(resident.Position, place) <= reach);
        if (free.MinBy(resident => Vector3.Distance(resident.Position, place)) is not { } chosen) return false;
        // Who is waited for hurries.
        var isAwaited = company.Count > 0;
        var speed = isAwaited ? Math.Clamp(Vector3.Distance(chosen.Position, place) / (float)LongestWait.TotalSeconds, Quick, Run) : Quick;
        (chosen.Goal, chosen.Speed, chosen.Errand, chosen.IsErrandOptional) = (place, speed, () => errand(chosen), !isAwaited);
        return true;
    }

    /// <summary>
    /// Somebody sits where two are needed: after a moment a resident comes along, and another one when that one was held up. A friend who
    /// is near has the first choice.
    /// </summary>
    /// <param name="findLonely">Who still sits there alone; nobody when company is no longer needed.</param>
    internal void SendCompany(Scene scene, Vector3 place, Func<Player?> findLonely, Action<Resident> sitDown)
    {
        var friendsUntil = Server.Clock.Now + ChoiceTime;
        Server.Clock.After(LonelyTime, Look);

        void Look()
        {
            if (findLonely() is not { } lonely) return;
            var isSent = !IsLeftToFriend() && SendNearest(
                scene, place, float.MaxValue,
                resident =>
                {
                    if (findLonely() is not null && !IsLeftToFriend()) sitDown(resident);
                },
                lonely);
            Server.Clock.After(isSent ? WalkTime : LonelyTime, Look);
        }

        bool IsLeftToFriend() => Server.Clock.Now < friendsUntil && Server.Get<Facilities>().HasFriend(scene, place);
    }

    /// <summary>Turns somebody who stands still.</summary>
    internal static void Turn(Resident resident, float yaw)
    {
        Put(resident, resident.Position, yaw);
        resident.Scene?.Move(resident);
    }

    internal static void Face(Resident resident, Vector3 point)
    {
        if (resident.IsOccupied || resident.Errand is not null) return;
        resident.Goal = null;
        Turn(resident, Angle.YawOf(point - resident.Position));
    }

    /// <summary>One step on the way to where a resident goes.</summary>
    internal void Walk(Resident resident)
    {
        var arrives = resident.Advance(resident.Scene!.Map.Ground, resident.Speed * (float)StepTime.TotalSeconds);
        resident.Scene.Move(resident);
        if (!arrives) return;
        resident.Goal = null;
        if (resident.Errand is { } errand)
        {
            resident.Errand = null;
            errand();
            return;
        }
        // Most of the time they stroll on.
        if (Server.Random.Next(3) == 0) resident.NextDecision = Server.Clock.Now + TimeSpan.FromSeconds(2 + Server.Random.Next(10));
    }

    private static void Put(Resident resident, Vector3 place, float yaw) =>
        resident.Transform = new PlayerTransform { Position = place, Rotation = yaw };

    private void Step(Resident resident)
    {
        // Nobody has to walk for nobody.
        if (resident.Scene is not { HasHumanPlayers: true } scene || resident.IsOccupied) return;
        if (resident.Goal is { } goal) Stroll(scene, resident, goal);
        else if (Server.Clock.Now >= resident.NextDecision) Decide(scene, resident);
    }

    /// <summary>Goes on, unless two fight there: that is worth a look.</summary>
    private void Stroll(Scene scene, Resident resident, Vector3 goal)
    {
        if (Server.Get<Duels>().FindInWay(scene, resident.Position, resident.Position + Vector3.Normalize(goal - resident.Position))
            is not { } duel)
        {
            if (IsGoalOccupied(scene, resident, goal))
            {
                resident.Errand = null;
                StrollOn(scene, resident);
            }
            Walk(resident);
            return;
        }
        resident.Errand = null;
        Face(resident, duel);
        Rest(resident);
    }

    /// <summary>Whether somebody else stands by now where a resident only wants to pass the time.</summary>
    private static bool IsGoalOccupied(Scene scene, Resident resident, Vector3 goal) =>
        resident is { Errand: not null, IsErrandOptional: true }
            && Vector3.Distance(resident.Position, goal) < Nearest
            && !StandingPlaces.IsFree(goal, scene.FindStanders(resident));

    private void Decide(Scene scene, Resident resident)
    {
        resident.Errand = null;
        var company = resident.PromisedPlayer
            ?? (Server.Get<Couples>().FindPartner(resident.Uid) is { } partner ? scene.Find(partner.Uid) : null);
        if (company?.Scene == scene && !Server.Get<Companions>().IsAvoided(company))
        {
            Join(scene, resident, company);
            return;
        }
        switch (Server.Random.Next(24))
        {
            case 0 when Server.Clock.Now >= resident.NextRemark:
                Server.Get<Chat>().Say(
                    resident, (scene.Type == "stage" ? applause : thoughts[resident.Profile.Name]).Next(),
                    CSSceneChat.Types.Type.Scene, isAsked: false);
                resident.NextRemark = Server.Clock.Now + Silence;
                Rest(resident);
                break;
            case <= 4:
                Wave(resident);
                Rest(resident);
                break;
            default:
                StrollOn(scene, resident);
                resident.Speed = Server.Random.Next(4) == 0 ? Quick : Slow;
                break;
        }
    }

    private void StrollOn(Scene scene, Resident resident)
    {
        // A lamp or a basket hides them as well as somebody does.
        var things = scene.Map.Things.Where(thing => thing.Name == "Lamp" || thing.Tag == "Container");
        List<StandingPerson> others =
            [.. scene.FindStanders(resident), .. things.Select(thing => new StandingPerson(thing.Transform.Position))];
        for (var tries = 0; tries < Tries; tries++)
        {
            var next = resident.PromisedPlayer is null && resident.PickNextPlace is { } stroll ? stroll() : PickNext(scene, resident);
            resident.Goal = FindStandingPlace(scene, next, resident);
            if (StandingPlaces.IsInView(resident.Goal.Value, others)) break;
        }
        resident.StrollStart = resident.Position;
    }

    /// <summary>Somewhere on the ground near a place where nobody stands or is about to.</summary>
    private static Vector3 FindStandingPlace(Scene scene, Vector3 place, Resident? one)
    {
        if (scene.Map.Ground.FindNearest(place, Nearest, out var ground)) place = ground;
        return scene.FindStandingPlace(place, one);
    }

    /// <summary>Partners seek each other's company.</summary>
    private void Join(Scene scene, Resident resident, Player partner)
    {
        var place = Vector3.Distance(partner.Position, resident.Position) < ArmLength * 1.5f
            ? null
            : StandingPlaces.FindBeside(scene.Map.Ground, partner.Stander, ArmLength, resident.Position, scene.FindStanders(resident));
        if (place is null)
        {
            Face(resident, partner.Position);
            Rest(resident);
            return;
        }
        (resident.Goal, resident.Speed) = (place, Quick);
    }

    private void Rest(Resident resident) => resident.NextDecision = Server.Clock.Now + TimeSpan.FromSeconds(3 + Server.Random.Next(6));

    private void Wave(Resident resident)
    {
        resident.State.Emoji = 1 + Server.Random.Next(Emojis);
        resident.State.EmojiDeadLine = Server.Clock.Milliseconds + (long)EmojiTime.TotalMilliseconds;
        resident.Scene?.Move(resident);
    }

    /// <summary>Half of the park's people are near where players come in.</summary>
    private Vector3 PickStart(Scene scene)
    {
        var places = FindSights(scene);
        // The woods lie far from where the park has its middle.
        if (Server.Random.Next(2) == 0 && places.Where(place => place.Length() < Farthest).ToList() is { Count: > 0 } central) places = central;
        return places.Count > 0 ? Beside(places[Server.Random.Next(places.Count)]) : default;
    }

    /// <summary>The next place worth seeing. From where nothing else is near they go back, or a longer way.</summary>
    private Vector3 PickNext(Scene scene, Resident resident)
    {
        var places = FindSights(scene).Where(place => Distance(place) > Nearest).ToList();
        var onward = places.FindAll(place => Distance(place) < Farthest && Vector3.Distance(place, resident.StrollStart) > Nearest);
        if (onward.Count > 0) return Beside(onward[Server.Random.Next(onward.Count)]);
        return places.Count > 0 ? places.MinBy(Distance) : resident.Position;

        float Distance(Vector3 place) => Vector3.Distance(place, resident.Position);
    }

    /// <summary>People go along the paths from lamp to lamp, and up to whatever one can ride.</summary>
    private static IReadOnlyList<Vector3> FindSights(Scene scene) => scene.Get<Sights>().All ??=
        [.. scene.Map.Things.Where(thing => thing.Name is "Lamp" or "Exit").Select(thing => thing.Transform.Position)];

    /// <summary>Nobody walks in another's steps.</summary>
    private Vector3 Beside(Vector3 place) =>
        place + new Vector3(Server.Random.NextSingle() * 2 - 1, 0, Server.Random.NextSingle() * 2 - 1) * 1.4f;

    private sealed class Sights
    {
        public List<Vector3>? All { get; set; }
    }
}
