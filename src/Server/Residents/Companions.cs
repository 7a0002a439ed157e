using DefProto;
using Engine;

namespace Server;

/// <summary>How residents keep company with players who talk with them: they walk along, and stand at their side.</summary>
public sealed class Companions : Feature
{
    /// <summary>They go along with whom they talk to, unless they are left behind so far.</summary>
    private const float Farthest = 30;

    /// <summary>So far apart two stand who talk.</summary>
    private const float ArmLength = 1.5f;
    private const float AtSide = 0.4f;

    /// <summary>They join a talk until there are so many: enough for two pairs.</summary>
    private const int MostTogether = 4;

    private const float Near = 2.5f;

    /// <summary>They think about it for so many steps.</summary>
    private const int Shyness = 12;

    /// <summary>They turn to a friend who stands further aside than so many degrees.</summary>
    private const float WideLook = 30;

    private const float FastestWalk = 4.5f;

    /// <summary>
    /// In seconds. News of both take their time, and whoever lags behind somebody who walks fills their picture with the back of a head.
    /// </summary>
    private const float Foresight = 0.9f;

    /// <summary>How long residents leave a player alone who has turned one of them down.</summary>
    private static readonly TimeSpan QuietTime = TimeSpan.FromMinutes(5);

    /// <summary>What a player says so soon after turning a resident down, such as "下次吧" or "谢谢", doesn't call anybody back.</summary>
    private static readonly TimeSpan RefusalTime = TimeSpan.FromSeconds(30);

    private readonly VoiceChannels talks;

    /// <summary>The players whom residents leave alone, and until when.</summary>
    private readonly Dictionary<long, DateTimeOffset> leftAlone = [];

    public Companions(ParkServer server) : base(server)
    {
        talks = server.Get<VoiceChannels>();
        server.Clock.Every(VoiceChannels.StepTime, () => talks.All, KeepCompany);
    }

    public override void OnLogout(Player player) => leftAlone.Remove(player.Uid);

    /// <summary>Keeps residents from following a player for a few minutes.</summary>
    internal void AvoidForAWhile(Player player) => leftAlone[player.Uid] = Server.Clock.Now + QuietTime;

    /// <summary>Lets residents follow a player again who has turned to someone.</summary>
    internal void StopAvoiding(Player player) => leftAlone.Remove(player.Uid);

    /// <summary>Lets residents follow a player again who talks to one of them, unless the player is still turning them down.</summary>
    internal void OnPlayerSpoke(Player player)
    {
        if (leftAlone.TryGetValue(player.Uid, out var until) && until - Server.Clock.Now < QuietTime - RefusalTime) StopAvoiding(player);
    }

    /// <summary>Whether residents keep away from a player unless the player wants something of them.</summary>
    internal bool IsAvoided(Player player) => leftAlone.TryGetValue(player.Uid, out var until) && until > Server.Clock.Now;

    private void KeepCompany(VoiceChannel talk)
    {
        AddNearbyResident(talk);
        foreach (var resident in talk.Members.OfType<Resident>().Where(resident => resident is { IsOccupied: false, Errand: null })
            .ToArray())
            WalkAlong(talk, resident);
    }

    /// <summary>A player who stops beside somebody while they talk already draws them in.</summary>
    private void AddNearbyResident(VoiceChannel talk)
    {
        if (talk.Members.Count >= MostTogether || Server.Random.Next(Shyness) > 0 || talk.Members.Exists(IsAvoided)) return;
        if (talk.Members.Find(member => member is not Resident) is not { Transform.Speed: 0 } friend) return;
        var neighbour = talk.Scene.Players.OfType<Resident>().FirstOrDefault(
            resident => resident.Errand is null
                && Distance(resident, friend) < Near
                && !talk.Members.Contains(resident)
                && Server.Get<Residents>().WouldCome(resident, talk.Members));
        if (neighbour is not null) talks.Add(talk, neighbour);
    }

    private void WalkAlong(VoiceChannel talk, Resident resident)
    {
        // They stay with those who are together: at the side of who walks off, they would keep them in the talk.
        var friends = talk.Members.FindAll(member => member is not Resident);
        var friend = friends.MinBy(friend => (
            !friends.Exists(other => other != friend && Distance(friend, other) < VoiceChannels.Farewell),
            Distance(friend, resident)));
        if (friend is null || Distance(friend, resident) > Farthest || Server.Get<Contests>().IsBound(resident))
        {
            talks.Leave(resident);
            return;
        }
        // A resident who was called by another player stays with that player.
        if (resident.PromisedPlayer is null && friends.Exists(IsAvoided))
        {
            if (Distance(friend, resident) > VoiceChannels.Farewell) talks.Leave(resident);
            return;
        }
        // Nobody walks away in the middle of a word.
        Server.Get<Residents>().Pause(resident);
        if (IsApproaching(friend, resident))
        {
            StayHere(talk, resident, friend);
            return;
        }
        // Two who fight need their room.
        if (friends.Exists(Server.Get<Duels>().Holds)) return;
        var others = talk.Scene.FindStanders(resident);
        var isBeside = Distance(friend, resident) < ArmLength * 2 && !friend.Stander.IsCrowdedBy(resident.Position);
        var company = talk.Members.Where(member => member != resident).Select(member => member.Stander).ToList();
        if (resident.Goal is null && isBeside
            && StandingPlaces.IsWellPlaced(resident.Position, others) && StandingPlaces.IsInView(resident.Position, company))
        {
            Listen(talk, resident, friend);
            return;
        }
        // Where they will be when the resident is there. On a ride's blocks or over the water there is no place beside them, and
        // on a narrow pier only one before their eyes.
        var with = friend.Stander;
        with = with with { Place = with.Place + with.Ahead * (friend.Transform.Speed * Foresight) };
        var place = StandingPlaces.FindBeside(talk.Scene.Map.Ground, with, ArmLength, resident.Position, others);
        if (place is not { } there || !StandingPlaces.IsWellPlaced(there, others))
        {
            // Behind somebody who stays out on a pier they would fill the picture.
            if (friend.Transform.Speed == 0) Server.Get<Residents>().WalkAway(resident);
            else StayHere(talk, resident, friend);
            return;
        }
        if (Vector3.Distance(there, resident.Position) < AtSide)
        {
            StayHere(talk, resident, friend);
            return;
        }
        (resident.Goal, resident.Speed) = (there, Math.Clamp(Vector3.Distance(there, resident.Position) * 2, ArmLength, FastestWalk));
    }

    /// <summary>A player is on the way to a resident. Whoever went to meet them would run in circles with them.</summary>
    private static bool IsApproaching(Player friend, Resident resident) =>
        friend.Transform.Speed > 0 && Distance(friend, resident) > ArmLength * 2
            && Vector3.Dot(friend.Stander.Ahead, Maths.Normalize(resident.Position - friend.Position)) > 0.9f;

    private static void StayHere(VoiceChannel talk, Resident resident, Player friend)
    {
        resident.Goal = null;
        Listen(talk, resident, friend);
    }

    /// <summary>Stands there and looks at the friend.</summary>
    private static void Listen(VoiceChannel talk, Resident resident, Player friend)
    {
        var yaw = Angle.YawOf(friend.Position - resident.Position);
        if (resident.Transform.Speed == 0 && Math.Abs(MathF.IEEERemainder(resident.Transform.Rotation - yaw, 360)) < WideLook) return;
        resident.Transform = new PlayerTransform { Position = resident.Transform.Position, Rotation = yaw };
        talk.Scene.Move(resident);
    }

    private static float Distance(Player one, Player other) => Vector3.Distance(one.Position, other.Position);
}
